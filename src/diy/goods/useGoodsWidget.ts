import { computed, inject, shallowRef, type ShallowRef } from 'vue'
import { reportShown, useWidget } from '@/diy/widget/useWidget'
import { PAGE_GOODS } from '@/diy/goods/useGoodsLoader'

/** The goods of the page that a component stands on; empty until it has come. */
export const usePageGoods = <Goods extends object>() => inject(PAGE_GOODS, shallowRef({})) as Readonly<ShallowRef<Partial<Goods>>>

/**
 * A widget of a goods page: its settings, and the goods that the page shows. A designer sees the sample instead.
 * `has` tells whether the widget has anything to show of that goods.
 */
export function useGoodsWidget<Settings, Goods extends object>(
  props: Parameters<typeof reportShown>[0],
  emit: Parameters<typeof reportShown>[1],
  sample: Goods,
  has: (goods: Goods, settings: Partial<Settings>) => boolean,
) {
  const { settings, decorating } = useWidget<Settings>(props)
  const ofPage = usePageGoods<Goods>()

  const goods = computed(() => {
    const now = decorating.value ? sample : (ofPage.value as Goods)
    return Object.keys(now).length && has(now, settings.value) ? now : undefined
  })
  reportShown(props, emit, () => !!goods.value)
  return { settings, goods, decorating }
}

/** A setting that is a list of words: given as one, or as a text with commas. */
export const wordsOf = (setting?: string[] | string) => (Array.isArray(setting) ? setting : (setting ?? '').split(',').filter(Boolean))
