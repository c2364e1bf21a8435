import { onMounted, watch } from 'vue'
import { fetchGoodsPage } from '@/diy/goods/goodsAhead'
import { useDiyStore } from '@/diy/store'
import { reportShown, type WidgetInputs } from '@/diy/widget/useWidget'
import { useWidgetData, type WidgetSource } from '@/diy/widget/useWidgetData'

interface ListSource<Query, Row> extends Omit<WidgetSource<Query, Row[] | null>, 'ofMember'> {
  /** Whose goods they are. */
  feature: string
  /** Runs each time that goods have come and been drawn: the page's own ground may wait for them. */
  arrived?: () => void
}

/** The rows of a widget that lists goods of an activity; without any, and when they can't be loaded, it isn't shown. */
export function useListWidget<Query, Row>(
  props: WidgetInputs,
  emit: (event: 'update:componentIsShow', shown: boolean) => void,
  { feature, arrived, ...source }: ListSource<Query, Row>,
) {
  const { data: rows, loading } = useWidgetData(source)
  reportShown(props, emit, () => loading.value || !!rows.value?.length)

  watch(rows, (_rows, _former, onCleanup) => {
    if (!arrived || useDiyStore().mode === 'decorate') return
    const timer = setTimeout(arrived, 100)
    onCleanup(() => clearTimeout(timer))
  })
  onMounted(() => fetchGoodsPage(feature))
  return { rows, loading }
}
