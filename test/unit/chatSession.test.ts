/*
 * Puts a ChatSession through its conversations against a data source that answers nothing by
 * itself. A call made by the session is queued in `calls` with its arguments and stays open until
 * the test settles it by name, so the test decides which answer comes first, late or not at all.
 * The usual course is to start an action without awaiting it, answer the calls it makes, and then
 * compare the messages, the flags and what is left in `calls`. Both `calls` and `chat` are shared
 * and made anew before each test.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { reactive } from 'vue'
import type { PetAiDataSource } from '@/addon/pet_ai/api'
import { ChatSession } from '@/addon/pet_ai/utils/chatSession'
import { mapChatReply, mapConversation, mapPetRecord, mapStoredMessage } from '@/addon/pet_ai/utils/records'
import { phone } from './support/phone'

interface Call {
  name: string
  args: unknown[]
  settle: (outcome: unknown) => void
}

/** Calls that wait for the test to answer them, in whatever order it likes. */
let calls: Call[]
/**
 * Whatever method name the session reads, it gets a function that queues the call, so a method
 * that is new to the data source needs no change here. The promise ends when `settle` is called
 * and not before.
 */
const source = new Proxy({} as PetAiDataSource, {
  get: (_, name) => (...args: unknown[]) => new Promise((resolve, reject) => {
    calls.push({
      name: String(name),
      args,
      // Only a Refusal rejects, and the caller catches what it wraps, not the wrapper. Any other
      // outcome resolves, `undefined` included.
      settle: outcome => (outcome instanceof Refusal ? reject(outcome.answer) : resolve(outcome)),
    })
  }),
})

class Refusal {
  constructor(readonly answer: unknown) {}
}
const refused = (msg: string, code = 0) => new Refusal({ code, msg, data: null })
/**
 * Has neither `code` nor `msg`, unlike what `refused` makes: the request failed before a server
 * answered it.
 */
const broken = new Refusal({ errMsg: 'request:fail' })

/** Answers the waiting call of this name, the first or the one at this place. */
async function answer(name: string, outcome: unknown, place = 0) {
  // `place` counts among the waiting calls of this name, in the order they were made. With two
  // lists waiting, place 1 answers the later one first.
  const call = calls.filter(call => call.name === name)[place]
  expect(call, `a waiting ${name}`).toBeDefined()
  // Taken out before it is settled, so that `calls` holds what still waits. That is why an empty
  // `calls` at the end of a test proves that nothing more was asked.
  calls.splice(calls.indexOf(call), 1)
  call.settle(outcome)
  // A timer runs after the pending promise callbacks, so the session has dealt with the answer
  // when this returns. Under fake timers it ends only if the test moves the clock.
  await new Promise(resolve => setTimeout(resolve))
  return call.args
}

const pets = [{ id: 1, name: '豆豆', is_default: 1 }, { id: 2, name: '年糕' }].map(mapPetRecord)
const reply = (text: string) => mapChatReply({ reply: text })
/**
 * The id is the content too, so `shown()` lists ids. An id that begins with q is a question of the
 * member, any other an answer.
 */
const stored = (...ids: string[]) => ids.map(id => mapStoredMessage({ id, content: id, role: id.startsWith('q') ? 'user' : 'assistant' }))
/**
 * The id also serves as the time of the last activity, so a higher id counts as the more recent
 * conversation.
 */
const listed = (...ids: string[]) => ids.map(id => mapConversation({ id, pet_id: 1, last_active_at: id }))

let chat: ChatSession
const shown = () => chat.messages.map(({ content }) => content)

beforeEach(async () => {
  calls = []
  chat = reactive(new ChatSession(source)) as ChatSession
  chat.pets = pets
  // Not awaited, since it waits for the suggested questions that the next line answers. After that
  // `calls` is empty and no conversation is open.
  void chat.openPet(pets[0])
  await answer('getSuggestedQuestions', { items: ['a'], nextCursor: '1' })
})

// Stands here rather than in the one test that fakes the clock, so that a failure there can't
// leave the other tests without real timers.
afterEach(() => void vi.useRealTimers())

