/** What a member has begun with a goods, for others to see or to join. */
export interface OpenEntry {
  id: number | string
  /** Who is in it, the first member first. */
  people: { headimg?: string; nickname?: string }[]
  /** "还差 2 人" */
  note?: string
  /** When its time is over, in milliseconds of the shop's time. */
  until?: number
  /** What a tap does; without it the row only tells. */
  action?: string
}
