import { reactive, toRef, watch } from 'vue'
import type { ChatSession } from '../../utils/chatSession'
import { checkAiMemberGate } from '../../utils/memberGate'
import { keepTyped } from '@/hooks/keepTyped'
import { createBusy, withDeadline } from '@/utils/async'
import { getCurrentPage, markPage } from '@/routing/currentPage'
import type { PageParam } from '@/routing/navigation'

/** So long a question waits to hear about the membership; after that the server decides. */
const PATIENCE_MS = 5000

/** The question box of the chat. What stands in it is the member's: only sending it empties the box. */
export function useQuestion(chat: ChatSession, openGate: () => void) {
  /** What stands in the box, and the last question while it has no answer. */
  const words = reactive({ text: '', asked: '' })
  const text = toRef(words, 'text')
  keepTyped(() => 'petQuestion', words)
  // After a login it stands in the box, too.
  Object.assign(words, { text: words.text || words.asked, asked: '' })
  watch(() => {
    const last = chat.messages[chat.messages.length - 1]
    return last && (chat.sending || last.state === 'failed') ? chat.questionOf(last.id)?.content : ''
  }, (question = '') => { words.asked = question })

  const { busy: checking, run } = createBusy()
  const place = () => `${chat.pet?.id} ${chat.conversationId}`

  /** What the page opens with again after a login. */
  const returnParam = (): PageParam => ({
    ...getCurrentPage().params,
    ...(chat.pet && { pet_id: chat.pet.id, conversation_id: chat.conversationId }),
  })

  /** Asks what stands in the box, or a suggestion. */
  const ask = (suggestion?: string) => run(async () => {
    const question = (suggestion ?? text.value).trim()
    if (!question || chat.sending) return
    const [asked, isHere] = [place(), markPage()]
    const gate = await withDeadline(checkAiMemberGate('chat'), PATIENCE_MS, '' as const)
    if (gate === null || place() !== asked || !isHere()) return
    if (gate) {
      chat.memberGate = gate
      return openGate()
    }
    void chat.send(question)
    if (suggestion === undefined && chat.sending) text.value = ''
  })

  return { text, checking, ask, returnParam }
}
