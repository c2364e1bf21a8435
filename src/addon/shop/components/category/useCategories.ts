import { computed, ref } from 'vue'
import { usePagedRows } from '@/hooks/usePagedRows'
import { getCategoryTree, getGoodsPages, type GoodsCategory } from '../../api'

/** The shop's categories with the goods of the chosen one. `first` is the category to open with, of either level; 0 is the first. */
export function useCategories(first: number | string) {
  /** Nothing until they have come. */
  const categories = ref<GoodsCategory[]>()
  /** The chosen category, and the one chosen below it: 0 for all of them. */
  const top = ref(0)
  const sub = ref(0)
  const subs = computed(() => categories.value?.find(({ category_id }) => category_id === top.value)?.child_list ?? [])

  const { rows, list, restart } = usePagedRows(async page => {
    if (!categories.value) open((await getCategoryTree()).data)
    return getGoodsPages({ ...page, goods_category: sub.value || top.value || undefined })
  }, { open: true, id: goods => goods.goods_id })

  function open(tree: GoodsCategory[]) {
    const wanted = Number(first)
    const holds = ({ category_id, child_list = [] }: GoodsCategory) => category_id === wanted || child_list.some(child => child.category_id === wanted)
    categories.value = tree
    top.value = (tree.find(holds) ?? tree[0])?.category_id ?? 0
    sub.value = subs.value.some(({ category_id }) => category_id === wanted) ? wanted : 0
  }

  function choose(category: number, below = 0) {
    if (category === top.value && below === sub.value) return
    top.value = category
    sub.value = below
    void restart()
  }

  return { categories, top, sub, subs, rows, list, choose }
}