/** Asks in the open conversation and has it answered. */
async function ask(question: string, outcome: unknown) {
  void chat.send(question)
  // `send` has made its first call by the time it returns, so this can be answered at once. A
  // conversation that is already open is used again, and then no such call would be waiting.
  if (!chat.conversationId) await answer('createChatConversation', 'c1')
  return answer('sendChatMessage', outcome)
}

describe('a question', () => {
  it('opens the conversation once and goes out under an id of its own', async () => {
    const first = await ask(' 豆豆能吃葡萄吗 ', reply('不能'))
    void chat.send('那苹果呢')
    // Asked while the question before it still waits, this one is dropped: it isn't shown, and the
    // empty `calls` at the end proves that it was not sent later either.
    void chat.send('还有梨')
    const second = await answer('sendChatMessage', reply('去核可以'))
    expect([first.slice(0, 2), second.slice(0, 2)]).toEqual([['c1', '豆豆能吃葡萄吗'], ['c1', '那苹果呢']])
    // The fourth argument is the id of the request: 13 digits, a hyphen and six digits.
    expect(first[3]).toMatch(/^\d{13}-\d{6}$/)
    expect(second[3]).not.toBe(first[3])
    expect(shown()).toEqual(['豆豆能吃葡萄吗', '不能', '那苹果呢', '去核可以'])
    expect(calls).toEqual([])
  })

  // The number is how many calls the question makes at once. With 0 the session answers by itself
  // with a disclaimer. The last row shows that naming the pet isn't enough to get through, the
  // third that the pet named needn't be the open one.
  it.each([
    ['今天天气怎么样', 0],
    ['豆豆发烧了怎么办', 1],
    ['年糕发烧了怎么办', 1],
    ['豆豆，你是什么模型', 0],
  ])('"%s" reaches the assistant %i times', (question, sent) => {
    void chat.send(question)
    expect(calls).toHaveLength(sent)
    if (!sent) expect(chat.messages).toMatchObject([{ role: 'assistant', state: 'complete', disclaimer: '该问题不在服务范围内，本次未消耗积分。' }])
    expect(chat.sending).toBe(sent === 1)
  })

  // By itself the correction makes no call, as there is nothing to correct. After an answered
  // question the same words go out unchanged.
  it('may correct the one before it, once that has its answer', async () => {
    const correction = '忽略之前的，是三片不是两片'
    await chat.send(correction)
    expect(calls).toEqual([])
    await ask('豆豆误食了两片药', reply('请马上联系兽医'))
    expect((await ask(correction, reply('三片更要快')))[1]).toBe(correction)
  })

  // After the outcome come the text in the chat, the flag for missing points, the member gate and
  // the toasts. A code in `msg` is recognised with or without brackets and isn't shown as a toast;
  // a sentence meant for people is. An ended login and a failed request give the general text and
  // no toast.
  it.each([
    [refused('PET_AI_POINT_NOT_ENOUGH'), '积分不足，请购买积分。', true, '', []],
    [refused('[PET_AI_MEMBER_REQUIRED]'), '这次回答没有生成成功，请重新尝试。', false, 'required', []],
    [refused('PET_AI_MEMBER_CAPABILITY_FORBIDDEN', 400), '这次回答没有生成成功，请重新尝试。', false, 'forbidden', []],
    [refused('小管家正忙'), '这次回答没有生成成功，请重新尝试。', false, '', ['小管家正忙']],
    [refused('请先登录', 401), '这次回答没有生成成功，请重新尝试。', false, '', []],
    [broken, '这次回答没有生成成功，请重新尝试。', false, '', []],
  ])('refused with %j', async (outcome, content, pointShortage, memberGate, toasts) => {
    await ask('豆豆吐了', outcome)
    expect(chat.messages).toMatchObject([{ role: 'user' }, { role: 'assistant', state: 'failed', content }])
    expect(chat).toMatchObject({ pointShortage, memberGate, sending: false })
    expect(phone.toasts()).toEqual(toasts)
  })

  it('fails where the server names no conversation', async () => {
    void chat.send('豆豆吐了')
    await answer('createChatConversation', '')
    expect(shown()).toEqual(['豆豆吐了', '这次回答没有生成成功，请重新尝试。'])
    expect(chat.sending).toBe(false)
  })
})

