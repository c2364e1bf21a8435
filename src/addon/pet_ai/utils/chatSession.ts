import { createTicket } from '@/utils/async'
import { serverNow } from '@/utils/clock'
import type { ListState } from '@/hooks/usePagedList'
import { type ApiResponse, countRefusal } from '@/utils/request'
import { showToast } from '@/utils/toast'
import { asLeft, isOpen, newestPage, readMessages, unansweredTexts } from './chatMessages'
import { ConversationHistory } from './conversationHistory'
import { conversationMoment } from './conversationTime'
import { isPointShortage, parseMemberGateCode, type MemberGateMode } from './memberGate'
import type { ChatMessage, PetProfile } from './records'
import { newRequestKey } from './requestKey'
import { classifyPetQuestion, type GuardVerdict } from './topicGuard'

/** An answer that isn't there so long after its question won't come any more. */
const ANSWER_MS = 60_000
const LOOK_AGAIN_MS = 3000

/**
 * One chat page: the pet talked about, the open conversation and the list of earlier ones. Hold it in `reactive`.
 * Whatever arrives after the member moved on (stopped, another pet, another conversation) is dropped.
 */
export class ChatSession extends ConversationHistory {
  /** All of the member's: a question may name them. */
  pets: PetProfile[] = []
  suggestions: string[] = []
  /** Oldest first. Of a long conversation the newest, and those before them as they are asked for. */
  messages: ChatMessage[] = []
  /** How it stands with the messages before these. */
  earlier: ListState = 'finished'
  private firstPage = 1
  /** Empty until the first question of a new conversation went out. */
  conversationId = ''
  suggestionCursor = '0'
  sending = false
  /** The last answer failed for want of points. */
  pointShortage = false
  /** The last answer failed for want of a membership. */
  memberGate: MemberGateMode = ''
  /** The question being answered, as the server knows it. */
  pendingRequestId = ''
  private sequence = 0
  private readonly answers = createTicket()
  private readonly selections = createTicket()

  /** Turns to this pet. Fails when the conversation that is asked for can't be read. */
  async openPet(pet: PetProfile, conversationId = '') {
    this.startHistory(pet)
    this.startNewConversation()
    this.suggestionCursor = '0'
    await this.refreshSuggestions()
    if (conversationId) await this.openConversation(conversationId)
  }

  async refreshSuggestions() {
    if (!this.pet) return
    const { items, nextCursor } = await this.dataSource.getSuggestedQuestions(this.pet.id, this.suggestionCursor)
    this.suggestions = items
    this.suggestionCursor = nextCursor
  }

  startNewConversation() {
    this.cancelPendingGeneration()
    this.conversationId = ''
    this.messages = []
    this.startAt(1)
    this.historyError = ''
    this.clearRefusal()
  }

  /** Opens an earlier conversation; true when it stands on the page, else `historyError` tells why. */
  async selectConversation(conversationId: string): Promise<boolean> {
    try {
      return await this.openConversation(conversationId)
    } catch {
      this.historyError = '对话记录加载失败，请重新尝试。'
      return false
    }
  }

  private async openConversation(conversationId: string): Promise<boolean> {
    const { pet } = this
    if (!pet) return false
    const isLatest = this.selections.take()
    try {
      const conversations = await this.dataSource.listChatConversations(pet.id)
      if (!isLatest()) return false
      const found = conversations.find(({ id, petId }) => id === conversationId && petId === pet.id)
      if (!found) {
        this.historyError = '这条对话不属于当前宠物。'
        return false
      }
      let first = newestPage(found.messageCount)
      let messages = await readMessages(this.dataSource, conversationId, isLatest, first)
      // There are fewer than the list has told.
      if (!messages.length && first > 1) messages = await readMessages(this.dataSource, conversationId, isLatest, first = 1)
      if (!isLatest()) return false
      // Not before: when it can't be opened, the answer on its way still finds its question.
      this.cancelPendingGeneration()
      this.conversationId = conversationId
      this.startAt(first)
      this.historyError = ''
      const awaited = messages.some(isOpen) ? conversationMoment(found.lastActiveAt) + ANSWER_MS : 0
      this.messages = awaited > serverNow() ? messages : messages.map(asLeft)
      if (awaited > serverNow()) void this.awaitAnswer(awaited)
      return true
    } catch (failure) {
      if (isLatest()) throw failure
      return false
    }
  }

