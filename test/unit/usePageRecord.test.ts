/*
 * Checks when a page's record is read, kept, dropped or given up by usePageRecord. open() runs the
 * hook in a page, fires onLoad and then onShow, and keeps one reply function for each read, so a
 * test decides when and in which order answers come. Between answers the tests hide and show the
 * page, change the login or navigate, then compare told(), the page's flags and the number of
 * reads. The member store, the refusals counter and the phone are shared with the hook.
 */
import { nextTick, ref } from 'vue'
import { beforeEach, expect, it, vi } from 'vitest'
import { lacksParts, readMissing } from '@/hooks/pageReads'
import { type PageRecordOptions, usePageRecord } from '@/hooks/usePageRecord'
import { leaveErrands, whileAway } from '@/platform/away'
import { useMemberStore } from '@/stores/member'
import { goToPage } from '@/routing/navigation'
import { type ApiResponse, refusals } from '@/utils/request'
import { openPage } from './support/framework'
import { phone } from './support/phone'

/**
 * A timer fires only after the promise callbacks already queued have run, so what an answer or a
 * new token sets off in promises is through by then.
 */
const settle = () => new Promise<void>(resolve => setTimeout(resolve))
const login = (token: string) => {
  useMemberStore().token = token
  return settle()
}

type Answer = string | null | Error | Partial<ApiResponse>

/** A page over a server that answers when the test says so: with a name, null, or a failure. */
function open(options: PageRecordOptions = {}, query = {}) {
  const answers: ((reply: Answer) => Promise<void>)[] = []
  const read = vi.fn(() => new Promise<{ name: string } | null>((resolve, reject) => {
    answers.push((reply) => {
      // An object rejects, be it an Error or a bare `{ code, msg }`, so a refusal reaches the hook
      // as a thrown response. Null resolves: the server did answer, and there is no record.
      if (typeof reply === 'string' || !reply) resolve(reply === null ? null : { name: reply })
      else reject(reply)
      return settle()
    })
  }))
  const { page, fire } = openPage(() => usePageRecord(read, options))
  fire('onLoad', query)
  fire('onShow')
  return {
    page, read, answers,
    // Goes to the newest read only; an older one is answered through `answers[n]`, counted from 0
    // in the order of the reads.
    answer: (reply: Answer) => answers.at(-1)!(reply),
    hide: () => fire('onHide'),
    show: () => fire('onShow'),
    // The name comes before the flags, so a failure behind a shown record has to be checked on
    // `page.failed` itself.
    told: () => page.value?.name ?? (['loading', 'failed', 'fresh'] as const).find(state => page[state]),
  }
}

beforeEach(() => login('member-1'))

it('is read anew on every show, stays meanwhile, and a late answer changes nothing', async () => {
  const { page, read, answers, answer, hide, show, told } = open({}, { id: '7' })
  expect([told(), read.mock.calls]).toEqual(['loading', [[{ id: '7' }, undefined]]])
  await answer('豆豆')
  expect([told(), page.fresh]).toEqual(['豆豆', true])
  hide()
  show()
  // The show has set off read 1, and this sets off read 2. Read 2 is answered first, and the older
  // 豆豆 after it must not replace 年糕.
  void page.load()
  expect([told(), page.fresh]).toEqual(['豆豆', false])
  await answers[2]!('年糕')
  await answers[1]!('豆豆')
  expect([told(), page.fresh]).toEqual(['年糕', true])
})

it('a load is done when what was asked for meanwhile has come, too', async () => {
  const { page, answers, answer, show, told } = open()
  await answer('豆豆')
  const found = page.load().then(() => [told(), page.fresh])
  show()
  await answers[1]!('年糕')
  await answers[2]!('汤圆')
  expect(await found).toEqual(['汤圆', true])
})

it('a quiet look brings what is new, and whatever else it finds leaves the page as it is', async () => {
  const { page, answer, told } = open({ missing: { url: '/gone', title: 'gone' } })
  await answer('豆豆')
  for (const found of [new Error('offline'), null]) {
    void page.reread()
    await answer(found)
    expect(told()).toBe('豆豆')
  }
  void page.reread()
  await answer('年糕')
  expect([told(), page.fresh]).toEqual(['年糕', true])
})