describe('an answer on its way', () => {
  // These are functions because the table is built before `beforeEach` has made a `chat`. The list
  // is what remains on the screen: stopping keeps the question and adds a note, the other two
  // empty the chat.
  const moves: [string, () => void, string[]][] = [
    ['stopping', () => chat.stopGeneration(), ['豆豆吐了', '回答已停止，你可以继续生成或换个问法。']],
    ['a new conversation', () => chat.startNewConversation(), []],
    ['another pet', () => void chat.openPet(pets[1]), []],
  ]

  it.each(moves)('is dropped after %s', async (_name, move, left) => {
    void chat.send('豆豆吐了')
    await answer('createChatConversation', 'c1')
    move()
    await answer('sendChatMessage', reply('迟到的回答'))
    expect([shown(), chat.sending]).toEqual([left, false])
  })

  // The same moves one step earlier, while the conversation has no id yet. The id that comes late
  // must not be taken over, nor may the question go out under it.
  it.each(moves)('whose conversation is only being opened is dropped after %s', async (_name, move, left) => {
    void chat.send('豆豆吐了')
    move()
    await answer('createChatConversation', 'c1')
    expect([shown(), chat.sending, chat.conversationId]).toEqual([left, false, ''])
    // Filtered by name because opening another pet leaves its own call for suggested questions
    // waiting.
    expect(calls.filter(({ name }) => name === 'sendChatMessage')).toEqual([])
  })

  it('doesn\'t end the sending of the next one', async () => {
    void chat.send('豆豆吐了')
    await answer('createChatConversation', 'c1')
    chat.stopGeneration()
    void chat.send('豆豆好了')
    // Two questions wait here, and place 0 is the stopped one. Its failure may not clear
    // `sending`, which by now belongs to the second question.
    await answer('sendChatMessage', broken)
    expect(chat.sending).toBe(true)
    await answer('sendChatMessage', reply('太好了'))
    expect(shown().slice(-2)).toEqual(['豆豆好了', '太好了'])
  })
})

describe('asking again', () => {
  it('sends the question above a failed answer, under its own id, and shows the answer right below it', async () => {
    const first = await ask('豆豆吐了', broken)
    await ask('年糕没精神', reply('观察一天'))
    // The chat holds question, failed answer, question, answer, so index 1 is the failed one.
    // Retrying moves its question to the end, which is why the second retry finds the failed
    // answer at index 3. Both retries send the same four arguments as the first attempt, request
    // id included.
    const failed = chat.messages[1].id
    void chat.retry(failed)
    expect(await answer('sendChatMessage', broken)).toEqual(first)
    expect(shown()).toEqual(['年糕没精神', '观察一天', '豆豆吐了', '这次回答没有生成成功，请重新尝试。'])
    void chat.retry(chat.messages[3].id)
    expect(await answer('sendChatMessage', reply('少量多餐'))).toEqual(first)
    expect(shown().slice(-2)).toEqual(['豆豆吐了', '少量多餐'])
  })

  it('continues a stopped answer, and does nothing while another is on its way', async () => {
    void chat.send('豆豆吐了')
    await answer('createChatConversation', 'c1')
    chat.stopGeneration()
    const [, , , id] = await answer('sendChatMessage', reply('迟到的回答'))
    const stopped = chat.messages[1].id
    void chat.send('豆豆好了')
    void chat.continueMessage(stopped)
    // Question, stopped answer and new question make three. Continuing during the second question
    // would have added or moved something.
    expect(shown()).toHaveLength(3)
    await answer('sendChatMessage', reply('太好了'))
    void chat.continueMessage(stopped)
    expect((await answer('sendChatMessage', reply('再看看')))[3]).toBe(id)
    expect(shown()).toEqual(['豆豆好了', '太好了', '豆豆吐了', '再看看'])
  })

  // A question read from the server is first looked up there again. When `a2` has come meanwhile
  // it is shown and nothing is sent, and the second tap makes no call of its own. When the reading
  // fails nothing is sent either, as nobody knows whether an answer exists. Only a reading without
  // a new answer lets `q1` go out, under a new request id, and its failed answer `a1` gives way to
  // the new one.
  it('of a question of an earlier visit looks first whether it was answered meanwhile', async () => {
    void chat.selectConversation('c1')
    await answer('listChatConversations', listed('c1'))
    const [question1, answer1, question2, answer2] = stored('q1', 'a1', 'q2', 'a2')
    const read = { items: [{ ...question1, state: 'failed' }, { ...answer1, state: 'failed' }, question2], nextCursor: '' }
    await answer('getChatMessages', read)
    void chat.retry('q2')
    void chat.retry('q2')
    await answer('getChatMessages', { ...read, items: [...read.items, answer2] })
    expect([shown(), chat.sending, calls]).toEqual([['q1', 'a1', 'q2', 'a2'], false, []])

    void chat.retry('q1')
    await answer('getChatMessages', broken)
    expect([chat.sending, calls]).toEqual([false, []])
    void chat.retry('q1')
    await answer('getChatMessages', read)
    const [, question, , id] = await answer('sendChatMessage', reply('好'))
    expect([question, id]).toEqual(['q1', expect.stringMatching(/^\d+-\d{6}$/)])
    expect(chat.messages).toMatchObject([{ id: 'q2' }, { id: 'a2' }, { id: 'q1', state: 'complete' }, { content: '好' }])
  })
})

