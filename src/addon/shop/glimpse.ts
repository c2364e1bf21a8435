import type { GoodsDetailQuery } from './goodsDetail'

/** What a goods page can show before the server has answered. */
export interface Glimpse {
  name: string
  image?: string
  price: number | string
  oldPrice?: number | string
}

let seen: { query: GoodsDetailQuery; glimpse?: Glimpse } | undefined

/** Keeps what a list knows of the goods that it is opening. */
export const keepGlimpse = (query: GoodsDetailQuery, glimpse?: Glimpse) => { seen = { query, glimpse } }

/** Another type of the same goods has another price. */
const KEYS = ['goods_id', 'sku_id', 'type'] as const

export const glimpseOf = (query: GoodsDetailQuery = {}) =>
  (seen && KEYS.every(key => String(query[key] ?? '') === String(seen!.query[key] ?? '')) ? seen.glimpse : undefined)