// The first and third case differ only in the message, so code 0 alone doesn't take a shown record
// away: the words have to say that it is gone. With 500 and no words at all the record stays. The
// load at the end brings 年糕 even where the record was given up.
it.each([
  ['is refused by its name goes', { id: 'id' }, { code: 0, msg: '订单不存在' }, 'failed'],
  ['is refused goes where its page knows the way to others', { missing: { url: '/gone', title: 'gone' } }, { code: 400, msg: '内容已被删除' }, 'failed'],
  ['a busy server refuses stays', { id: 'id' }, { code: 0, msg: '系统繁忙' }, '豆豆'],
  ['is refused stays when it\'s the member\'s own', {}, { code: 0, msg: '系统繁忙' }, '豆豆'],
  ['has no answer stays', { id: 'id' }, { code: 500 }, '豆豆'],
])('a record that %s', async (_, options, failure, shown) => {
  const { page, answer, told } = open(options, { id: '7' })
  await answer('豆豆')
  void page.load()
  await answer(failure)
  expect(told()).toBe(shown)
  void page.load()
  await answer('年糕')
  expect(told()).toBe('年糕')
})

/** Another request of the page is refused, and the record looked at after that. */
async function refuse(read: ReturnType<typeof open>['read']) {
  const before = read.mock.calls.length
  refusals.value++
  // The read follows the counter with a delay. Without this wait answer() would go to the read
  // before, which is settled already, and change nothing.
  await vi.waitFor(() => expect(read).toHaveBeenCalledTimes(before + 1))
}

it('after a refusal shows what has become of it; what the member works on stays, unless it is gone', async () => {
  let isTouched = false
  const { page, read, answer, told } = open({ id: 'id', once: () => isTouched }, { id: '7' })
  await answer('豆豆')
  await refuse(read)
  await answer('年糕')
  expect([told(), page.fresh]).toEqual(['年糕', true])
  isTouched = true
  for (const found of ['汤圆', new Error('offline'), { code: 0, msg: '系统繁忙' }]) {
    await refuse(read)
    await answer(found)
    expect(told()).toBe('年糕')
  }
  await refuse(read)
  await answer({ code: 0, msg: '地址不存在' })
  // Has an effect only if the first refusal set off another read, which is then the newest; on a
  // promise already settled a second answer does nothing.
  await answer({ code: 0, msg: '地址不存在' })
  expect([told(), page.refusal]).toEqual(['failed', '地址不存在'])
})

it('asks for another try only while there is nothing to show', async () => {
  const { page, answer, told } = open()
  await answer(new Error('offline'))
  expect(told()).toBe('failed')
  void page.load()
  expect(told()).toBe('loading')
  await answer('豆豆')
  void page.load()
  await answer(new Error('offline'))
  expect([told(), page.failed, page.fresh]).toEqual(['豆豆', false, false])
})

it('goes with the login at once, as does what is still on its way', async () => {
  const { page, read, answers, answer, told } = open()
  await answer('豆豆')
  void page.load()
  useMemberStore().token = ''
  expect(told()).toBe('loading')
  await answers[1]!('豆豆')
  expect([told(), read.mock.calls.length]).toEqual(['loading', 2])
  await login('member-2')
  await answer('米粒')
  expect(told()).toBe('米粒')
})

it('of a page below others isn\'t read for the new member before that page shows', async () => {
  const { read, answer, hide, show, told } = open()
  await answer('豆豆')
  hide()
  await login('member-2')
  expect([told(), read.mock.calls.length]).toEqual(['loading', 1])
  show()
  // Login and show both call for a read, yet together they may make only one: the count goes from
  // 1 to 2, not to 3.
  await settle()
  expect(read).toHaveBeenCalledTimes(2)
})

it('isn\'t read by a page that shows for a moment only, on the way back from the login', async () => {
  const url = '/addon/shop/pages/order/detail?order_id=7'
  uni.navigateTo({ url })
  const { read, answer, hide, show } = open()
  await answer('豆豆')
  hide()
  uni.navigateTo({ url: '/app/pages/auth/index' })
  await login('member-2')
  // The way to the order is asked for before the old page shows, so that page is about to be
  // replaced when its show comes, and a read there would be for nothing.
  goToPage({ url, mode: 'auto' })
  show()
  await settle()
  expect([read.mock.calls.length, phone.asked('redirectTo').length]).toEqual([1, 1])
})

it('stays as it is on the way back from the camera, unless the login has changed behind it', async () => {
  const { read, answer, hide, show } = open()
  await answer('豆豆')
  const takePicture = (meanwhile = () => {}) => whileAway(async () => {
    hide()
    meanwhile()
    show()
    await settle()
  })
  await takePicture()
  expect(read).toHaveBeenCalledTimes(1)
  await takePicture(() => { useMemberStore().token = 'member-2' })
  expect(read).toHaveBeenCalledTimes(2)
})

