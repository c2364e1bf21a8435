import { computed } from 'vue'
import { usePageRecord } from '@/hooks/usePageRecord'
import { translate } from '@/locale'
import { getCategoryList } from './api'

/** The community's categories to choose from, after "all" with the value 0. */
export function useCategoryChips() {
  const categories = usePageRecord(getCategoryList, { open: true })
  return computed(() => [
    { value: 0, text: translate('all') },
    ...(categories.value ?? []).map(({ category_id, category_name }) => ({ value: category_id, text: category_name })),
  ])
}
