import type { GiveRecord } from './api'

/** A guest may have none. */
const count = (cards?: number | string | null) => Number(cards) || 0

/** How many more cards of a gift this member may take. */
export function mayReceive({ give_num, total_receive_num, total_leave_num, limit_num, receive_num }: GiveRecord): number {
  if (!count(total_leave_num)) return 0
  return Math.max(0, Math.min(count(give_num) - count(total_receive_num), count(limit_num) - count(receive_num)))
}

/** The gift after this member has taken one card more. */
export const withOneTaken = (give: GiveRecord): GiveRecord => ({
  ...give,
  receive_num: count(give.receive_num) + 1,
  total_receive_num: count(give.total_receive_num) + 1,
  total_leave_num: count(give.total_leave_num) - 1,
})
