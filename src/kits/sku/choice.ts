import { computed, ref, shallowRef, watch } from 'vue'
import { translate } from '@/locale'
import { canBuy, valuesOf, type SkuOffer, type SkuOption, type SpecRow } from './offer'

/** What stood in a sheet that was left open: who logs in from there finds its page opened anew. */
let left: { id: SkuOption['id']; num: number } | undefined

/** The choice of a SKU by its values, one in each row of specs, and of how many pieces. */
export function useSkuChoice(offer: () => SkuOffer | undefined) {
  /** One value for each row; empty while no goods is there to choose from. */
  const names = shallowRef<string[]>([])

  const skus = computed(() => new Map(offer()?.skus.map(sku => [sku.spec, sku])))
  const firstSku = computed(() => offer()?.skus.find(({ id }) => String(id) === String(offer()?.first)) ?? offer()?.skus[0])
  const begin = () => { names.value = valuesOf(firstSku.value?.spec) }
  // What is chosen stays when the page loads the goods anew below the open sheet.
  watch(() => !!offer(), begin, { immediate: true, flush: 'sync' })

  /** The SKU that has all the chosen values; there may be none. */
  const sku = computed<SkuOption | undefined>(() => skus.value.get(names.value.join()))
  /** While the values name no SKU, the last one stays in sight; it can't be bought. */
  const shown = shallowRef<SkuOption>()
  watch([sku, offer], ([now, offered]) => {
    if (now || !offered) shown.value = now
  }, { immediate: true, flush: 'sync' })

  const withValue = (row: number, value: string) => names.value.map((name, index) => (index === row ? value : name))

  const rows = computed(() => specsOf(offer()).map(({ spec_name: name, spec_values }, row) => ({
    name,
    values: inOrder(valuesOf(spec_values), row, offer()!).map(value => ({
      name: value,
      selected: names.value[row] === value,
      /** Leads to no SKU that can be bought, beside the other chosen values. */
      off: !canBuy(skus.value.get(withValue(row, value).join())),
    })),
  })))

  const num = ref(1)
  const min = computed(() => shown.value?.min ?? 1)
  const max = computed(() => Math.min(shown.value?.stock ?? 0, shown.value?.max ?? Infinity))
  const allow = (wanted: number) => { num.value = Math.max(min.value, Math.min(wanted, max.value)) }
  watch([min, max], () => allow(num.value), { flush: 'sync' })

  return {
    rows,
    names,
    sku,
    shown,
    num,
    min,
    max,
    choose: (row: number, value: string) => { names.value = withValue(row, value) },

    /** Back to the SKU that the page shows. */
    reset() {
      begin()
      allow(left && left.id === sku.value?.id ? left.num : min.value)
      left = undefined
    },
    leave() {
      left = sku.value && { id: sku.value.id, num: num.value }
    },

    /** Why this number can't be bought, as the key of a text; empty when it can. */
    getFault() {
      if (num.value < 1) return 'sku.atLeastOne'
      if (num.value <= max.value) return ''
      return max.value < (sku.value?.stock ?? 0) ? offer()?.overLimit ?? 'sku.overLimit' : 'sku.overStock'
    },
  }
}

function specsOf({ specs, skus }: Pick<SkuOffer, 'specs' | 'skus'> = { specs: [], skus: [] }): SpecRow[] {
  if (specs.length) return specs
  const values = skus.map(({ spec }) => valuesOf(spec))
  const [first = []] = values
  return first.map((_, row) => ({
    spec_name: translate('sku.spec', { n: first.length > 1 ? row + 1 : '' }),
    spec_values: [...new Set(values.map(names => names[row]))].join(),
  }))
}

function inOrder(values: string[], row: number, { skus, usedFirst }: SkuOffer): string[] {
  if (!usedFirst) return values
  const used = skus.map(({ spec }) => valuesOf(spec)[row] ?? '').filter(value => values.includes(value))
  return [...new Set([...used, ...values])]
}
