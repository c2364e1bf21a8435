import type { PageQuery } from '@/utils/request'

/** What a `LedgerPage` asks for. */
export interface LedgerQuery extends PageQuery {
  /** The chosen tab; the empty text without tabs. */
  tab: string
  /** The first and the last day, such as "2025-03-08"; the empty list for all. */
  days: string[]
}
