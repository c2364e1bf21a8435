import type { PetAiDataSource } from '../api'
import { createTicket } from '@/utils/async'
import { isRefusal, type ApiResponse } from '@/utils/request'
import type { ChatConversation, PetProfile } from './records'

const SHOWN_CONVERSATIONS = 20

/** The conversations that a member had about a pet. */
export class ConversationHistory {
  pet: PetProfile | null = null
  /** Newest first. */
  conversations: ChatConversation[] = []
  historyLoading = false
  historyError = ''
  /** Conversations that are being deleted. */
  deleting: string[] = []
  private readonly historyReads = createTicket()

  constructor(readonly dataSource: PetAiDataSource) {}

  /** Turns to a pet of which nothing is read yet. */
  protected startHistory(pet: PetProfile) {
    this.pet = pet
    this.historyReads.take()
    this.historyLoading = false
    this.conversations = []
  }

  async loadConversationHistory() {
    const { pet } = this
    if (!pet) {
      this.conversations = []
      return
    }
    const isLatest = this.historyReads.take()
    this.historyLoading = true
    this.historyError = ''
    try {
      const conversations = await this.dataSource.listChatConversations(pet.id)
      if (!isLatest()) return
      this.conversations = conversations
        .filter(({ petId }) => petId === pet.id)
        .sort((a, b) => (a.lastActiveAt < b.lastActiveAt ? 1 : a.lastActiveAt > b.lastActiveAt ? -1 : 0))
        .slice(0, SHOWN_CONVERSATIONS)
    } catch {
      if (isLatest()) this.historyError = '对话记录加载失败，请重新尝试。'
    } finally {
      if (isLatest()) this.historyLoading = false
    }
  }

  /** True when it is gone, else `historyError` may tell why not. */
  async deleteConversation(conversationId: string): Promise<boolean> {
    if (this.deleting.includes(conversationId)) return false
    this.historyError = ''
    if (!this.dataSource.deleteChatConversation) {
      this.historyError = '当前服务暂不支持删除会话，请稍后再试。'
      return false
    }
    this.deleting.push(conversationId)
    try {
      await this.dataSource.deleteChatConversation(conversationId)
    } catch (failure) {
      // The answer may be lost, or the refusal may be about one that is gone already.
      if (!(await this.isGone(conversationId))) {
        if (isRefusal(failure)) this.historyError = (failure as ApiResponse).msg || '会话删除失败，记录已保留，请稍后再试。'
        return false
      }
    } finally {
      this.deleting = this.deleting.filter(id => id !== conversationId)
    }
    this.conversations = this.conversations.filter(({ id }) => id !== conversationId)
    return true
  }

  private async isGone(conversationId: string) {
    const left = this.pet && (await this.dataSource.listChatConversations(this.pet.id).catch(() => null))
    return !!left && !left.some(({ id }) => id === conversationId)
  }
}
