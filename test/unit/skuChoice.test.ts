/*
 * Runs `useSkuChoice` over a small table of goods and checks which SKU, quantity and fault come
 * out. Each test hands over a getter for the offer, moves the choice through `choose`, `num` or
 * `reset`, and reads the result, with `seen` turning the rows into short texts. The last test
 * takes its offer from `shopOffer` instead, so that prices and limits of the shop's own goods go
 * through the same choice.
 */
import { ref } from 'vue'
import { describe, expect, it } from 'vitest'
import { type OfferedGoods, shopOffer } from '@/addon/shop/components/shopOffer'
import { useSkuChoice } from '@/kits/sku/choice'
import type { SkuOffer, SkuOption } from '@/kits/sku/offer'

/**
 * The price equals the id unless `rest` says otherwise.
 */
const sku = (id: number, spec: string, stock: number, rest: Partial<SkuOption> = {}): SkuOption => ({ id, spec, stock, price: id, ...rest })

/** Blue S, M and L, red M sold out and L; red S isn't made. */
const offer = (rest: Partial<SkuOffer> = {}): SkuOffer => ({
  specs: [{ spec_name: '颜色', spec_values: '红,蓝' }, { spec_name: '尺码', spec_values: 'S,M,L' }],
  skus: [sku(1, '蓝,M', 9), sku(2, '蓝,S', 2), sku(3, '红,M', 0), sku(4, '红,L', 9, { max: 3 }), sku(5, '蓝,L', 9, { onSale: false })],
  first: 1,
  ...rest,
})

/**
 * One text for each row: `*` marks the chosen value, `-` one that is off. Both can stand together,
 * as in `红*-`.
 */
const seen = ({ rows }: ReturnType<typeof useSkuChoice>) =>
  rows.value.map(({ values }) => values.map(({ name, selected, off }) => `${name}${selected ? '*' : ''}${off ? '-' : ''}`).join(' '))

describe('choosing a SKU', () => {
  it('begins with the one on the page and marks what leads nowhere from there', () => {
    const choice = useSkuChoice(offer)
    expect(choice.sku.value?.id).toBe(1)
    // From blue M, red leads to a SKU with stock 0 and L to one that isn't on sale, so both are
    // off. Blue S has 2 pieces left and stays open.
    expect(seen(choice)).toEqual(['红- 蓝*', 'S M* L-'])
    choice.choose(0, '红')
    // A value that is off can still be chosen: red M is found as SKU 3 though it is sold out.
    expect([choice.sku.value?.id, ...seen(choice)]).toEqual([3, '红*- 蓝', 'S- M*- L'])
  })

  it('names no SKU when there is none of the chosen values, though the last one stays in sight', () => {
    const choice = useSkuChoice(offer)
    choice.choose(1, 'S')
    choice.choose(0, '红')
    // Blue S was SKU 2, and red S doesn't exist: `sku` is empty while `shown` keeps 2.
    expect([choice.sku.value, choice.shown.value?.id]).toEqual([undefined, 2])
    choice.reset()
    expect(choice.sku.value?.id).toBe(1)
  })

  it('stays with what was chosen when the page loads the goods anew', () => {
    const onPage = ref(offer({ first: 4 }))
    const choice = useSkuChoice(() => onPage.value)
    onPage.value = offer({ first: 1 })
    expect(choice.sku.value?.id).toBe(4)
    choice.reset()
    expect(choice.sku.value?.id).toBe(1)
  })

  it('offers the values of the SKUs where the shop names none', () => {
    const choice = useSkuChoice(() => offer({ specs: [] }))
    // Names are numbered, and values follow the order in which the SKUs first use them: M, S, L.
    expect([choice.rows.value.map(({ name }) => name), seen(choice)]).toEqual([['规格1', '规格2'], ['蓝* 红-', 'M* S L-']])
  })

  it('lists the values of existing SKUs first where that is asked for', () => {
    expect(seen(useSkuChoice(() => offer({ usedFirst: true })))).toEqual(['蓝* 红-', 'M* S L-'])
  })

  it('takes a goods of one form without a question', () => {
    const choice = useSkuChoice(() => ({ specs: [], skus: [sku(7, '', 5)], first: 7 }))
    expect([choice.sku.value?.id, choice.rows.value]).toEqual([7, []])
  })

  it('cuts the quantity to what another SKU allows', () => {
    const choice = useSkuChoice(offer)
    choice.num.value = 8
    // Eight pieces fit the 9 of blue M, but blue S has only 2.
    choice.choose(1, 'S')
    expect(choice.num.value).toBe(2)
    choice.choose(1, 'L')
    choice.choose(0, '红')
    // Red L has 9 in stock but a `max` of 3, so four pieces break the limit and not the stock.
    choice.num.value = 4
    expect(choice.getFault()).toBe('sku.overLimit')
    choice.num.value = 3
    expect(choice.getFault()).toBe('')
  })

  it('starts with the fewest pieces that are sold, also when the goods comes late', () => {
    const late = ref<SkuOffer>()
    const choice = useSkuChoice(() => late.value)
    choice.reset()
    late.value = { specs: [], skus: [sku(1, '', 9, { min: 2 })], first: 1 }
    expect(choice.num.value).toBe(2)
    // One piece in stock can't cover the minimum of two.
    late.value = { specs: [], skus: [sku(1, '', 1, { min: 2 })], first: 1 }
    expect(choice.getFault()).toBe('sku.overStock')
  })
})

it('the shop offers a newcomer\'s price for buying at once, but not for the cart, and never fewer pieces than it sells', () => {
  const goods: OfferedGoods = {
    sku_id: 1, type: 'newcomer_discount', goods: { goods_id: 1, goods_name: '罐头', min_buy: 3 },
    skuList: [{ sku_id: 1, stock: 2, price: '39.90', sale_price: '39.90', show_price: '9.90' }],
  }
  expect((['', 'buy_now', 'cart'] as const).map(purpose => shopOffer(goods, purpose).skus[0]!.price)).toEqual(['9.90', '9.90', '39.90'])
  const choice = useSkuChoice(() => shopOffer(goods))
  choice.reset()
  expect(choice.getFault()).toBe('sku.overStock')
})
