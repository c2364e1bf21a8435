/*
 * Pins down how a write that must not happen twice is sent, remembered and repeated. A run goes to
 * a fake server whose answer the test picks, and ends as done, refused, unknown or none, where
 * none means that this run led to nothing. An unknown end leaves a note for its member, and the
 * next run first settles it by isDone, by the records the member has seen, or by a question. The
 * cases then change the page, the login or the clock in mid-run. Page stack, storage and dialogs
 * come from the phone double, so the order of pushes, pops and logins matters.
 */
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { createWrite, type WriteOptions } from '@/hooks/createWrite'
import { usePagedRows } from '@/hooks/usePagedRows'
import { useMemberStore } from '@/stores/member'
import { UNSENT } from '@/utils/request'
import { phone, shop as demoShop } from './support/phone'

const QUESTION = '上次没有收到结果，可能已经成功。请先核对，确定要再提交一次吗？'
const RECORDS = '/app/pages/member/cash_out'
const lost = { errMsg: 'request:fail timeout' }
const refusal = { code: 0, msg: '余额不足', data: null }

interface Transfer { to: string; password: string }
/**
 * The restart test searches the storage for pieces of both values, /secret|1380000/. Change them
 * here and that search would pass without proving anything.
 */
const transfer: Transfer = { to: '13800001111', password: 'a secret' }

/** Answers when the test says so, or at once with what it was given last. */
function server() {
  const waiting: { answer: () => void }[] = []
  // Three kinds of value steer the next sends: 'waits' holds the answer back in the waiting list,
  // another truthy value becomes the rejection, and undefined lets the send succeed at once.
  let failure: unknown
  const send = vi.fn((_: Transfer) => new Promise<{ code: number; msg: string; data: string }>((resolve, reject) => {
    if (failure === 'waits') waiting.push({ answer: () => resolve({ code: 1, msg: '', data: 'done' }) })
    else if (failure) reject(failure)
    else resolve({ code: 1, msg: '', data: 'done' })
  }))
  return { send, waiting, answersWith: (next: unknown) => { failure = next } }
}

let shop = server()
/**
 * Reads shop.send at the moment of the call, so a write made after beforeEach gets the new server.
 * Two writes made without a name of their own share 'transfer', and with it their state, as two
 * openings of one page do.
 */
const write = (more: Partial<WriteOptions<Transfer, string>> = {}) =>
  createWrite<Transfer, string>({ name: 'transfer', send: shop.send, records: RECORDS, repeats: true, ...more })
/**
 * The token goes to both the store and the storage, the member's id to the storage alone. Tests
 * delete that id to get a login whose member has yet to be found out.
 */
function logIn(member: number) {
  useMemberStore().token = `member-${member}-x`
  phone.storage.set('wapToken', `member-${member}-x`)
  phone.storage.set('wap_member_id', member)
}
const ends = async (...runs: Promise<{ end: string }>[]) => (await Promise.all(runs)).map(({ end }) => end)
const questions = () => phone.asked('showModal').map(({ content }) => content)

beforeEach(() => {
  shop = server()
  logIn(1)
  // Questions are declined unless a test says otherwise. A run that ends as done under this
  // default was therefore not stopped by a question.
  phone.answers.showModal = { confirm: false }
  // Vitest runs a function returned from beforeEach as the clean-up after the test, so a faked
  // clock doesn't leak into the next one.
  return () => vi.useRealTimers()
})

it('sends one request at a time for each name, whichever page asks', async () => {
  shop.answersWith('waits')
  const [page, reopened] = [write(), write()]
  const first = page.run(transfer)
  // The first run is deliberately not awaited, since its answer is still held back. Both others
  // end as none without reaching the server.
  expect([reopened.busy.value, await ends(page.run(transfer), reopened.run(transfer))]).toEqual([true, ['none', 'none']])
  // The second tap has a busy button before it; whoever opened the page again hasn't.
  expect(phone.toasts()).toEqual(['上次提交的还没有结果，请稍候'])

  // A name made from the payload splits the lock by receiver: '1' and '2' run side by side, and
  // next to the plain 'transfer' as well, which makes three sends.
  const rows = write({ name: ({ to }) => `transfer:${to}` })
  const [one, two] = [rows.run({ ...transfer, to: '1' }), rows.run({ ...transfer, to: '2' })]
  expect(shop.send).toHaveBeenCalledTimes(3)
  shop.waiting.forEach(({ answer }) => answer())
  expect([await ends(first, one, two), reopened.busy.value, rows.busy.value]).toEqual([['done', 'done', 'done'], false, false])
})