  private startAt(page: number) {
    this.firstPage = page
    this.earlier = page > 1 ? 'more' : 'finished'
  }

  /** Reads the messages right before those that stand here; true when they do, too. */
  async readEarlier(): Promise<boolean> {
    if (this.earlier !== 'more' && this.earlier !== 'failed') return false
    const { conversationId } = this
    const page = this.firstPage - 1
    const isHere = () => this.conversationId === conversationId && this.firstPage === page + 1
    this.earlier = 'loading'
    try {
      const { items } = await this.dataSource.getChatMessages(conversationId, String(page))
      if (!isHere()) return false
      const known = new Set(this.messages.map(({ id }) => id))
      this.messages = [...items.filter(({ id }) => !known.has(id)), ...this.messages]
      this.startAt(page)
      return true
    } catch {
      if (isHere()) this.earlier = 'failed'
      return false
    }
  }

  /** The messages as the server has them now. */
  private async readAgain(isWanted: () => boolean) {
    const read = await readMessages(this.dataSource, this.conversationId, isWanted, this.firstPage)
    // Earlier ones may have come meanwhile.
    const before = this.messages.findIndex(({ id }) => id === read[0]?.id)
    return [...this.messages.slice(0, Math.max(0, before)), ...read]
  }

  /** The answer to a question of an earlier visit may still be written: it is looked for, and not asked for again. */
  private async awaitAnswer(until: number) {
    this.sending = true
    const isLatest = this.answers.take()
    while (this.messages.some(isOpen) && serverNow() < until) {
      await new Promise(resolve => setTimeout(resolve, LOOK_AGAIN_MS))
      if (!isLatest()) return
      const messages = await this.readAgain(isLatest).catch(() => this.messages)
      if (!isLatest()) return
      this.messages = messages
    }
    this.messages = this.messages.map(asLeft)
    this.sending = false
  }

  override async deleteConversation(conversationId: string) {
    const isGone = await super.deleteConversation(conversationId)
    if (isGone && this.conversationId === conversationId) this.startNewConversation()
    return isGone
  }

  /** Asks a question, or answers at once when it isn't for the assistant. */
  async send(text: string) {
    const question = text.trim()
    if (!question || !this.pet || this.sending) return
    const hasAnswered = this.messages.some(({ role, state, blockedReason }) => role === 'assistant' && state === 'complete' && !blockedReason)
    const verdict = classifyPetQuestion(question, this.pets.map(({ name }) => name), hasAnswered)
    if (verdict === 'ALLOW') {
      await this.generateAnswer(this.addMessage('user', { content: question, requestId: newRequestKey() }))
    } else {
      this.pushBlockedReply(verdict)
    }
  }

  pushBlockedReply(verdict: GuardVerdict) {
    this.clearRefusal()
    this.addMessage('blocked', {
      content: '我是宠物 AI 管家，只解答宠物养护、健康、行为相关的问题。换个宠物相关的问题问问吧～',
      disclaimer: '该问题不在服务范围内，本次未消耗积分。',
      blockedReason: verdict,
    })
  }

  /** Gets the answer to a question that stands in the conversation. */
  private async generateAnswer(question: ChatMessage) {
    const { pet } = this
    if (!pet || this.sending) return
    this.clearRefusal()
    // An earlier conversation that is still being read would take the place of this question.
    this.selections.take()
    this.sending = true
    const isLatest = this.answers.take()
    this.pendingRequestId = question.requestId ??= newRequestKey()
    try {
      if (!this.conversationId) {
        const conversationId = await this.dataSource.createChatConversation(pet.id)
        if (!isLatest()) return
        if (!conversationId) throw new Error('no conversation')
        this.conversationId = conversationId
      }
      const answer = await this.dataSource.sendChatMessage(this.conversationId, question.content, undefined, question.requestId)
      if (!isLatest()) return
      this.messages.push(answer)
      this.pendingRequestId = ''
    } catch (failure) {
      if (isLatest()) this.pushFailure(failure as Partial<ApiResponse> | null)
    } finally {
      if (isLatest()) this.sending = false
    }
  }

  private pushFailure(failure: Partial<ApiResponse> | null) {
    const message = typeof failure?.msg === 'string' ? failure.msg : ''
    this.pointShortage = isPointShortage(message)
    this.memberGate = parseMemberGateCode(message)
    // A sheet tells what the codes mean; any other refusal is in the server's own words.
    const isTold = failure?.code === 0 || failure?.code === 400
    if (isTold && !this.pointShortage && !this.memberGate) {
      showToast(message)
      // Another phone may have deleted the pet: the page reads its pets again.
      countRefusal()
    }
    this.addMessage('failed', {
      state: 'failed',
      content: this.pointShortage ? '积分不足，请购买积分。' : unansweredTexts.failed,
    })
  }

