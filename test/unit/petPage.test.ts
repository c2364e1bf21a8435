import { beforeEach, describe, expect, it, vi } from 'vitest'
import { getPetAiDataSource } from '@/addon/pet_ai/api'
import { usePetPage, usePetRecord } from '@/addon/pet_ai/components/usePetPage'
import { readMissing } from '@/hooks/pageReads'
import { useMemberStore } from '@/stores/member'
import { openPage } from './support/framework'
import { phone, shop } from './support/phone'

const source = getPetAiDataSource()
const settle = () => new Promise<void>(resolve => setTimeout(resolve))

/** A page about a pet that shows one record of it; the test answers when it likes. */
function open(query = {}) {
  const answers: Record<number, (outcome: string | Error) => Promise<void>> = {}
  const { page: { page, record }, fire } = openPage(() => {
    const page = usePetPage()
    const read = (id: number) => new Promise<{ text: string }>((resolve, reject) => {
      answers[id] = (outcome) => {
        if (outcome instanceof Error) reject(outcome)
        else resolve({ text: outcome })
        return settle()
      }
    })
    return { page, record: usePetRecord(page, ({ id }) => read(id), { outdated: '读不到' }) }
  })
  fire('onLoad', query)
  fire('onShow')
  const told = () => [page.pet?.name ?? page.state, record.value?.text ?? (record.failed ? 'failed' : 'none')]
  return { page, record, answers, told, show: () => fire('onShow'), shows: (name: string) => vi.waitFor(() => expect(told()[0]).toBe(name)) }
}

beforeEach(() => useMemberStore().setToken('member-1-test'))

describe('a page about a pet', () => {
  it.each([[{}, '豆豆'], [{ pet_id: '2' }, '年糕'], [{ pet_id: '77' }, 'missing'], [{ pet_id: '吃' }, 'missing']])('opened with %j shows %s', async (query, name) => {
    const { shows } = open(query)
    await shows(name)
  })

  it('says whether there is no pet or nobody knows, and opens with the first one', async () => {
    await useMemberStore().setToken('member-2-test')
    shop.trouble({ path: 'pet/pet/list', code: 0, msg: '稍后再试' })
    const { page, show, shows } = open()
    await shows('failed')
    shop.trouble()
    expect(page.refusal).toBe('稍后再试')
    readMissing()
    await shows('empty')
    await source.addPet({ name: '小黑' })
    show()
    await shows('小黑')
  })

  it('whose only pet was deleted shows the next one that is created', async () => {
    await useMemberStore().setToken('member-2-test')
    const { id } = (await source.addPet({ name: '小黑' }))!
    const { show, shows } = open({ pet_id: String(id) })
    await shows('小黑')
    await source.deletePet(id)
    show()
    await shows('empty')
    await source.addPet({ name: '小白' })
    show()
    await shows('小白')
  })

  it('whose pet was deleted, or isn\'t that of the member who logs in, shows one of theirs', async () => {
    const { id } = (await source.addPet({ name: '小黑' }))!
    const { show, shows } = open({ pet_id: String(id) })
    await shows('小黑')
    await source.deletePet(id)
    show()
    await shows('豆豆')

    await useMemberStore().setToken('member-2-test')
    await source.addPet({ name: '小白' })
    await open({ pet_id: '2', after_login: '1' }).shows('小白')
  })

  it('that guests see, too, shows the pets of whoever comes next', async () => {
    await useMemberStore().logout()
    const { page, fire } = openPage(() => usePetPage({ guests: true }))
    fire('onLoad', { pet_id: '2' })
    fire('onShow')
    await vi.waitFor(() => expect(page.state).toBe('empty'))
    expect([shop.log('pet/pet/list'), phone.asked('navigateTo')]).toEqual([[], []])
    await useMemberStore().setToken('member-1-again')
    await vi.waitFor(() => expect(page.pet?.name).toBe('豆豆'))
    page.changePet(2)
    await useMemberStore().setToken('member-2-test')
    expect(page.pets).toEqual([])
    await vi.waitFor(() => expect(page.state).toBe('empty'))
  })

  it('shows nothing of another pet, in whatever order the answers come', async () => {
    const { page, answers, told, shows } = open()
    await shows('豆豆')
    await vi.waitFor(() => expect(answers[1]).toBeDefined())
    page.changePet(2)
    await answers[1]!('豆豆的')
    expect(told()).toEqual(['年糕', 'none'])
    await answers[2]!('年糕的')
    expect(told()).toEqual(['年糕', '年糕的'])
    page.changePet(1)
    expect(told()).toEqual(['豆豆', 'none'])
  })

  it('stays with its pet and with what it shows when that can\'t be read anew', async () => {
    const { record, answers, told, show, shows } = open()
    await shows('豆豆')
    await vi.waitFor(() => expect(answers[1]).toBeDefined())
    await answers[1]!('旧')
    await source.setDefaultPet(2)
    show()
    await answers[1]!(new Error('offline'))
    expect([told(), phone.toasts()]).toEqual([['豆豆', '旧'], ['读不到']])

    // What a write has made of it outlives an answer that was asked for before.
    void record.load()
    record.put({ text: '新' })
    await answers[1]!('旧')
    expect(told()).toEqual(['豆豆', '新'])
  })
})
