import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { nextTick, reactive } from 'vue'
import { getPetAiDataSource } from '@/addon/pet_ai/api'
import { RowDrift } from '@/addon/pet_ai/components/rowDrift'
import { useQuestion } from '@/addon/pet_ai/pages/ai-chat/question'
import { usePetDashboard } from '@/addon/pet_ai/pages/home/dashboard'
import { ChatSession } from '@/addon/pet_ai/utils/chatSession'
import { conversationTime } from '@/addon/pet_ai/utils/conversationTime'
import { mapStoredMessage } from '@/addon/pet_ai/utils/records'
import type { PageRecord } from '@/hooks/usePageRecord'
import { useMemberStore } from '@/stores/member'
import { openPage } from './support/framework'
import { shop } from './support/phone'

const login = (id: number) => useMemberStore().setToken(`member-${id}-test`)
const source = getPetAiDataSource()

describe('the assistant\'s home', () => {
  const openHome = () => {
    const { page: { pet, followUp }, fire } = openPage(usePetDashboard)
    fire('onShow')
    const state = (record: PageRecord<object>, text?: string) => text ?? (record.loading ? 'loading' : record.failed ? 'failed' : 'none')
    return { pet, followUp, told: () => [state(pet, pet.value?.name), state(followUp, followUp.value?.title)] }
  }

  it('claims nothing of a pet before the server has said it', async () => {
    await login(1)
    shop.trouble({ path: 'pet/timeline/list', code: 0, late: 200 })
    const { pet, followUp, told } = openHome()
    expect(told()[0]).toBe('loading')
    await vi.waitFor(() => expect(pet.value).toBeTruthy())
    expect(told()).toEqual(['豆豆', 'loading'])
    await vi.waitFor(() => expect(told()).toEqual(['豆豆', 'failed']))
    shop.trouble()
    await followUp.load()
    expect(told()).toEqual(['豆豆', '软便观察中'])
  })

  it('tells the pets of whoever is logged in, and of nobody to a guest', async () => {
    const { told } = openHome()
    await vi.waitFor(() => expect(told()).toEqual(['none', 'none']))
    expect(shop.log('pet/pet/list')).toEqual([])
    await login(1)
    await vi.waitFor(() => expect(told()).toEqual(['豆豆', '软便观察中']))
    void login(2)
    expect(told()).toEqual(['loading', 'loading'])
  })
})

describe('a question', () => {
  let chat: ChatSession
  const openGate = vi.fn()

  beforeEach(async () => {
    await login(1)
    chat = reactive(new ChatSession(source)) as ChatSession
    chat.pets = await source.listPets()
    await chat.openPet(chat.pets[0])
    chat.send = vi.fn(async () => { chat.sending = true })
    openGate.mockClear()
  })

  it('goes out although nobody tells about the membership, and only once', async () => {
    vi.useFakeTimers()
    shop.trouble({ path: 'ai_member_card/card/my_summary', late: 60_000 })
    const { text, checking, ask } = openPage(() => useQuestion(chat, openGate)).page
    text.value = ' 豆豆吐了 '
    void ask()
    void ask()
    expect(checking.value).toBe(true)
    await vi.advanceTimersByTimeAsync(6000)
    expect(vi.mocked(chat.send).mock.calls).toEqual([['豆豆吐了']])
    expect([text.value, checking.value]).toEqual(['', false])
  })

  it('isn\'t asked about the pet that the member has turned to meanwhile', async () => {
    const { text, ask } = openPage(() => useQuestion(chat, openGate)).page
    text.value = '豆豆吐了'
    const asked = ask()
    void chat.openPet(chat.pets[1])
    await asked
    expect(chat.send).not.toHaveBeenCalled()
    expect(text.value).toBe('豆豆吐了')
  })

  it('that found no answer stands in the box after a new login, unless another one is begun', async () => {
    const open = () => openPage(() => useQuestion(chat, openGate))
    let logins = 0
    /** The login ends, another member or the same logs in, and the page is opened anew. */
    async function loseLogin(left: ReturnType<typeof open>, next: number) {
      await nextTick()
      useMemberStore().logout()
      await nextTick()
      expect(left.page.text.value).toBe('')
      await useMemberStore().setToken(`member-${next}-${++logins}`)
      left.close()
      return open()
    }
    const first = open()
    chat.messages = [{ id: 'q', role: 'user', content: '豆豆吐了' }, { id: 'a', role: 'assistant', state: 'failed' }].map(mapStoredMessage)
    const second = await loseLogin(first, 1)
    expect(second.page.text.value).toBe('豆豆吐了')
    second.page.text.value = '豆豆发烧'
    const others = await loseLogin(second, 2)
    expect(others.page.text.value).toBe('')
    const own = await loseLogin(others, 1)
    expect([own.page.text.value, own.page.returnParam()]).toEqual(['豆豆发烧', { pet_id: 1, conversation_id: '' }])
    own.close()
    expect(open().page.text.value).toBe('')
  })
})

describe('a row of pets', () => {
  beforeEach(() => void vi.useFakeTimers())

  it('moves on while it is too wide and no finger holds it', () => {
    const row = new RowDrift()
    row.measure(300, 301)
    expect(row.style).toBe('')
    row.measure(300, 425)
    const moving = '--row-drift:-125px;animation-duration:4s;animation-delay:-'
    // Styles move it, over its 125px in four seconds: no timer runs meanwhile.
    expect([row.style, vi.getTimerCount()]).toEqual([`${moving}0s`, 0])
    vi.advanceTimersByTime(5000)
    row.touch(true)
    expect([row.style, row.offset]).toEqual(['', 31.25])
    row.follow(62.5)
    vi.advanceTimersByTime(5000)
    row.touch(false)
    // Flung, it goes on for a moment.
    vi.advanceTimersByTime(900)
    row.follow(93.75)
    vi.advanceTimersByTime(900)
    expect([row.style, row.offset]).toEqual(['', 31.25])
    vi.advanceTimersByTime(100)
    expect([row.style, row.offset]).toEqual([`${moving}3s`, 0])
    row.touch(true)
    row.touch(false)
    row.stop()
    expect(vi.getTimerCount()).toBe(0)
  })
})

afterEach(() => void vi.useRealTimers())

const noon = new Date(2027, 0, 1, 12, 5, 9).getTime()
it.each([
  [String(noon / 1000), '2027-01-01 12:05'],
  [` ${noon} `, '2027-01-01 12:05'],
  ['2027-01-01T12:05:09.123Z', '2027-01-01 12:05'],
  ['2027-01-01 12:05:09', '2027-01-01 12:05'],
  ['2027-01-01', '2027-01-01'],
  ['', ''], ['0', ''], ['1e9', ''], ['最近', ''], ['2027-13-01', ''],
])('the time %j shows as "%s"', (told, shown) => {
  expect(conversationTime(told)).toBe(shown)
})