it('is done with the first success, unless the page stays for another one', async () => {
  const [once, again] = [write({ repeats: false }), write()]
  expect(await once.run(transfer)).toEqual({ end: 'done', data: 'done', here: true })
  // Without repeats a success keeps the button busy for good, so the page can't send again. The
  // other write has the same name but allows repeats, and isn't held up by this.
  expect([await ends(once.run(transfer)), once.busy.value]).toEqual([['none'], true])
  expect(await ends(again.run(transfer), again.run(transfer))).toEqual(['done', 'none'])
  expect([await ends(again.run(transfer)), questions()]).toEqual([['done'], []])
})

// None of these tells whether the transfer was made, so they count as unknown. A refusal is a
// proper answer, like the one with code 0 above, and needs no question later.
it.each([
  ['a time-out', lost],
  ['an error page', '<html>Bad gateway</html>'],
  ['a code that is no refusal', { code: 502, msg: 'busy' }],
])('asks before another attempt after %s, and sends nothing when the member looks first', async (_, failure) => {
  const page = write()
  shop.answersWith(failure)
  expect(await ends(page.run(transfer))).toEqual(['unknown'])
  // From here on the server would accept, so the end none and the single send show that the
  // question alone held the run back.
  shop.answersWith(undefined)
  // The phone's back key and "去看看" are both no confirmation.
  expect([await ends(page.run(transfer)), shop.send.mock.calls.length, phone.asked('navigateTo')]).toMatchObject([['none'], 1, [{ url: RECORDS }]])
  expect(phone.asked('showModal')).toMatchObject([{ content: QUESTION, cancelText: '去看看', confirmText: '重新提交' }])

  phone.answers.showModal = { confirm: true }
  // The first run asks and is confirmed, and its success settles the lost attempt, so the second
  // asks nothing. The two questions listed are the declined one from above and this one.
  expect([await ends(page.run(transfer)), await ends(page.run(transfer)), questions()]).toEqual([['done'], ['done'], [QUESTION, QUESTION]])
})

it('remembers after a restart what was on its way, for its member and for a day, and nothing of what was sent', async () => {
  // Fakes the date alone. Real timers keep going, so nothing that waits for one gets stuck.
  vi.useFakeTimers({ toFake: ['Date'] })
  shop.answersWith('waits')
  // Never answered, so the attempt is still on its way when the app restarts. Its note must be in
  // the storage before the answer comes.
  void write({ name: 'recharge' }).run(transfer)
  expect(JSON.stringify([...phone.storage])).not.toMatch(/secret|1380000/)

  // Drops what the modules hold in memory. The import below gets a new createWrite, which can know
  // of the recharge from phone.storage alone.
  vi.resetModules()
  setActivePinia(createPinia())
  shop.answersWith(lost)
  const restarted = await import('@/hooks/createWrite')
  const open = () => restarted.createWrite<Transfer, string>({ name: 'recharge', send: shop.send, records: RECORDS })
  expect(await ends(open().run(transfer))).toEqual(['none'])
  phone.storage.set('wap_member_id', 2)
  // Member 2 is not asked about the attempt of member 1: the run goes straight to the server and
  // is lost there.
  expect(await ends(open().run(transfer))).toEqual(['unknown'])
  phone.storage.set('wap_member_id', 1)
  // 86,400,000 ms are 24 hours. Member 1's old attempt has lapsed by then, so this run is sent,
  // and the list still holds just the question from before.
  vi.setSystemTime(Date.now() + 86_400_000)
  expect([await ends(open().run(transfer)), questions()]).toEqual([['unknown'], [QUESTION]])
})

