/*
 * Puts a form page through filling, typing, sending and leaving, with one refund form as the
 * example. Showing the page reads the record and fills the entries; submit() waits for pictures,
 * checks the entries, reads the record once more and sends, and sent() leads on. Typed words are
 * kept by form name and member, so that a lost login or, for drafts, a closed page doesn't cost
 * them. Several tests open the same form a second time to see what was kept.
 */
import { nextTick } from 'vue'
import { beforeEach, expect, it, vi } from 'vitest'
import { settleSeen } from '@/hooks/doubt'
import { readMissing } from '@/hooks/pageReads'
import { type PageForm, usePageForm, type PageFormOptions } from '@/hooks/usePageForm'
import { useUploads } from '@/hooks/useUploads'
import { useMemberStore } from '@/stores/member'
import { markPicked } from '@/utils/picked'
import { openPage } from './support/framework'
import { phone, shop } from './support/phone'

interface Entries { reason: string; pictures: string[] }
interface Order { goods: string; most: number }

const settle = () => new Promise<void>(resolve => setTimeout(resolve))
const order: Order = { goods: '剑麻猫爬架', most: 99 }
const reply = { code: 1, msg: '', data: 'R12' }
const lost = { errMsg: 'request:fail timeout' }

/**
 * A record fills the form, null says that it is gone, and a function leads elsewhere because the
 * deed is done already.
 */
const read = vi.fn(async (): Promise<Order | null | (() => void)> => order)
const send = vi.fn(async (_entries: Entries, _value: Order, _query: object) => reply)
const sent = vi.fn()

/**
 * Each login gets a new token, also for the same member, so what is kept can't be found by the
 * token.
 */
let logins = 0
const logIn = (member: number) => useMemberStore().setToken(`member-${member}-${++logins}`)

/** The page that asks for the refund of goods row 12, with a picture tile on it. */
async function open(more: Partial<PageFormOptions<Entries, Order, string>> = {}) {
  // Uploads wait here in the order they started; arrive() settles the oldest, as failed when no
  // path is given.
  const arrive: ((path?: string) => void)[] = []
  let form!: PageForm<Entries, Order>
  const opened = openPage(() => form = usePageForm<Entries, Order, string>({
    name: ({ id }) => `refund:${id}`,
    entries: { reason: '', pictures: [] },
    read,
    // The server knows of no pictures.
    fill: ({ goods }) => ({ reason: `${goods}不合适`, pictures: undefined }),
    check: ({ reason }) => (reason ? undefined : '请选择退款原因'),
    send,
    sent,
    ...more,
  }), undefined, () => {
    // This must run after form is set, since it reads and writes the form's own pictures.
    useUploads(
      'image',
      () => form.entries.pictures,
      () => new Promise<string | undefined>((resolve) => { arrive.push(resolve) }),
      (picked, path) => { form.entries.pictures = form.entries.pictures.map(other => (other === picked ? path : other)) },
    )
  })
  covers.push(() => opened.fire('onHide'))
  opened.fire('onLoad', { id: '12' })
  opened.fire('onShow')
  await settle()
  const type = async (reason: string) => {
    opened.page.entries.reason = reason
    // Vue's watchers have run by the next tick, so the form has noticed what was typed when type()
    // ends.
    await nextTick()
  }
  return { ...opened, form, type, choose: (name: string) => (form.entries.pictures.push(markPicked(name)), nextTick()), arrive: (path?: string) => (arrive.shift()!(path), settle()) }
}

/** What earlier tests have left open isn't the page on top. */
const covers: (() => void)[] = []

beforeEach(async () => {
  covers.splice(0).forEach(cover => cover())
  // A reset also drops one-time answers that a test hasn't used up.
  read.mockReset().mockImplementation(async () => order)
  send.mockReset().mockImplementation(async () => reply)
  sent.mockReset()
  await logIn(1)
})

