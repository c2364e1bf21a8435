import { computed, inject } from 'vue'
import { ACTIVITY_PAGE } from '@/kits/activity/goodsPage'
import { translate } from '@/locale'
import type { FriendHelpGoods } from './activity'
import type { HelpKind } from './api'

/** The server leaves it out for cuts. */
export const readKind = (activity?: { type?: HelpKind } | null): HelpKind => (activity?.type === 'help' ? 'help' : 'bargain')

/** How the price of the page's goods falls; for a designer by cuts. */
export function useKind() {
  const page = inject(ACTIVITY_PAGE, undefined)
  return computed(() => readKind((page?.goods.value as Partial<FriendHelpGoods> | undefined)?.friend_help_info))
}

/** A text that each kind has for itself: "发起助力", "发起砍价". */
export const wordOf = (kind: HelpKind, key: string, params?: Record<string, string | number>) => translate(`friend_help.common.launch.${kind}.${key}`, params)