  stopGeneration() {
    if (!this.sending) return
    this.answers.take()
    this.sending = false
    this.addMessage('interrupted', { state: 'interrupted', content: unansweredTexts.interrupted })
  }

  /** What this message answers: the member's message above it, or itself when the member wrote it. */
  questionOf(messageId: string): ChatMessage | undefined {
    const at = this.messages.findIndex(({ id }) => id === messageId)
    return this.messages.slice(0, at + 1).reverse().find(({ role }) => role === 'user')
  }

  /** Asks the question of this message again. */
  async retry(messageId: string) {
    // The first message that stands here may answer one that doesn't.
    if (!this.questionOf(messageId)) await this.readEarlier()
    const question = this.questionOf(messageId)
    if (this.sending || !question) return
    if (!question.requestId && (await this.findAnswer(question))) return
    // The question moves to the end, so that what comes now stands right below it, and takes its failed answers away.
    const isOutdated = ({ id, state }: ChatMessage) => state !== 'complete' && this.questionOf(id) === question
    this.messages = [...this.messages.filter(message => message !== question && !isOutdated(message)), question]
    question.state = 'complete'
    await this.generateAnswer(question)
  }

  /**
   * A question of an earlier visit has lost its id, and asked anew it would be paid for again: its answer may have come
   * meanwhile. True when nothing is to be asked now.
   */
  private async findAnswer({ id }: ChatMessage): Promise<boolean> {
    this.sending = true
    const isLatest = this.answers.take()
    const messages = await this.readAgain(isLatest).catch(() => null)
    if (!isLatest()) return true
    this.sending = false
    const answer = messages?.[messages.findIndex(message => message.id === id) + 1]
    if (messages && answer?.role === 'assistant' && answer.state === 'complete') this.messages = messages.map(asLeft)
    else return !messages
    return true
  }

  continueMessage(messageId: string) {
    return this.retry(messageId)
  }

  /** A second tap on the same button takes the opinion back. */
  setFeedback(messageId: string, value: 'LIKE' | 'DISLIKE') {
    const message = this.messages.find(({ id, role }) => id === messageId && role === 'assistant')
    if (message) message.feedback = message.feedback === value ? null : value
  }

  cancelPendingGeneration() {
    this.selections.take()
    this.answers.take()
    this.pendingRequestId = ''
    this.sending = false
  }

  /** Asks how the pending question ended, without sending it again; true when the conversation tells it now. */
  async resumeRequest(): Promise<boolean> {
    if (!this.pendingRequestId || this.sending || !this.dataSource.getChatRequestStatus) return false
    this.sending = true
    const isLatest = this.answers.take()
    try {
      const { status, answer, errorCode } = await this.dataSource.getChatRequestStatus(this.pendingRequestId)
      if (!isLatest()) return false
      if (status === 'SUCCEEDED' && answer) {
        this.addMessage('assistant', { content: answer })
      } else if (status === 'UNKNOWN') {
        this.addMessage('unknown', {
          state: 'failed',
          content: '这条问题已提交，但结果未能确认。为避免重复提交，请稍后在历史记录中查看结果。',
        })
      } else if (status === 'FAILED') {
        this.addMessage('failed', {
          state: 'failed',
          content: `这次回答没有生成成功（${errorCode || 'AI_REQUEST_FAILED'}），未重复提交。`,
        })
      } else {
        return false
      }
      return true
    } catch {
      return false
    } finally {
      if (isLatest()) this.sending = false
    }
  }

  private clearRefusal() {
    this.pointShortage = false
    this.memberGate = ''
  }

  /** Adds a message that the app itself writes and gives it as it stands in the list. */
  private addMessage(kind: string, message: Partial<ChatMessage>): ChatMessage {
    this.messages.push({
      id: `${kind}-${++this.sequence}`,
      role: kind === 'user' ? 'user' : 'assistant',
      content: '',
      state: 'complete',
      safetyLevel: 'NORMAL',
      needsOfflineVet: false,
      disclaimer: '',
      sources: [],
      ...message,
    })
    return this.messages[this.messages.length - 1]
  }
}
