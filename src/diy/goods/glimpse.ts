import type { PageParam } from '@/routing/navigation'

/** What a goods page can show before the server has answered. */
export interface Glimpse {
  name: string
  image?: string
  price: number | string
  oldPrice?: number | string
}

let seen: { query: PageParam; glimpse?: Glimpse } | undefined

/** Keeps what a list knows of the goods that it is opening. */
export const keepGlimpse = (query: PageParam, glimpse?: Glimpse) => { seen = { query, glimpse } }

/** Only for the very query that the list opened: another type or time of the same goods has another price. */
export const glimpseOf = (query: PageParam = {}) =>
  (seen && Object.keys({ ...query, ...seen.query }).every(key => String(query[key] ?? '') === String(seen!.query[key] ?? '')) ? seen.glimpse : undefined)