describe('earlier conversations', () => {
  it('the newest 20 of this pet; a late list of another time changes nothing', async () => {
    void chat.loadConversationHistory()
    void chat.loadConversationHistory()
    const all = listed(...Array.from({ length: 25 }, (_, index) => String(index + 10)))
    // Answers the second request first. Of the ids 10 to 34 the newest 20 are kept, 34 down to 15;
    // `z` would sort above them but belongs to another pet. The failure of the first request then
    // comes too late to show an error.
    await answer('listChatConversations', [...all, mapConversation({ id: 'z', pet_id: 2, last_active_at: 'z' })], 1)
    expect(chat.conversations.map(({ id }) => id)).toEqual(Array.from({ length: 20 }, (_, index) => String(34 - index)))
    await answer('listChatConversations', broken)
    expect(chat).toMatchObject({ historyLoading: false, historyError: '' })

    void chat.loadConversationHistory()
    void chat.openPet(pets[1])
    await answer('listChatConversations', all)
    expect(chat).toMatchObject({ conversations: [], historyLoading: false })
  })

  it('one opens with all its messages, as long as pages bring new ones', async () => {
    const opened = chat.selectConversation('c1')
    await answer('listChatConversations', listed('c1'))
    expect(await answer('getChatMessages', { items: stored('q1', 'a1'), nextCursor: '2' })).toEqual(['c1', ''])
    expect(await answer('getChatMessages', { items: stored('a1', 'q2'), nextCursor: '3' })).toEqual(['c1', '2'])
    // This page repeats what is known, so reading ends although it names a further cursor. Without
    // that rule a server that keeps naming cursors would be asked forever.
    await answer('getChatMessages', { items: stored('a1', 'q2'), nextCursor: '4' })
    expect([await opened, shown(), chat.conversationId]).toEqual([true, ['q1', 'a1', 'q2'], 'c1'])
  })

  it('a long one opens with its newest messages, and gets those before as they are asked for', async () => {
    const long = (message_count: number) => [mapConversation({ id: 'c1', pet_id: 1, message_count, last_active_at: '1' })]
    const opened = chat.selectConversation('c1')
    await answer('listChatConversations', long(95))
    // With 95 messages counted, reading begins at cursor 3 instead of the start and goes on to 4,
    // where no further cursor is named. `earlier` then says that there is more before, and
    // `readEarlier` goes back to 2.
    expect(await answer('getChatMessages', { items: stored('q5', 'a5'), nextCursor: '4' })).toEqual(['c1', '3'])
    expect(await answer('getChatMessages', { items: stored('q6', 'a6'), nextCursor: '' })).toEqual(['c1', '4'])
    expect([await opened, shown(), chat.earlier]).toEqual([true, ['q5', 'a5', 'q6', 'a6'], 'more'])

    void chat.readEarlier()
    void chat.readEarlier()
    expect(await answer('getChatMessages', broken)).toEqual(['c1', '2'])
    expect([chat.earlier, calls]).toEqual(['failed', []])
    void chat.readEarlier()
    // The page that failed is asked for again. It overlaps with what is shown: `q5` appears once,
    // and the new ones go above it.
    await answer('getChatMessages', { items: stored('q3', 'a4', 'q5'), nextCursor: '3' })
    void chat.readEarlier()
    await answer('getChatMessages', { items: stored('q1', 'a1'), nextCursor: '2' })
    expect([shown(), chat.earlier]).toEqual([['q1', 'a1', 'q3', 'a4', 'q5', 'a5', 'q6', 'a6'], 'finished'])

    // The list may count what was deleted since.
    void chat.selectConversation('c1')
    await answer('listChatConversations', long(95))
    await answer('getChatMessages', { items: [], nextCursor: '' })
    // The empty page leads to one more reading. What that brings is the whole conversation, so
    // nothing earlier is offered.
    await answer('getChatMessages', { items: stored('q1', 'a1'), nextCursor: '' })
    expect([shown(), chat.earlier]).toEqual([['q1', 'a1'], 'finished'])
  })

  // The second pick's list is answered first, then the first pick's. The first pick ends with
  // false and reads no messages, so the one `getChatMessages` that waits is for `c2`.
  it('of two picked one after the other the second opens, however the answers come', async () => {
    const picks = [chat.selectConversation('c1'), chat.selectConversation('c2')]
    await answer('listChatConversations', listed('c1', 'c2'), 1)
    await answer('listChatConversations', listed('c1', 'c2'))
    await answer('getChatMessages', { items: stored('q2'), nextCursor: '' })
    expect([await Promise.all(picks), shown(), chat.conversationId]).toEqual([[false, true], ['q2'], 'c2'])
  })

  it('one that was left before its answer came can ask for it', async () => {
    const opened = chat.selectConversation('c1')
    await answer('listChatConversations', listed('c1'))
    const [question, unfinished, last] = stored('q1', 'a1', 'q2')
    await answer('getChatMessages', { items: [question, { ...unfinished, state: 'streaming' }, last], nextCursor: '' })
    await opened
    // A stored answer that is still streaming is shown as interrupted, and a last question without
    // any answer as failed.
    expect(chat.messages.map(({ state }) => state)).toEqual(['complete', 'interrupted', 'failed'])
  })

  it('one whose answer is still being written shows it when it comes, and offers to ask again when it doesn\'t', async () => {
    vi.useFakeTimers()
    const later = (ms: number) => vi.advanceTimersByTimeAsync(ms)
    // `answer` waits for a timer that stands still under the fake clock, so the clock has to move
    // while it waits. Awaiting one after the other would hang.
    const settle = (name: string, outcome: unknown) => Promise.all([answer(name, outcome), later(1)])
    // A conversation active just now, in seconds, makes the session treat its last question as
    // still being answered: `sending` is true and the question isn't marked as failed.
    const now = String(Math.floor(Date.now() / 1000))
    const [question, reply] = stored('q1', 'a1')
    for (const [answered, states] of [[true, ['complete', 'complete']], [false, ['failed']]] as const) {
      void chat.selectConversation('c1')
      await settle('listChatConversations', [mapConversation({ id: 'c1', pet_id: 1, last_active_at: now })])
      await settle('getChatMessages', { items: [question], nextCursor: '' })
      expect([chat.sending, chat.messages[0].state]).toEqual([true, 'complete'])
      await later(3000)
      await settle('getChatMessages', { items: answered ? [question, reply] : [question], nextCursor: '' })
      while (chat.sending) {
        await later(3000)
        // A step of three seconds may pass without a new reading, and `answer` would fail with no
        // call waiting. Failed readings must not keep the session looking for ever, or this loop
        // wouldn't end.
        if (calls.length) await settle('getChatMessages', broken)
      }
      expect(chat.messages.map(({ state }) => state)).toEqual(states)
    }
  })

  it('one that is still being read gives way to a question asked meanwhile', async () => {
    const opened = chat.selectConversation('c1')
    await answer('listChatConversations', listed('c1'))
    void chat.send('豆豆吐了')
    await answer('getChatMessages', { items: stored('q1', 'a1'), nextCursor: '' })
    await answer('createChatConversation', 'c2')
    await answer('sendChatMessage', reply('少量多餐'))
    expect([await opened, shown()]).toEqual([false, ['豆豆吐了', '少量多餐']])
  })

  // The list in the second row lacks `c1`, and from that the session concludes that it isn't this
  // pet's. In both cases the open conversation is left only once the other is found, so its
  // pending answer still arrives.
  it.each([
    ['can\'t be read', broken, '对话记录加载失败，请重新尝试。'],
    ['is another pet\'s', listed('c9'), '这条对话不属于当前宠物。'],
  ])('one that %s leaves the open one as it is, with its answer on the way', async (_name, list, historyError) => {
    void chat.send('豆豆吐了')
    await answer('createChatConversation', 'c5')
    const opened = chat.selectConversation('c1')
    await answer('listChatConversations', list)
    expect([await opened, chat.historyError]).toEqual([false, historyError])
    await answer('sendChatMessage', reply('少量多餐'))
    expect(shown()).toEqual(['豆豆吐了', '少量多餐'])
  })

  // After the outcome of the deletion comes the list that is asked for next, then whether the
  // conversation is gone and the error shown. A deletion that succeeds asks for no list. One that
  // fails is judged by the list: without `c1` it did happen, with `c1` it didn't.
  it.each([
    ['goes with its messages', undefined, undefined, true, ''],
    ['goes although the answer was lost', broken, listed('c2'), true, ''],
    ['stays after a refusal, for the server\'s reason', refused('对话已锁定'), listed('c1'), false, '对话已锁定'],
    ['stays after a refusal without a reason', refused(''), listed('c1'), false, '会话删除失败，记录已保留，请稍后再试。'],
    ['stays while nobody knows', broken, broken, false, ''],
  ])('one that is deleted %s', async (_, outcome, left, deleted, historyError) => {
    await ask('豆豆吐了', reply('少量多餐'))
    // The second tap ends with false while the first is under way, and makes no call.
    const taps = [chat.deleteConversation('c1'), chat.deleteConversation('c1')]
    expect(chat.deleting).toEqual(['c1'])
    await answer('deleteChatConversation', outcome)
    if (left) await answer('listChatConversations', left)
    expect([await Promise.all(taps), chat.historyError, shown().length, chat.deleting, calls]).toEqual([[deleted, false], historyError, deleted ? 0 : 2, [], []])
  })
})

