import { computed, inject, type ComputedRef, type InjectionKey, type Ref } from 'vue'
import { reportShown, useWidget } from '@/diy/widget/useWidget'
import { translate } from '@/locale'
import type { Goods, GoodsView, Purpose } from './activity'
import type { Stage } from './stages'

/** What a goods page of an activity gives to the widgets and sheets that stand on it. */
export interface ActivityPage {
  goods: ComputedRef<Goods>
  /** Nothing until the goods has come. */
  view: ComputedRef<GoodsView | undefined>
  stage: ComputedRef<Stage | undefined>
  /** It can be had at the activity's price now. */
  sells: ComputedRef<boolean>
  /** Counts how often the goods has come and how often a purchase was refused: then others have been at it, too. */
  news: Readonly<Ref<number>>
  /** Opens the choice of a SKU. */
  buy(purpose: Purpose): void
  /** Opens the ways to share. */
  share(): void
  /** Opens the customer service. */
  contact(): void
}

export const ACTIVITY_PAGE: InjectionKey<ActivityPage> = Symbol('activity')

const PICTURE = 'static/resource/images/diy/shop_default.jpg'

const sample: GoodsView = {
  id: 0, name: '商品名称', subTitle: '商品副标题', unit: '件', images: [PICTURE], cover: PICTURE, banner: { image: PICTURE },
  price: '100.00', oldPrice: '200.00', stock: 100, soldOut: false, spec: '规格一', sold: 10, views: 1000, members: 100, orders: 100,
  stages: [{ state: 'closed' }],
  description: '这里展示商品详情内容', notes: '购买须知', guarantee: '随时退', validity: '购买之后10天有效',
  page: { url: '' }, poster: { posterId: 0, posterType: '', posterParam: {} },
}

/**
 * A widget on the goods page of an activity: its settings and the goods, ready to draw. A designer sees a sample instead.
 * `has` tells whether the widget has anything to show of that goods.
 */
export function useActivityWidget<Settings>(
  props: Parameters<typeof reportShown>[0],
  emit: Parameters<typeof reportShown>[1],
  has: (view: GoodsView, settings: Partial<Settings>) => boolean = () => true,
) {
  const { settings, decorating } = useWidget<Settings>(props)
  const page = inject(ACTIVITY_PAGE, undefined)
  const view = computed(() => {
    const now = decorating.value ? sample : page?.view.value
    return now && has(now, settings.value) ? now : undefined
  })
  reportShown(props, emit, () => !!view.value)
  const stage = computed(() => (decorating.value ? sample.stages[0] : page?.stage.value))
  return {
    settings,
    view,
    decorating,
    stage,
    /** Why nothing can be had at the activity's price now; empty when it can. */
    closed: computed(() => {
      if (decorating.value) return ''
      if (stage.value?.state !== 'on') return translate(`activity.${stage.value?.state}`)
      return view.value?.soldOut ? translate('sku.soldOut') : ''
    }),
    goods: () => page?.goods.value ?? {},
    buy: (purpose: Purpose) => page?.buy(purpose),
    share: () => page?.share(),
    contact: () => page?.contact(),
  }
}
