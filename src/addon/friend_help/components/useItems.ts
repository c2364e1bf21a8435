import { useListWidget } from '@/kits/activity/widgets/listWidget'
import { useWidget, type GoodsStyle, type WidgetInputs } from '@/diy/widget/useWidget'
import { getFriendHelpComponents, type FriendHelpItem } from '../api'
import { useFriendHelpComponentsStore } from '../stores/componentsIndex'

/** What a designer sees in place of real ones. */
const sample: FriendHelpItem = { id: 0, status: 'process', goods: { title: '商品名称', friend_help_price: 200, original_price: 500 } }

/** The activities that a designer chose for a widget: so many of all, or certain ones. `key` is what the landing page knows it by. */
export function useItems(props: WidgetInputs, emit: (event: 'update:componentIsShow', shown: boolean) => void, key: string, more: { has_join?: 1 } = {}) {
  const { settings } = useWidget<{ goodsStyle: GoodsStyle & { type?: string } }>(props)
  return useListWidget(props, emit, {
    feature: 'friend_help',
    query() {
      const { source = 'all', num = 10, goodsIds = [], type } = settings.value.goodsStyle ?? {}
      return { num: source === 'all' ? num : '', friend_help_ids: source === 'custom' ? goodsIds : '' as const, type, ...more }
    },
    load: getFriendHelpComponents,
    sample: () => [0, 1, 2].map(id => ({ ...sample, id })),
    arrived: () => useFriendHelpComponentsStore().setFriendHelpComponentsLoad(key),
  })
}
