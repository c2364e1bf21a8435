import { ref } from 'vue'
import type { ChatSession } from '@/addon/pet_ai/utils/chatSession'
import { checkAiMemberGate } from '@/addon/pet_ai/utils/memberGate'
import { createBusy, withDeadline } from '@/utils/async'
import { getCurrentPage } from '@/routing/currentPage'
import type { PageParam } from '@/routing/navigation'

/** So long a question waits to hear about the membership; after that the server decides. */
const PATIENCE_MS = 5000

/** The question box of the chat. What stands in it is the member's: only sending it empties the box. */
export function useQuestion(chat: ChatSession, openGate: () => void) {
  const text = ref('')
  const { busy: checking, run } = createBusy()
  const place = () => `${chat.pet?.id} ${chat.conversationId}`

  function unanswered() {
    const last = chat.messages[chat.messages.length - 1]
    return last?.state === 'failed' ? chat.questionOf(last.id)?.content : ''
  }

  /** What the page opens with again after a login: a question that found no answer stands in the box then. */
  function returnParam(): PageParam {
    const asked = chat.pet && { pet_id: chat.pet.id, conversation_id: chat.conversationId, question: text.value || unanswered() }
    return { ...getCurrentPage().params, ...asked }
  }

  /** Asks what stands in the box, or a suggestion. */
  const ask = (suggestion?: string) => run(async () => {
    const question = (suggestion ?? text.value).trim()
    if (!question || chat.sending) return
    const asked = place()
    const gate = await withDeadline(checkAiMemberGate('chat'), PATIENCE_MS, '' as const)
    if (gate === null || place() !== asked) return
    if (gate) {
      chat.memberGate = gate
      return openGate()
    }
    void chat.send(question)
    if (suggestion === undefined && chat.sending) text.value = ''
  })

  return { text, checking, ask, returnParam }
}
