import type { FriendHelpLaunch } from './api'

/** A price that can be reached: how many friends it needs, and what it saves, in yuan. */
export interface HelpTier { need: number; amount: number }

/** The tiers of a launch, the lowest need first. */
export const tiersOf = ({ process_list, original_price }: Partial<Pick<FriendHelpLaunch, 'process_list' | 'original_price'>>): HelpTier[] =>
  (process_list ?? []).map(({ member_num, price }) => ({ need: Number(member_num), amount: Number(original_price) - Number(price) })).reverse()

/** Where the tiers stand on a track, in percent: three and more begin at `start` and reach over `span`. */
export function tierPlaces({ length }: HelpTier[], start: number, span: number): number[] {
  if (length < 3) return length === 1 ? [80] : [25, 75].slice(0, length)
  return Array.from({ length }, (_, place) => start + (place / (length - 1)) * span)
}

/** How much of the track is full, in percent. */
export function helpTierProgress(tiers: HelpTier[], helped: number, start: number, span: number): number {
  const last = tiers[tiers.length - 1]
  if (!last) return 0
  const places = tierPlaces(tiers, start, span)
  // A single tier has a mark for the start as well.
  const zero = tiers.length === 1 ? 15 : 0
  const next = tiers.findIndex(({ need }) => helped < need)
  if (next < 0) {
    const end = places[places.length - 1]!
    // How many more friends fill the rest: as many again, or with many tiers a fifth.
    const over = tiers.length < 3 ? last.need : last.need / 5
    return Math.min(100, end + ((helped - last.need) / over) * (100 - end))
  }
  const [from, place] = next ? [tiers[next - 1]!.need, places[next - 1]!] : [0, zero]
  const width = place + ((Math.max(0, helped) - from) / (tiers[next]!.need - from)) * (places[next]! - place)
  return tiers.length < 3 || !next ? width : Math.round(width)
}
