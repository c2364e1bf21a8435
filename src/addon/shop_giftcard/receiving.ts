import type { GiveRecord } from './api'

/** How many more cards of a gift this member may take. */
export function mayReceive({ give_num, total_receive_num, total_leave_num, limit_num, receive_num }: GiveRecord): number {
  if (!Number(total_leave_num)) return 0
  return Math.max(0, Math.min(Number(give_num) - Number(total_receive_num), Number(limit_num) - Number(receive_num)))
}

/** The gift after this member has taken one card more. */
export const withOneTaken = (give: GiveRecord): GiveRecord => ({
  ...give,
  receive_num: Number(give.receive_num) + 1,
  total_receive_num: Number(give.total_receive_num) + 1,
  total_leave_num: Number(give.total_leave_num) - 1,
})
