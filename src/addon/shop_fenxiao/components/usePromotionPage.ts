import { watch } from 'vue'
import { getMemberInfo, getReferralConfig } from '@/api/referral'
import { type PageRecord, usePageRecord } from '@/hooks/usePageRecord'
import { usePageShown } from '@/hooks/usePageShown'
import { goToPage } from '@/routing/navigation'
import { fenxiaoPage, isOff } from '../api'

type Side = 'index' | 'apply'

interface Promotion<Content> {
  /** The site has no promotion. */
  off?: boolean
  /** The page for this member, where it isn't this one. */
  side?: Side
  content?: Content
}

/**
 * The centre is for distributors, the application for all others: who opens the wrong one of the two is led to the
 * right one. `read` gets what the page itself shows.
 */
export function usePromotionPage<Content extends object>(own: Side, read: () => Promise<Content>) {
  const page: PageRecord<Promotion<Content>> = usePageRecord(async () => {
    const [site, member] = await Promise.all([getReferralConfig(), getMemberInfo()])
    if (isOff(site.data?.fenxiao_config?.is_fenxiao)) return { off: true }
    const side = Number(member.data?.is_fenxiao) === 1 ? 'index' : 'apply'
    return side === own ? { content: await read() } : { side }
  })

  const shown = usePageShown()
  watch(() => shown.value && page.value?.side, side => side && goToPage({ url: fenxiaoPage(side), mode: 'redirectTo' }))
  return page
}
