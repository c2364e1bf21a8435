import { beforeEach, describe, expect, it, vi } from 'vitest'
import { getPetAiDataSource, type PetAiApiSource } from '@/addon/pet_ai/api'
import { usePetPage } from '@/addon/pet_ai/components/usePetPage'
import { bodyConditionDisplay, gaugePlace, useHealthArchive } from '@/addon/pet_ai/pages/pet-life/healthArchive'
import { useMedicalRecords } from '@/addon/pet_ai/pages/pet-life/medicalRecords'
import { mapMedicalRecord, readAssessment, readHealthArchive } from '@/addon/pet_ai/utils/healthRecords'
import { useMemberStore } from '@/stores/member'
import { openPage } from './support/framework'
import { phone, shop } from './support/phone'

vi.mock('@/platform/media', async original => ({
  ...await original<object>(),
  openChooser: async () => ['a.png', 'b.png', 'c.png', 'd.png'].map(path => ({ path })),
}))

const source = getPetAiDataSource() as PetAiApiSource
const path = 'pet/health/medical-records'
const written = (method: string) => shop.log().filter(request => request.path.startsWith(path) && request.method === method)

describe('a server record', () => {
  it.each([
    ['archive without data', readHealthArchive, null, {
      availability: 'ready', life_stage: { stage: 'unknown' }, body_condition: { state: 'pending', score: null, scale: null },
      nutrition: { state: 'empty', metrics: [] }, care_advice: [],
    }],
    ['archive', readHealthArchive, { nutrition: { metrics: [{ label: '主粮', value: 175 }], recommendations: '多喝水' }, care_advice: [{ items: [1, null] }] }, {
      nutrition: { metrics: [{ label: '主粮', value: '175', unit: '' }], recommendations: [] }, care_advice: [{ group: 'health', state: 'empty', items: ['1'] }],
    }],
    ['assessment that doesn\'t repeat the score', (data: unknown) => readAssessment(data, 7), { assessed_at: 1_800_000_000, range_label: '偏胖' }, {
      state: 'ready', score: 7, scale: 9, range_label: '偏胖', updated_at: '1800000000',
    }],
    ['medical record', mapMedicalRecord, { id: 3, image_paths: ['https://a.cn/1.jpg'], progress: 0 }, {
      id: '3', title: '宠物病历', image_paths: ['https://a.cn/1.jpg'], state: 'local', progress: 0,
    }],
  ])('%s', (_name, read: (record: unknown) => object, record, expected) => {
    expect(read(record)).toMatchObject(expected)
  })
})

it.each([
  [{ state: 'ready', score: 3, scale: 9 }, '3', '/9', '已完成评估', 25],
  [{ state: 'ready', score: 9, scale: 9, range_label: '偏胖' }, '9', '/9', '偏胖', 95],
  [{ state: 'ready', scale: 9 }, '--', '', '待测评', 50],
  [{ state: 'failed', score: 3, scale: 9 }, '--', '', '读取失败', 25],
])('the body condition %j reads %s%s %s', (record, scoreText, scaleText, label, place) => {
  const { body_condition: condition } = readHealthArchive({ body_condition: record })
  expect([bodyConditionDisplay(condition), gaugePlace(condition)]).toMatchObject([{ scoreText, scaleText, label }, place])
})

describe('a pet\'s archive', () => {
  async function open(petId = 1) {
    const { page: opened, fire } = openPage(() => {
      const page = usePetPage()
      return { page, medical: useMedicalRecords(page), ...useHealthArchive(page) }
    })
    fire('onLoad', { pet_id: String(petId) })
    fire('onShow')
    await vi.waitFor(() => expect(opened.medical.records.value && opened.archive.value).toBeTruthy())
    return opened
  }
  const titles = ({ records }: ReturnType<typeof useMedicalRecords>) => records.value?.map(({ title }) => title)

  beforeEach(async () => {
    await useMemberStore().setToken('member-1-test')
    phone.answers.showModal = { confirm: true }
  })

  it('keeps photos that couldn\'t be saved, and sends none of them twice', async () => {
    const upload = vi.spyOn(source, 'uploadMedicalImage').mockImplementation(async path => `upload/${path}`)
    upload.mockImplementationOnce(async () => 'upload/a.png').mockRejectedValueOnce({ errMsg: 'uploadFile:fail', statusCode: 0 })
    const { medical } = await open(2)
    await medical.choose()
    expect([medical.confirming, medical.photos]).toEqual([true, ['a.png', 'b.png', 'c.png']])
    await medical.save()
    expect([medical.confirming, phone.toasts().at(-1), written('POST')]).toEqual([true, '病历保存失败，草稿已保留', []])

    // The record is there, but its answer is no record.
    shop.trouble({ path, method: 'POST', done: true, data: null, times: 1 })
    await Promise.all([medical.save(), medical.save()])
    await vi.waitFor(() => expect(titles(medical)).toEqual(['宠物病历']))
    expect([medical.confirming, written('POST').length]).toEqual([false, 1])
    expect(upload.mock.calls.map(([path]) => path)).toEqual(['a.png', 'b.png', 'b.png', 'c.png'])
    upload.mockRestore()
  })

  it('whose photos are still on their way when the page is left takes no other pet\'s photos along, and shows the record', async () => {
    const upload = vi.spyOn(source, 'uploadMedicalImage').mockImplementation(async path => `upload/${path}`)
    const left = await open(2)
    await left.medical.choose()
    shop.trouble({ path, method: 'POST', late: 600 })
    const saved = left.medical.save()
    const again = await open(2)
    const other = await open(1)
    expect(again.medical.saving).toBe(true)
    await other.medical.choose()
    expect([other.medical.confirming, other.medical.saving]).toEqual([true, false])
    await saved
    expect([titles(again.medical), other.medical.confirming, titles(other.medical)?.length]).toEqual([['宠物病历'], true, 4])
    other.medical.cancel()
    upload.mockRestore()
  })

  it('whose login ends between two photos sends none in the next member\'s name', async () => {
    const { medical } = await open(2)
    await medical.choose()
    phone.calls.length = 0
    shop.trouble({ path: 'file/image', done: true, late: 50, times: 1 })
    const saved = medical.save()
    await vi.waitFor(() => expect(shop.log('file/image')).toHaveLength(1))
    await useMemberStore().setToken('member-2-test')
    await saved
    expect([shop.log().filter(({ method }) => method === 'POST').map(({ headers }) => headers.token), phone.toasts()]).toEqual([['member-1-test'], []])
    medical.cancel()
  })

  it('deletes a record once, also when the answer gets lost, and never one without an id', async () => {
    const { medical } = await open()
    await medical.remove(mapMedicalRecord({}))
    expect(written('DELETE')).toEqual([])
    shop.trouble({ path: `${path}/*`, method: 'DELETE', done: true, text: '', status: 502 })
    const [first] = medical.records.value!
    await Promise.all([medical.remove(first), medical.remove(first)])
    expect([titles(medical)?.length, written('DELETE').length]).toEqual([3, 1])
  })

  it('shows a judgement under the pet that it was made of', async () => {
    const { page, archive, assess } = await open()
    shop.trouble({ path: 'pet/health/body-condition', late: 100 })
    const saved = assess(8)
    page.changePet(2)
    expect(await saved).toBe(true)
    await vi.waitFor(() => expect(archive.value?.body_condition.state).toBe('pending'))
    page.changePet(1)
    await vi.waitFor(() => expect(archive.value?.body_condition.score).toBe(8))
  })
})
