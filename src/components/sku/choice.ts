import { computed, shallowRef } from 'vue'
import { canBuy, valuesOf, type SkuOffer, type SkuOption } from './offer'

/** The choice of a SKU by its values, one in each row of specs. */
export function useSkuChoice(offer: () => SkuOffer | undefined) {
  const chosen = shallowRef<string[]>([])

  const skus = computed(() => new Map(offer()?.skus.map(sku => [sku.spec, sku])))
  const firstSku = computed(() => offer()?.skus.find(({ id }) => String(id) === String(offer()?.first)) ?? offer()?.skus[0])
  /** Before the first tap, the values of the SKU that the page shows. */
  const names = computed(() => (chosen.value.length ? chosen.value : valuesOf(firstSku.value?.spec)))

  /** The SKU that has all the chosen values; there may be none. */
  const sku = computed<SkuOption | undefined>(() => skus.value.get(names.value.join()))

  const withValue = (row: number, value: string) => names.value.map((name, index) => (index === row ? value : name))

  const rows = computed(() => (offer()?.specs ?? []).map(({ spec_name: name, spec_values }, row) => ({
    name,
    values: inOrder(valuesOf(spec_values), row, offer()!).map(value => ({
      name: value,
      selected: names.value[row] === value,
      /** Leads to no SKU that can be bought, beside the other chosen values. */
      off: !canBuy(skus.value.get(withValue(row, value).join())),
    })),
  })))

  return {
    rows,
    names,
    sku,
    choose: (row: number, value: string) => { chosen.value = withValue(row, value) },
    /** Back to the SKU that the page shows. */
    reset: () => { chosen.value = [] },
  }
}

function inOrder(values: string[], row: number, { skus, usedFirst }: SkuOffer): string[] {
  if (!usedFirst) return values
  const used = skus.map(({ spec }) => valuesOf(spec)[row] ?? '').filter(value => values.includes(value))
  return [...new Set([...used, ...values])]
}