it('shows itself filled, and drops an answer that comes after a newer one', async () => {
  const answers: ((value: Order) => void)[] = []
  read.mockImplementation(() => new Promise((resolve) => { answers.push(resolve) }))
  const { form, fire, type } = await open()
  expect([form.loading, form.entries.reason]).toEqual([true, ''])
  // Showing the page once more asks a second time while the first answer is still out.
  fire('onShow')
  answers[1]!(order)
  await settle()
  expect([form.loading, form.entries]).toEqual([false, { reason: '剑麻猫爬架不合适', pictures: [] }])

  await type('颜色不对')
  // The first answer comes last; taking it would overwrite both the typed reason and the newer
  // record.
  answers[0]!({ goods: '猫抓板', most: 9 })
  await settle()
  expect([form.entries.reason, form.value]).toEqual(['颜色不对', order])
})

it('follows what another phone changes, but for what the member has changed here', async () => {
  const fill = ({ goods }: Order) => ({ reason: `${goods}不合适`, pictures: [`${goods}.jpg`] })
  const { form, fire, type } = await open({ fill })
  const change = (goods: string) => read.mockResolvedValue({ goods, most: 9 })
  const comeBack = () => {
    fire('onHide')
    fire('onShow')
    return settle()
  }
  // Nothing is typed yet, so both fields follow the record; once the reason is typed, the pictures
  // alone do.
  change('猫抓板')
  await comeBack()
  expect([form.entries, form.value?.most, form.changed]).toEqual([{ reason: '猫抓板不合适', pictures: ['猫抓板.jpg'] }, 9, false])

  await type('颜色不对')
  change('猫窝')
  await comeBack()
  expect([form.entries, form.changed]).toEqual([{ reason: '颜色不对', pictures: ['猫窝.jpg'] }, true])

  // The page was in sight all the time.
  change('猫砂盆')
  // submit() reads the record again, so the change goes out although no onShow came.
  await form.submit()
  expect(send.mock.calls[0]!.slice(0, 2)).toEqual([{ reason: '颜色不对', pictures: ['猫砂盆.jpg'] }, { goods: '猫砂盆', most: 9 }])
})

it('keeps fields together that only make sense so', async () => {
  const { form, type } = await open({ fill: ({ goods }) => ({ reason: goods, pictures: [`${goods}.jpg`] }), together: ['reason', 'pictures'] })
  await type('颜色不对')
  read.mockResolvedValue({ goods: '猫窝', most: 9 })
  await form.submit()
  // Typing the reason holds on to the pictures as well: the new record's 猫窝.jpg stays out.
  expect(send.mock.calls[0]![0]).toEqual({ reason: '颜色不对', pictures: ['剑麻猫爬架.jpg'] })
})

it.each([
  ['what was deleted elsewhere', null, []],
  ['what can\'t be read again, and says so', lost, ['请求失败，请稍后重试']],
  ['what the server doesn\'t tell, and says why', { code: 0, msg: '系统繁忙' }, ['系统繁忙']],
])('sends nothing over %s', async (_, answer, told) => {
  const { form, type } = await open()
  await type('颜色不对')
  // Set after opening, so the read that fails is the one submit() makes.
  read.mockImplementation(async () => { if (answer) throw answer; return null })
  await form.submit()
  // A record that is gone empties value, while after a failed read the old one stays. Either way
  // the form is free again.
  expect([send.mock.calls.length, form.busy, !!form.value, phone.toasts()]).toEqual([0, false, !!answer, told])
})

it('waits for pictures on their way, names what is missing, and sends once, without blanks', async () => {
  const { form, type, choose, arrive } = await open()
  await choose('cat.jpg')
  // Blanks alone count as no reason, but the member is told so after the picture has arrived.
  await type('  ')
  const waiting = form.submit()
  await settle()
  expect([form.busy, phone.toasts()]).toEqual([true, []])
  await arrive('upload/cat.jpg')
  await waiting
  expect([phone.toasts(), send.mock.calls.length]).toEqual([['请选择退款原因'], 0])

  await type(' 颜色不对 ')
  // Three taps, two at once and one after the answer, make one send, because busy stays true after
  // a success.
  await Promise.all([form.submit(), form.submit()])
  await form.submit()
  expect(send.mock.calls).toEqual([[{ reason: '颜色不对', pictures: ['upload/cat.jpg'] }, order, { id: '12' }]])
  expect([sent.mock.calls, form.busy]).toEqual([[['R12', { id: '12' }]], true])
})

