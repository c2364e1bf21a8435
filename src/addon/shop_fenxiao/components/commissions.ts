import type { ApiResponse, Paged, PageQuery } from '@/utils/request'
import { type FenxiaoOrder, type Person, type Settlement, fenxiaoApi } from '../api'

type Sum = number | string | undefined

/** Who earns commissions, with their level and a line about it. */
export interface Earner { person?: Person; level?: string; line?: string }

/** What makes one list of commissions differ from another. */
export interface Commissions<Row extends Partial<FenxiaoOrder>> {
  earner: () => Promise<Earner>
  sums: () => Promise<{ settled: Sum; pending: Sum }>
  rows: (query: PageQuery & { is_settlement: Settlement }) => Promise<ApiResponse<Paged<Row>>>
  /** Has a tab with all of them, too. */
  all?: boolean
  /** Where a shop can do without: asks whether it does, and names the message about it. */
  off?: { read: () => Promise<ApiResponse<{ is_open?: number | string } | null>>; text: string }
  /** What a commission is worked out from. */
  facts: (row: Row) => string[]
}

export async function distributor(): Promise<Earner & { teamRate?: number | string }> {
  const { member, fenxiao_level } = (await fenxiaoApi.getFenxiaoInfo()).data ?? {}
  return { person: member, level: fenxiao_level?.level_name, teamRate: fenxiao_level?.team_rate }
}
