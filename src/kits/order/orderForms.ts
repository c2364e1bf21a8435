import { filledRecord } from '@/utils/json'

/** A form on the page, as `DiyForm` exposes it. */
export interface OrderForm {
  verify(): Promise<boolean>
  getData(): object
  clearStorage(): void
}

/** What a shop asks with an order: in a form of the whole order, and in those of single goods. */
export function createOrderForms() {
  let ofOrder: OrderForm | undefined
  const ofGoods = new Map<number | string, OrderForm>()
  const all = () => [...ofGoods.values(), ...(ofOrder ? [ofOrder] : [])]

  return {
    /** For a form's `:ref`: the order's own, or the one of a goods row by its SKU. */
    keepForm: (sku?: number | string) => (form: unknown) => {
      if (sku === undefined) ofOrder = (form ?? undefined) as OrderForm | undefined
      else if (form) ofGoods.set(sku, form as OrderForm)
      else ofGoods.delete(sku)
    },
    all,
    clear: () => all().forEach(form => form.clearStorage()),
    /** As the order is sent with them. A form that nobody can fill in now isn't named either. */
    filled(form_id?: number | string) {
      const order = filledRecord(ofOrder?.getData())
      return {
        ...(order && { form_id }),
        order: order ?? {},
        goods: Object.fromEntries([...ofGoods].map(([sku, form]) => [sku, form.getData()]).filter(([, data]) => Object.keys(data).length)),
      }
    },
  }
}