it('is free again as it stands after a refusal, and after an answer that was lost', async () => {
  // isDone says that the server hasn't got it, so after the lost answer the form may simply be
  // sent again.
  const { form, type } = await open({ isDone: async () => false })
  await type('颜色不对')
  for (const failure of [{ code: 0, msg: '超过售后期' }, lost]) {
    send.mockRejectedValueOnce(failure)
    await form.submit()
    expect([form.busy, form.entries.reason, sent.mock.calls.length]).toEqual([false, '颜色不对', 0])
  }
  await form.submit()
  expect(sent).toHaveBeenCalledTimes(1)
})

it('leads on when the answer was lost and the server has it', async () => {
  send.mockRejectedValueOnce(lost)
  // What isDone returns takes the place of the reply's data: id 12 and most 99 give R12/99.
  const { form } = await open({ isDone: async (_entries, { most }, { id }) => `R${id}/${most}` })
  await form.submit()
  expect(sent.mock.calls).toEqual([['R12/99', { id: '12' }]])
})

it.each([
  ['stands there again for who has written it', 1, '颜色不对'],
  ['is nothing to somebody else', 2, '剑麻猫爬架不合适'],
])('what was typed when the login ended %s', async (_, member, found) => {
  const { form, type, fire, close } = await open()
  await type('颜色不对')
  // The login ends during the send, before the 401 arrives, so the typed words must be put by
  // before the form is emptied.
  send.mockImplementationOnce(async () => {
    useMemberStore().logout()
    throw { code: 401, msg: '', data: null }
  })
  await form.submit()
  expect([form.loading, form.entries.reason]).toEqual([true, ''])
  fire('onHide')
  await logIn(member)
  // The way back leads over the page that the login took away.
  fire('onShow')
  await settle()
  close()
  expect((await open()).form.entries.reason).toBe(found)
})

it('forgets what was typed with the page, unless it is a draft', async () => {
  const kept = () => [...phone.storage.keys()].filter(key => /^(form|draft):/.test(key))
  for (const [draft, expected] of [[false, '剑麻猫爬架不合适'], [true, '颜色不对']] as const) {
    const { type, close } = await open({ draft })
    await type('颜色不对')
    close()
    const again = await open({ draft })
    expect(again.form.entries.reason).toBe(expected)
    again.close()
  }
  const { type } = await open({ draft: true })
  // These are the record's own words, so there is nothing left to keep and the draft goes.
  await type('剑麻猫爬架不合适')
  expect(kept()).toEqual([])
  await type('颜色不对')
  expect(kept()).toHaveLength(1)
  // A second page takes up the draft and sends it, which clears it.
  await (await open({ draft: true })).form.submit()
  expect(kept()).toEqual([])
})

it.each([true, false])('keeps what each member has typed when their login ends (draft: %s)', async (draft) => {
  const write = async (member: number, reason?: string) => {
    await logIn(member)
    const { form, type, close } = await open({ draft })
    const found = form.entries.reason
    if (reason) await type(reason)
    // The login ends before the page closes. The other way round, words that are no draft would be
    // gone.
    useMemberStore().logout()
    close()
    return found
  }
  await write(1, '颜色不对')
  expect(await write(2, '尺寸不对')).toBe('剑麻猫爬架不合适')
  expect([await write(1), await write(2)]).toEqual(['颜色不对', '尺寸不对'])
})