it('forgets a refused attempt, but not a lost one that may be the reason, unless the member wanted it all the same', async () => {
  // What the check of the server returns: undefined for can't tell, false for found nothing.
  let found: false | undefined
  const page = write({ isDone: async () => found })
  phone.answers.showModal = { confirm: true }
  shop.answersWith(refusal)
  expect([await page.run(transfer), await ends(page.run(transfer)), questions()]).toEqual([{ end: 'refused', code: 0 }, ['refused'], []])
  shop.answersWith(lost)
  await page.run(transfer)
  // With false the lost attempt needs no question, so the run is sent and refused. The note has to
  // outlive that refusal, because the lost attempt may have gone through after all and be what
  // caused it.
  found = false
  shop.answersWith(refusal)
  expect([await ends(page.run(transfer)), questions()]).toEqual([['refused'], []])
  found = undefined
  // The check can't tell now, so the first run asks about the attempt that is still noted. The
  // member confirms, and after the refusal the note is dropped, so the second run doesn't ask.
  // That makes one question for two runs.
  expect([await ends(page.run(transfer)), await ends(page.run(transfer)), questions()]).toEqual([['refused'], ['refused'], [QUESTION]])
})

it('asks nothing after an attempt that never left the phone', async () => {
  const page = write()
  shop.answersWith(UNSENT)
  expect([await ends(page.run(transfer)), await ends(page.run(transfer)), questions()]).toEqual([['none'], ['none'], []])
})

it('asks nothing after a refusal that ended the login', async () => {
  const page = write({ send: async () => {
    // The token is gone before the refusal arrives. The note must still be cleared for the member
    // who started the run, or the same member would be questioned after the next login.
    phone.storage.delete('wapToken')
    throw { code: 401, msg: '', data: null }
  } })
  expect(await ends(page.run(transfer))).toEqual(['refused'])
  logIn(1)
  expect([await ends(write().run(transfer)), questions()]).toEqual([['done'], []])
})

describe('after a lost answer', () => {
  // Names what a transfer is about, here its receiver. Attempts under one name are told apart by
  // it.
  const things = ({ to }: Transfer) => [to]
  const loseOne = async () => {
    shop.answersWith(lost)
    await write({ things }).run(transfer)
    shop.answersWith(undefined)
  }
  /** The page of the records comes up and gets them, or fails. */
  async function openRecords(...rows: { create_time: string }[]) {
    // A route has no leading slash while fullPath has one, hence the slice. The page must be on
    // top while the rows load, as that is how the list is known to be the records page.
    phone.pages.push({ route: RECORDS.slice(1), options: {}, $page: { fullPath: RECORDS } })
    await usePagedRows(async () => {
      if (!rows.length) throw lost
      return { rows }
    }, { immediate: false, inSheet: true, id: ({ create_time }) => create_time }).reload()
    // Back to the page below, so that the next write belongs to the form and not to the records.
    phone.pages.pop()
  }
  // Wall-clock time at UTC+8, as in create_time: eight hours are added before the UTC string is
  // cut to 19 characters. At 02:00:00 UTC it gives 10:00:00 of the same day, and minutes moves
  // that back or forth.
  const shopTime = (minutes = 0) => new Date(Date.now() + 8 * 3_600_000 + minutes * 60_000).toISOString().slice(0, 19).replace('T', ' ')

  it('asks about the same thing only', async () => {
    await loseOne()
    // The success for another receiver must not clear the lost one, which the next line still asks
    // about.
    expect([await ends(write({ things }).run({ ...transfer, to: 'another' })), questions()]).toEqual([['done'], []])
    expect([await ends(write({ things }).run(transfer)), questions()]).toEqual([['none'], [QUESTION]])
  })

  it('asks no more once the member has gone to look, and has seen the records', async () => {
    await loseOne()
    await write({ things }).run(transfer)
    // Without rows the loading fails. The member went to look but saw nothing, so the question
    // comes a second time.
    await openRecords()
    expect([await ends(write({ things }).run(transfer)), questions()]).toEqual([['none'], [QUESTION, QUESTION]])
    // The row is 90 minutes old and can't be the lost attempt. It is enough that the member was
    // sent here by the question and the list did load.
    await openRecords({ create_time: shopTime(-90) })
    expect([await ends(write({ things }).run(transfer)), questions().length]).toEqual([['done'], 2])
  })

  // Here no question has sent the member to the records, so a loaded list isn't enough. A row has
  // to fit the time of the attempt: five minutes off either way, the run still asks and ends as
  // none.
  it.each([
    ['it turns up in its records', 0, 'done'],
    ['only older ones do', -5, 'none'],
    ['only later ones do', 5, 'none'],
  ])('knows when %s', async (_, minutes, end) => {
    await loseOne()
    await openRecords({ create_time: shopTime(minutes) })
    expect(await ends(write({ things }).run(transfer))).toEqual([end])
  })
})