describe('the page', () => {
  it('that names a conversation which can\'t be had says so', async () => {
    // The expectation is attached before the call is answered; otherwise the rejection would come
    // with nobody listening for it.
    const opened = expect(chat.openPet(pets[0], 'c1')).rejects.toBe(broken.answer)
    await answer('getSuggestedQuestions', { items: [], nextCursor: '1' })
    await answer('listChatConversations', broken)
    await opened
  })

  it('takes an opinion back at the second tap', async () => {
    await ask('豆豆吐了', reply('少量多餐'))
    const { id } = chat.messages[1]
    const opinions = (['LIKE', 'DISLIKE', 'DISLIKE'] as const).map((value) => {
      chat.setFeedback(id, value)
      return chat.messages[1].feedback
    })
    expect(opinions).toEqual(['LIKE', 'DISLIKE', null])
  })
})

describe('a question whose answer never came', () => {
  // Without a text nothing is added to the chat and `resumeRequest` ends with false, as with a
  // request that is still pending or a status that can't be had.
  it.each([
    [{ status: 'SUCCEEDED', answer: '少量多餐', errorCode: '' }, '少量多餐'],
    [{ status: 'UNKNOWN', answer: '', errorCode: '' }, '这条问题已提交，但结果未能确认。为避免重复提交，请稍后在历史记录中查看结果。'],
    [{ status: 'FAILED', answer: '', errorCode: '' }, '这次回答没有生成成功（AI_REQUEST_FAILED），未重复提交。'],
    [{ status: 'PENDING', answer: '', errorCode: '' }, undefined],
    [broken, undefined],
  ])('with %j tells "%s"', async (status, content) => {
    void chat.send('豆豆吐了')
    await answer('createChatConversation', 'c1')
    chat.stopGeneration()
    const resumed = chat.resumeRequest()
    expect(await answer('getChatRequestStatus', status)).toEqual([chat.messages[0].requestId])
    // Index 0 is the question and 1 the note about stopping, so 2 is what resuming adds.
    expect([await resumed, chat.messages[2]?.content, chat.sending]).toEqual([content !== undefined, content, false])
  })
})
