/*
 * Runs the logic of the records page without rendering it, against a shop double that can answer
 * late, refuse or stay silent. A test opens the page for the default pet, sets the trouble, acts,
 * and then compares two sides: what the page holds in records.value and which writes reached the
 * server. The trouble has to be set before the action it should hit, and the member's token before
 * the page opens.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { usePetPage } from '@/addon/pet_ai/components/usePetPage'
import { openReminders, usePetRecords } from '@/addon/pet_ai/pages/pet-life/petRecords'
import { useMemberStore } from '@/stores/member'
import { openPage } from './support/framework'
import { phone, shop } from './support/phone'

/**
 * The change is carried out but its answer is lost: the caller sees a 502 with no text.
 */
const LOST = { done: true, text: '', status: 502 }

/** The records page, as soon as it shows something of the default pet. */
async function openRecords() {
  // Both composables are made in one setup, and the records get the same pet object that the tests
  // later switch with changePet.
  const { page, fire } = openPage(() => {
    const pet = usePetPage()
    return { pet, ...usePetRecords(pet) }
  })
  fire('onLoad', {})
  fire('onShow')
  await vi.waitFor(() => expect(page.records.value).toBeTruthy())
  return page
}

/**
 * Reads are left out, so the list shows exactly which changes were sent, how often and in what
 * order.
 */
const writes = () => shop.log().filter(({ method }) => method !== 'GET').map(({ method, path }) => `${method} ${path}`)

beforeEach(() => useMemberStore().setToken('member-1-test'))

describe('a pet\'s records', () => {
  it('stand under no other pet, however late they come', async () => {
    const page = await openRecords()
    const titles = () => page.records.value?.timeline.map(({ title }) => title)
    expect(titles()).toContain('软便观察中')
    // The delay holds for one answer, the one to the load below, so the second pet's timeline
    // isn't held up.
    shop.trouble({ path: 'pet/timeline/list', late: 60, times: 1 })
    // Not awaited, because the pet must change while this reading is under way.
    void page.records.load()
    page.pet.changePet(2)
    // Checked without waiting: the old titles have to go in the same step as the change of pet.
    expect(titles()).toBeUndefined()
    await vi.waitFor(() => expect(titles()).toEqual(['体内驱虫']))
    // 100 ms outlast the delay of 60, so the first pet's late answer has come in by now and must
    // have been dropped.
    await new Promise(resolve => setTimeout(resolve, 100))
    expect(titles()).toEqual(['体内驱虫'])
  })

  it('are all there or not at all', async () => {
    const page = await openRecords()
    // One refused list is enough to fail the whole set. The page shows this itself, so no toast
    // repeats the message.
    shop.trouble({ path: 'pet/reminder/list', code: 0, msg: '稍后再试' })
    page.pet.changePet(2)
    await vi.waitFor(() => expect(page.records.failed).toBe(true))
    expect(phone.toasts()).toEqual([])
  })
})

describe('a change in them', () => {
  it('shows although the lists can\'t be read again', async () => {
    const page = await openRecords()
    const [candidate] = page.records.value!.candidates
    // The pattern hits every list but not the confirmation, which therefore succeeds while the
    // reading after it fails.
    shop.trouble({ path: 'pet/*/list', noAnswer: true })
    expect(await page.confirm({ ...candidate, content: '豆豆爱吃鸡肉' })).toBe(true)
    const seen = () => [page.records.value?.candidates.length, page.records.value?.memories.map(({ content }) => content)[0]]
    expect(seen()).toEqual([0, '豆豆爱吃鸡肉'])
    // An id of 0 marks a memory that the page put in by itself. The reading further down replaces
    // it with the server's row and its real id.
    expect(page.records.value?.memories[0].id).toBe(0)
    await vi.waitFor(() => expect(page.records.fresh).toBe(false))
    shop.trouble()
    await page.records.load()
    expect(seen()).toEqual([0, '豆豆爱吃鸡肉'])
    expect(page.records.value?.memories[0].id).toBeGreaterThan(0)
    expect(phone.toasts()).toEqual([])
  })

  it('is made once: by two taps, and after a lost answer', async () => {
    const page = await openRecords()
    const [first, second] = openReminders(page.records.value!.reminders)
    // All three start before any answer. The second tap on the same reminder gives false and sends
    // nothing, while another reminder isn't held back.
    expect(await Promise.all([page.complete(first), page.complete(first), page.complete(second)])).toEqual([true, false, true])
    expect(writes()).toEqual(['PUT pet/reminder/41/complete', 'PUT pet/reminder/42/complete'])

    shop.clearLog()
    shop.trouble({ path: 'pet/memory/trusted/31', ...LOST })
    // The lists can be read here, so a lost answer still ends in true, with a single DELETE.
    expect(await page.forget(page.records.value!.memories[0])).toBe(true)
    expect(page.records.value?.memories.map(({ id }) => id)).toEqual([32])
    expect(writes()).toEqual(['DELETE pet/memory/trusted/31'])
  })

  it('that nobody answers is looked for before it is sent again', async () => {
    const page = await openRecords()
    const [candidate] = page.records.value!.candidates
    shop.trouble({ path: 'pet/memory/candidate/21/*', ...LOST }, { path: 'pet/*/list', noAnswer: true })
    // With the lists silent too, the outcome stays unknown: the result is false and the candidate
    // remains.
    expect(await page.confirm(candidate)).toBe(false)
    expect(page.records.value?.candidates).toHaveLength(1)
    shop.trouble()
    // Now the lists answer and show the candidate as settled, so this gives true without a second
    // POST.
    expect(await page.confirm(candidate)).toBe(true)
    expect(writes()).toEqual(['POST pet/memory/candidate/21/confirm'])
    await vi.waitFor(() => expect(page.records.value?.memories).toHaveLength(3))
  })

  it('that was settled elsewhere is refused, and the page shows how it stands', async () => {
    const page = await openRecords()
    const [candidate] = page.records.value!.candidates
    shop.trouble({ path: 'pet/memory/candidate/21/reject', code: 0, msg: '这条信息已经处理过了' }, { path: 'pet/memory/candidate/list', data: [] })
    expect(await page.reject(candidate)).toBe(false)
    await vi.waitFor(() => expect(page.records.value?.candidates).toEqual([]))
    expect(phone.toasts()).toEqual(['这条信息已经处理过了'])
  })

  it('of one pet doesn\'t touch what shows of another', async () => {
    const page = await openRecords()
    const [candidate] = page.records.value!.candidates
    shop.trouble({ path: 'pet/memory/candidate/21/confirm', late: 80 })
    const done = page.confirm(candidate)
    page.pet.changePet(2)
    await vi.waitFor(() => expect(page.records.value).toBeTruthy())
    // The promise still tells that the first pet's change was made, although the page shows the
    // second pet by then.
    expect(await done).toBe(true)
    expect(page.records.value?.memories).toEqual([])
  })
})
