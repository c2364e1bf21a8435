import { describe, expect, it } from 'vitest'
import { breedStatusFromDictType, builtInBreeds, groupBreeds, readBreeds } from '@/addon/pet_ai/utils/breeds'
import { checkPetForm, newPetForm, petFormOf, type PetForm } from '@/addon/pet_ai/utils/petForm'
import { mapPetRecord } from '@/addon/pet_ai/utils/records'
import { createRuler, tenthsOf, ticksAround } from '@/addon/pet_ai/utils/weightRuler'
import { dayText } from '@/utils/time'
import { shop } from './support/phone'

const DAY = 86400_000

describe('a pet\'s form', () => {
  const full: PetForm = { ...newPetForm(), name: '豆豆', breedCode: 'corgi', birthDate: dayText(Date.now()), weightKg: 0.1 }

  it.each<[Partial<PetForm>, string[]]>([
    [{}, []],
    [{ name: '豆'.repeat(20), breedCode: '', breedDisplayName: '柯基犬', birthDate: '1900-01-01', weightKg: 100 }, []],
    [newPetForm(), ['请输入宠物名称', '请选择宠物品种', '请选择出生日期', '请选择爱宠体重']],
    [{ name: ' 豆 ', birthDate: '1899-12-31', weightKg: 0 }, ['宠物名称至少 2 个字符', '出生日期不合法', '体重应在 0.1-100 kg 之间']],
    [{ name: '豆'.repeat(21), birthDate: dayText(Date.now() + DAY), weightKg: 100.1 }, ['宠物名称不能超过 20 个字符', '出生日期不合法', '体重应在 0.1-100 kg 之间']],
    [{ birthDate: '2021-02-30' }, ['出生日期不合法']],
  ])('with %j', (changes, texts) => {
    expect(Object.values(checkPetForm({ ...full, ...changes }))).toEqual(texts)
  })

  it('of a stored pet whose breed nobody knew asks for it', () => {
    const form = petFormOf(mapPetRecord({ name: '年糕', breed_display_name: '未知品种', birth_date: '2023-05-01', weight_kg: 3 }))
    expect(Object.values(checkPetForm(form))).toEqual(['请选择宠物品种'])
  })
})

describe('the breeds', () => {
  it('are asked for once a phone and species', async () => {
    const [cats] = await Promise.all([readBreeds('cat'), readBreeds('cat')])
    expect(await readBreeds('cat')).toEqual(cats)
    expect(cats.at(-1)).toMatchObject({ displayName: '其他 / 暂不确定', initial: '#', breedStatus: 'OTHER' })
    expect(shop.log('pet/breeds').map(({ query }) => query)).toEqual([{ species: 'CAT', hot: '0' }])
  })

  it('come with the app while the server has none', async () => {
    shop.trouble({ path: 'pet/breeds', noAnswer: true, times: 1 }, { path: 'pet/breeds', data: [] })
    expect([await readBreeds('dog'), await readBreeds('dog')]).toEqual([builtInBreeds('dog'), builtInBreeds('dog')])
    expect(shop.log('pet/breeds')).toHaveLength(2)
  })

  it('stand under their letters, the popular ones before and the rest after them', () => {
    const { popular, groups, others } = groupBreeds(builtInBreeds('cat'))
    const names = (breeds: { displayName: string }[]) => breeds.map(({ displayName }) => displayName).join(' ')
    expect(names(popular)).toBe('美短猫 英短猫 英短金渐层 英短银渐层 缅甸猫 缅因猫 布偶猫 暹罗猫')
    expect(groups.map(({ letter }) => letter).join('')).toBe('ABDEJLMNSXY')
    expect(names(groups[1].breeds)).toBe('波斯猫 布偶猫')
    expect(names(others)).toBe('其他 / 暂不确定')
  })

  it.each([['MASTER_VARIETY', 'KNOWN'], ['BUSINESS_OTHER', 'OTHER'], ['BUSINESS_', 'KNOWN'], ['', 'KNOWN']])('of type "%s" are %s', (type, status) => {
    expect(breedStatusFromDictType(type)).toBe(status)
  })
})

describe('the weight ruler', () => {
  it.each([[5.25, 53], [null, 50], [250, 1000], [0, 1], [NaN, 50]])('opened with %j stands at %i', (kilograms, tenths) => {
    expect(tenthsOf(kilograms)).toBe(tenths)
  })

  it.each([320, 375, 390, 768])('on a window of %i shows every weight that it is moved to', (width) => {
    const { offsetOf, valueAt } = createRuler(width)
    const all = Array.from({ length: 1000 }, (_, index) => index + 1)
    expect(all.filter(value => valueAt(offsetOf(value)) !== value)).toEqual([])
    expect([valueAt(-1e6), valueAt(1e6), valueAt(NaN)]).toEqual([1, 1000, 50])
  })

  it('draws only the ticks around the weight, and all of them at the ends', () => {
    const ends = [1, 500, 1000].map((value) => {
      const { skipped, ticks } = ticksAround(value)
      return [skipped, ticks[0], ticks.at(-1)]
    })
    expect(ends).toEqual([[0, 1, 80], [459, 460, 539], [920, 921, 1000]])
  })
})