it.each(['phone', 'browser'])('is read again after another page, though an album on this one never told that it was closed, on a %s', async (device) => {
  const { read, answer, hide, show } = open()
  await answer('豆豆')
  // This errand never settles, so its promise can't end it. leaveErrands() has to, or the last
  // show would still pass for a return from the album and read nothing.
  void whileAway(() => new Promise(() => {}))
  const goOn = () => {
    uni.navigateTo({ url: '/app/pages/member/address_edit' })
    leaveErrands()
  }
  // A browser shows the next page before it tells the last one.
  for (const step of device === 'phone' ? [hide, goOn] : [goOn, hide]) step()
  uni.navigateBack()
  leaveErrands()
  show()
  expect(read).toHaveBeenCalledTimes(2)
})

it('is another one with another choice, asked for once however many choices change', async () => {
  const [pet, days] = [ref(1), ref(7)]
  const { read, answer, told } = open({ filter: [pet, () => days.value] })
  await answer('豆豆')
  pet.value = 2
  days.value = 30
  expect(told()).toBe('loading')
  await nextTick()
  expect(read).toHaveBeenCalledTimes(2)
})

it('is nothing to guests, unless it is open to them', async () => {
  await login('')
  expect(open().read).not.toHaveBeenCalled()
  expect(open({ open: true }).read).toHaveBeenCalled()
})

const missing = { url: '/addon/shop/pages/order/list', title: '未找到', noId: '缺少id' }

it.each([
  ['leads on without it', { missing }, 'loading', ['未找到'], 'addon/shop/pages/order/list'],
  ['draws its own empty state', {}, 'fresh', [], 'app/pages/index/index'],
])('a page whose record doesn\'t exist %s', async (_name, options, told, toasts, route) => {
  vi.useFakeTimers({ toFake: ['setTimeout'] })
  const page = open(options)
  // Not awaited, since settle() inside waits on the faked setTimeout and would hang until the next
  // line runs the timers.
  void page.answer(null)
  await vi.runAllTimersAsync()
  vi.useRealTimers()
  expect([page.told(), phone.toasts(), phone.pages.at(-1)?.route]).toEqual([told, toasts, route])
})

// Each name in `id` has to be in the query: without `type` the 7 is not enough, and the toast is
// `noId`. With no `missing` place the page counts as fresh and empty.
it.each([
  ['one of its ids', { id: ['type', 'id'], missing }, { id: '7' }, 'loading', ['缺少id']],
  ['a place to lead to', { id: 'id' }, {}, 'fresh', []],
])('without %s nothing is read', async (_name, options, query, told, toasts) => {
  const page = open(options, query)
  await settle()
  expect([page.read.mock.calls, page.told(), phone.toasts()]).toEqual([[], told, toasts])
})

// Unlike an answer of null, a rejected read keeps the page and offers `missing.url` as `list`. The
// message that comes with 401 is not passed on as a refusal.
it.each([
  ['the server refuses to answer', { code: 0, msg: '系统繁忙' }, '系统繁忙'],
  ['nobody answers', { code: 502 }, ''],
  ['the login has ended', { code: 401, msg: '请登录' }, ''],
])('a page stays, with the server\'s words, when %s', async (_name, answer, refusal) => {
  const { page, answer: reply, told } = open({ missing })
  await reply(answer)
  expect([told(), page.refusal, page.list, phone.toasts(), phone.pages.at(-1)?.route]).toEqual(['failed', refusal, missing.url, [], 'app/pages/index/index'])
})

it('one tap reads again whatever the page on top has not got', async () => {
  const [covered, shown, tabs, rules] = [open(), open(), open(), open()]
  await Promise.all([covered, shown, tabs, rules].map((page, place) => page.answer(place === 1 ? '豆豆' : new Error('offline'))))
  covered.hide()
  readMissing()
  // The first call has two reads under way, so this one adds none. The covered page stays at 1
  // because it is hidden, the shown one because it has its record.
  readMissing()
  expect([covered, shown, tabs, rules].map(({ read }) => read.mock.calls.length)).toEqual([1, 1, 2, 2])
})

it('is lacking while nobody answers, and neither after a refusal nor where something is shown', async () => {
  const { page, answer } = open()
  for (const [reply, lacks] of [[{ code: 500 }, true], [{ code: 0 }, false], [{ code: 500 }, true], ['豆豆', false], [{ code: 500 }, false]] as const) {
    await answer(reply)
    expect(lacksParts()).toBe(lacks)
    void page.load()
    expect(lacksParts()).toBe(false)
  }
})

it('that is missing leads nobody away who has gone on meanwhile', async () => {
  const { answer } = open({ missing })
  uni.navigateTo({ url: '/app/pages/setting/index' })
  await answer(null)
  expect(phone.toasts()).toEqual([])
})
