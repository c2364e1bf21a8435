/*
 * Reads the card and the points separately, so that a missing balance doesn't hold back the label,
 * nor a missing card the points.
 */
import { computed } from 'vue'
import { fetchAiPointBalance } from '@/addon/ai_member_card/api'
import { useCardSummaryStore } from '@/addon/ai_member_card/stores/cardSummary'
import { usePageRecord } from '@/hooks/usePageRecord'
import { translate } from '@/locale'
import { getToken } from '@/routing/currentPage'

/** What the member has: the name of their AI card, and the points that are left. */
export function useMembership() {
  const store = useCardSummaryStore()
  // Wrapped, so that an answer without a card differs from no answer yet.
  const summary = usePageRecord(async () => ({ card: await store.read() }))
  const balance = usePageRecord(async () => (await fetchAiPointBalance({ silentFailure: true })).data)

  const label = computed(() => {
    if (!getToken()) return translate('notAiMember')
    if (!summary.value) return translate('memberStatusLoading')
    const { card } = summary.value
    if (!card) return translate('memberStatusUnavailable')
    const { card_name: name, spec_name: plan } = card.near_card ?? {}
    // "Gold" with plan "Year" gives "Gold Year", without a plan just "Gold".
    return name ? [name, plan].filter(Boolean).join(' ') : translate('notAiMember')
  })
  // Undefined until the balance is read, which is not the same as 0.
  const points = computed(() => balance.value?.total)
  return { label, points }
}