// The last two columns count sends and questions after the second run. Finding it ends the first
// run as done, with the stored value as data. False allows a second send without a question.
// Undefined and a failed check leave it to the member, who declines, so one send remains.
it.each([
  ['found it', 'as stored', { end: 'done', data: 'as stored', here: true }, 1, 0],
  ['found nothing', false, { end: 'unknown' }, 2, 0],
  ['can\'t tell', undefined, { end: 'unknown' }, 1, 1],
  ['fails, too', lost, { end: 'unknown' }, 1, 1],
])('asks the server at once, and again before the next attempt: %s', async (_, found, outcome, sent, asked) => {
  const isDone = vi.fn(async () => {
    if (found === lost) throw lost
    return found as string
  })
  shop.answersWith(lost)
  const page = write({ isDone })
  expect(await page.run(transfer)).toEqual(outcome)
  // The check gets the very payload that was sent, and runs before the first run ends, without a
  // second send.
  expect([isDone.mock.calls, shop.send.mock.calls.length]).toEqual([[[transfer]], 1])
  if (outcome.end === 'unknown') await page.run(transfer)
  expect([shop.send.mock.calls.length, questions().length]).toEqual([sent, asked])
})

it('doesn\'t send it twice when the member has left before the answer came', async () => {
  // A copy makes a second page of the same route. Popping it leaves the run without its page while
  // the one below looks alike, so the route alone can't tell them apart.
  phone.pages.push({ ...phone.pages[0]! })
  shop.answersWith('waits')
  const first = write().run(transfer)
  phone.pages.pop()
  shop.waiting[0]!.answer()
  expect(await first).toMatchObject({ end: 'done', here: false })
  // The success came when nobody was there to see it, so it stays noted. The next run finds it
  // through isDone and hands it over in place of sending.
  expect(await write({ isDone: async () => 'as stored' }).run(transfer)).toEqual({ end: 'done', data: 'as stored', here: true })
  expect(shop.send).toHaveBeenCalledTimes(1)
})

it('compares with what was there before the first attempt, on a page that was opened since, too', async () => {
  let taken = 0
  const open = () => {
    // Frozen when the page opens, as a page shows the count it loaded. A page opened after the
    // lost attempt already shows 1.
    const shown = taken
    const { run } = createWrite<{ id: number; had: number }, number>({
      name: ({ id }) => `coupon:${id}`,
      send: async () => {
        taken++
        // The coupon is taken, then the answer is lost. The server has counted it although the run
        // sees a failure.
        if (taken === 1) throw lost
        return { code: 1, msg: '', data: taken }
      },
      isDone: async ({ had }) => phone.storage.get('isOffline') ? undefined : taken > had && taken,
      // Keeps had from the first attempt for later checks. The reopened page passes had 1, and 1 >
      // 1 would be false and take a second coupon. With the kept 0, 1 > 0 holds and the check
      // returns 1.
      before: ({ had }) => ({ had }),
      repeats: true,
    })
    return () => run({ id: 5, had: shown })
  }
  phone.storage.set('isOffline', true)
  expect(await open()()).toEqual({ end: 'unknown' })
  phone.storage.delete('isOffline')
  const take = open()
  expect([await take(), taken]).toMatchObject([{ end: 'done', data: 1 }, 1])
  // What was settled counts no longer.
  expect([await open()(), taken]).toMatchObject([{ end: 'done', data: 2 }, 2])
})

