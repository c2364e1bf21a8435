import { useCardSummaryStore } from '@/addon/ai_member_card/stores/cardSummary'
import { takeIdentity } from '@/stores/identity'
import { goToPage } from '@/routing/navigation'

/** Why a function stays closed: no AI card at all, or one that doesn't unlock it. Empty when it is open. */
export type MemberGateMode = '' | 'required' | 'forbidden'

export const aiMemberPurchasePage = '/addon/ai_member_card/pages/card/purchase'

/** Asks before a function is used. Null when the login changed meanwhile: then drop what was to be done. */
export async function checkAiMemberGate(code: string): Promise<MemberGateMode | null> {
  if (!code) return ''
  const identity = takeIdentity()
  const summary = await useCardSummaryStore().read()
  if (!identity.holds()) return null
  // Without a summary the server decides.
  if (!summary) return ''
  const { ai_functions: unlocked, near_card, next_card, far_card } = summary
  if (Array.isArray(unlocked) && unlocked.map(String).includes(code)) return ''
  return near_card || next_card || far_card ? 'forbidden' : 'required'
}

/** The gate in a refusal's message. */
export function parseMemberGateCode(message: string): MemberGateMode {
  if (message.includes('PET_AI_MEMBER_REQUIRED')) return 'required'
  return message.includes('PET_AI_MEMBER_CAPABILITY_FORBIDDEN') ? 'forbidden' : ''
}

export const isPointShortage = (message: string) => message.includes('PET_AI_POINT_NOT_ENOUGH')

/** Leads to the AI cards, which also bring points. */
export function openAiMemberPurchase() {
  useCardSummaryStore().forget()
  goToPage({ url: aiMemberPurchasePage })
}
