import { MESSAGES_A_PAGE, type PetAiDataSource } from '../api'
import type { ChatMessage, MessageState } from './records'

/** What an answer says that has no text of its own. */
export const unansweredTexts: Partial<Record<MessageState, string>> = {
  failed: '这次回答没有生成成功，请重新尝试。',
  interrupted: '回答已停止，你可以继续生成或换个问法。',
}

/** Whether the answer to it, or the rest of it, is missing in a conversation as the server has it. */
export const isOpen = ({ role, state }: ChatMessage, index: number, { length }: ChatMessage[]) =>
  state === 'sending' || state === 'streaming' || (role === 'user' && index === length - 1)

/** A message to which no answer is on its way: a missing one can be asked for. */
export const asLeft = (message: ChatMessage, index: number, all: ChatMessage[]): ChatMessage =>
  isOpen(message, index, all) ? { ...message, state: message.role === 'user' ? 'failed' : 'interrupted' } : message

/** As many as fill the screen. */
const FIRST_SEEN = 10

/** From which page on a conversation opens: the newest messages are on the last one. */
export const newestPage = (messageCount: number) => Math.max(1, Math.ceil((messageCount - FIRST_SEEN) / MESSAGES_A_PAGE))

/** The messages of a conversation from a page on, as long as they are wanted. */
export async function readMessages(source: PetAiDataSource, conversationId: string, isWanted: () => boolean, from = 1) {
  const messages: ChatMessage[] = []
  let cursor = from > 1 ? String(from) : ''
  do {
    const page = await source.getChatMessages(conversationId, cursor)
    const known = new Set(messages.map(({ id }) => id))
    const added = page.items.filter(({ id }) => !known.has(id))
    messages.push(...added)
    cursor = added.length ? page.nextCursor : ''
  } while (cursor && isWanted())
  return messages
}