it('finds what a member had kept as soon as it is known who has logged in, unless they write already', async () => {
  const draft = { draft: true }
  const first = await open(draft)
  await first.type('尺寸不对')
  useMemberStore().logout()
  first.close()
  for (const [words, shown, after] of [['', '剑麻猫爬架不合适', '尺寸不对'], ['颜色不对', '颜色不对', '颜色不对']]) {
    // There is a token, but whose it is isn't known yet, so nothing that was kept can be shown.
    shop.trouble({ path: 'member/member', noAnswer: true, times: 1 })
    await logIn(1)
    const { form, type, close } = await open(draft)
    if (words) await type(words)
    expect(form.entries.reason).toBe(shown)
    // Now the member is known: kept words fill an untouched form and leave a written one alone.
    await useMemberStore().getMemberInfo()
    await nextTick()
    expect(form.entries.reason).toBe(after)
    close()
    useMemberStore().logout()
  }
  await logIn(1)
  // Both texts were kept, and sending one leaves the other to show up again.
  await (await open(draft)).form.submit()
  expect((await open(draft)).form.entries.reason).toBe('尺寸不对')
})

it('forgets what was sent, and nothing that was written on another page since', async () => {
  let answer = () => {}
  send.mockImplementationOnce(() => new Promise((resolve) => { answer = () => resolve(reply) }))
  const first = await open({ draft: true })
  await first.type('颜色不对 ')
  const sending = first.form.submit()
  await settle()
  first.close()
  const second = await open({ draft: true })
  // Other words now stand under the same name, and the late success of the first must not take
  // them away.
  await second.type('尺寸不对')
  answer()
  await sending
  expect((await open({ draft: true })).form.entries.reason).toBe('尺寸不对')
})

it('is gone from a form that was opened again while it was on its way, also when a picture had failed', async () => {
  let answer = () => {}
  send.mockImplementationOnce(() => new Promise((resolve) => { answer = () => resolve(reply) }))
  phone.answers.showModal = { confirm: true }
  const first = await open({ draft: true })
  await first.type('颜色不对')
  await first.choose('cat.jpg')
  // Without a path this fails the upload; the yes set above lets the form go without the picture.
  await first.arrive()
  const sending = first.form.submit()
  await settle()
  expect([first.form.entries.pictures, first.form.locked]).toEqual([[], true])
  first.close()
  const second = await open({ draft: true })
  // The second page takes up the draft and knows of the send under way, so the same words can't go
  // out twice.
  expect([second.form.entries.reason, second.form.busy]).toEqual(['颜色不对', true])
  answer()
  await sending
  await settle()
  // With the success the draft has served, and the second page starts over from the record.
  expect([second.form.entries.reason, second.form.busy, second.form.changed]).toEqual(['剑麻猫爬架不合适', false, false])
})

it.each([true, false])('has served once the member has seen that a lost answer was a yes, and isn\'t sent again (draft: %s)', async (draft) => {
  const records = '/app/pages/member/index'
  // undefined leaves it open whether the server has it, where false would say that it hasn't.
  const isDone = vi.fn(async (): Promise<string | undefined> => undefined)
  const { form, type, fire } = await open({ draft, records, isDone })
  await type('颜色不对')
  send.mockRejectedValueOnce(lost)
  await form.submit()
  phone.answers.showModal = { confirm: false }
  // In doubt the member is asked first, and with a no nothing goes out.
  await form.submit()
  fire('onHide')
  // Stands for the member having looked at the records.
  settleSeen()
  uni.navigateBack()
  isDone.mockImplementation(async () => { await settle(); return 'R12' })
  fire('onShow')
  // Quicker than the server tells.
  await form.submit()
  await settle()
  // The plain form leads on and stays busy. The draft starts over instead, free for new words.
  expect([send.mock.calls.length, phone.toasts().at(-1), form.busy, sent.mock.calls.length]).toEqual([1, '已确认成功', !draft, draft ? 0 : 1])
  if (!draft) return
  expect(form.entries.reason).toBe('剑麻猫爬架不合适')
  await type('尺寸不对')
  await form.submit()
  expect(send.mock.calls[1]![0].reason).toBe('尺寸不对')
})

it('sends nothing from a page that was left before it was checked', async () => {
  // The check takes a turn, so the page is left before it ends.
  const { form } = await open({ check: async () => { await settle(); return undefined } })
  const sending = form.submit()
  uni.navigateTo({ url: '/app/pages/member/index' })
  await sending
  expect([send.mock.calls.length, form.busy]).toEqual([0, false])
})

