import { useListWidget } from '@/kits/activity/widgets/listWidget'
import type { WidgetInputs } from '@/diy/widget/useWidget'
import { getPintuanItems, type PintuanChoice, type PintuanItem } from '../api'
import { usePintuanIndexStore } from '../stores/pintuanIndex'

/** Which activities a designer chose. */
export interface ItemSource {
  /** "all": so many of all; "custom": chosen ones. */
  source?: string
  num?: number | string
  pintuanIds?: (number | string)[]
}

export const chosenBy = ({ source, num = 10, pintuanIds = [] }: ItemSource = {}): PintuanChoice =>
  ({ num: source === 'all' ? num : '', pintuan_ids: source === 'custom' ? pintuanIds : '' })

/** What a designer sees in place of real ones. */
const sample: PintuanItem = {
  id: 0, status: 'process', goods: { title: '商品名称', sub_title: '副标题', show_price: 200, original_price: 500 }, target_num: 2, success_group_num: 100,
  process_group: { id: 0, current_num: 1, member_list: [{ id: 0 }] },
}

/** The activities of a widget. `key` is what the landing page knows it by; with `live` they are read again on every show. */
export function useItems(
  props: WidgetInputs,
  emit: (event: 'update:componentIsShow', shown: boolean) => void,
  key: string,
  query: () => Parameters<typeof getPintuanItems>[0],
  live = false,
) {
  return useListWidget(props, emit, {
    feature: 'pintuan',
    query,
    live,
    load: getPintuanItems,
    sample: () => [sample, { ...sample, id: 1 }],
    arrived: () => usePintuanIndexStore().setPintuanComponentsLoad(key),
  })
}