it('neither leads on nor sends for another login', async () => {
  shop.answersWith('waits')
  const page = write()
  const [first, next] = [page.run(transfer), write()]
  expect(next.busy.value).toBe(true)
  logIn(2)
  // Who has nothing to do with it doesn't wait for it either.
  expect(next.busy.value).toBe(false)
  const second = next.run(transfer)
  expect(shop.waiting).toHaveLength(2)
  shop.waiting.forEach(({ answer }) => answer())
  // Both transfers succeed, but member 1 is no longer logged in when the first answer comes, so
  // that page must not go on as if it were.
  expect([await first, await second]).toMatchObject([{ end: 'done', here: false }, { end: 'done', here: true }])
  logIn(1)
  // The end of the first transfer went unseen by member 1, so this run checks it first. False
  // would normally allow a send, but the login changes during the check and the payload belongs to
  // the one before.
  const checked = write({ isDone: async () => { logIn(2); return false } }).run(transfer)
  expect([await ends(checked), shop.send.mock.calls.length]).toEqual([['none'], 2])
})

it('is busy while it finds out who has logged in, and sends for who has turned back meanwhile', async () => {
  shop.answersWith(undefined)
  phone.storage.delete('wap_member_id')
  phone.pages.push({ ...phone.pages[0]! })
  const page = write()
  const left = page.run(transfer)
  // Busy must hold from the tap on, before anything is sent, or a second tap could slip in while
  // the member is looked up.
  expect([page.busy.value, shop.send.mock.calls.length]).toEqual([true, 0])
  // The page is left during the lookup. With nothing to ask, the transfer still goes out, as the
  // member wanted it.
  phone.pages.pop()
  expect([await ends(left), shop.send.mock.calls.length, page.busy.value]).toEqual([['done'], 1, false])
})

it('finds out first who has logged in, sends nothing for somebody unknown, and asks nobody who has left the page', async () => {
  shop.answersWith(lost)
  await write().run(transfer)
  shop.answersWith(undefined)
  phone.storage.delete('wap_member_id')
  // The lookup of the member fails once. Without an id there is no telling whose lost attempts to
  // check, so nothing is sent.
  demoShop.trouble({ path: 'member/member', noAnswer: true, times: 1 })
  const page = write()
  expect([await ends(page.run(transfer)), phone.toasts().at(-1)]).toEqual([['none'], '请求失败，请稍后重试'])
  phone.pages.push({ ...phone.pages[0]! })
  const left = page.run(transfer)
  // Left during the lookup as in the test above, but here a lost attempt calls for a question.
  // With no page to ask on, the run stops.
  phone.pages.pop()
  expect([await ends(left), questions()]).toEqual([['none'], []])
  phone.storage.delete('wap_member_id')
  phone.answers.showModal = { confirm: true }
  // One question for two taps, as the second finds the first still running. The two sends are the
  // lost one at the start and this one.
  expect([await ends(page.run(transfer), page.run(transfer)), questions(), shop.send.mock.calls.length]).toEqual([['done', 'none'], [QUESTION], 2])
})

it('takes no answer to its question once the page is left', async () => {
  shop.answersWith(lost)
  await write().run(transfer)
  for (const confirm of [true, false]) {
    // Opens another page before it answers, so the reply comes when the asking page is no longer
    // on top. Confirming must then send nothing, and declining must not open the records.
    const asked = vi.spyOn(uni, 'showModal').mockImplementation((options) => {
      phone.pages.push({ ...phone.pages[0]! })
      options!.success!({ confirm, cancel: !confirm, errMsg: '' })
    })
    expect([await ends(write().run(transfer)), shop.send.mock.calls.length, phone.asked('navigateTo')]).toEqual([['none'], 1, []])
    asked.mockRestore()
  }
})

it('shows a fault of the app as what it is', async () => {
  // Throws at once, without a promise. An error of the code must reach the caller and not pass for
  // a lost answer, and the button has to come free again.
  const broken = write({ send: () => { throw new TypeError('broken') } })
  await expect(broken.run(transfer)).rejects.toThrow('broken')
  expect(broken.busy.value).toBe(false)
})