it('sends what was tapped for, and leads nowhere, when the page is left while the record is read again', async () => {
  const { form, type, close } = await open({ fill: ({ goods }) => ({ reason: goods, pictures: [`${goods}.jpg`] }) })
  await type('颜色不对')
  let answer = (_: Order) => {}
  read.mockImplementation(() => new Promise((resolve) => { answer = resolve }))
  const sending = form.submit()
  // The first read was the opening and the second is submit()'s own, so the page is left later
  // here than in the test above.
  await vi.waitFor(() => expect(read).toHaveBeenCalledTimes(2))
  uni.navigateTo({ url: '/app/pages/member/index' })
  close()
  answer({ goods: '猫窝', most: 9 })
  await sending
  // The tap still counts, with the pictures of the new record, but there is no page left to lead
  // on from.
  expect([send.mock.calls[0]?.[0], sent.mock.calls.length]).toEqual([{ reason: '颜色不对', pictures: ['猫窝.jpg'] }, 0])
})

it('leads on, and sends nothing, once another phone has done it', async () => {
  const { form, type, close } = await open()
  await type('颜色不对')
  const lead = vi.fn()
  read.mockImplementation(async () => lead)
  await form.submit()
  // The function that the read returned is called instead of sending, and busy holds as after a
  // success.
  expect([lead.mock.calls.length, send.mock.calls.length, form.busy]).toEqual([1, 0, true])
  close()
  read.mockImplementation(async () => order)
  expect((await open()).form.entries.reason).toBe('剑麻猫爬架不合适')
})

it('goes without a picture that didn\'t arrive only at the member\'s word', async () => {
  const { form, type, choose, arrive } = await open()
  await type('颜色不对')
  await choose('cat.jpg')
  await choose('dog.jpg')
  await arrive('upload/cat.jpg')
  const waiting = form.submit()
  // The failure ends the wait, and the question comes up for the one picture that is left behind.
  await arrive()
  phone.answers.showModal = { confirm: false }
  await waiting
  expect([phone.asked('showModal')[0], send.mock.calls.length, form.busy]).toMatchObject([{ content: '还有1张图片未上传成功，继续提交将不包含它们' }, 0, false])
  phone.answers.showModal = { confirm: true }
  await form.submit()
  expect(send.mock.calls[0]![0]).toEqual({ reason: '颜色不对', pictures: ['upload/cat.jpg'] })
})

it('takes along what arrives while the member is asked whether to go without it', async () => {
  const { form, choose, arrive } = await open()
  await choose('cat.jpg')
  await choose('dog.jpg')
  await arrive()
  await arrive()
  // The question is answered by hand: both failed uploads start again, cat.jpg arrives, and then
  // comes the yes. Just dog.jpg may be missing from what is sent.
  vi.spyOn(uni, 'showModal').mockImplementationOnce((question) => {
    readMissing()
    void arrive('upload/cat.jpg').then(() => question!.success!({ confirm: true, cancel: false }))
  })
  await form.submit()
  expect(send.mock.calls.map(([entries]) => entries.pictures)).toEqual([['upload/cat.jpg']])
})

it('has the pictures again whose upload a lost login has cut off, for nobody else', async () => {
  const first = await open()
  await first.choose('cat.jpg')
  await first.choose('dog.jpg')
  await first.arrive('upload/cat.jpg')
  // This cuts off dog.jpg, which is still on its way; cat.jpg has its path already.
  useMemberStore().logout()
  first.close()
  await logIn(2)
  const other = await open()
  expect(other.form.entries.pictures).toEqual([])
  other.close()
  await logIn(1)
  const again = await open()
  // dog.jpg is uploading again without being chosen anew, so it is the first in this page's queue.
  await again.arrive('upload/dog.jpg')
  expect(again.form.entries.pictures).toEqual(['upload/cat.jpg', 'upload/dog.jpg'])
})
