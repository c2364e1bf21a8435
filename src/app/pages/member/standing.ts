import type { MemberLevel, MemberProfile } from '@/stores/member'

/**
 * Where a member stands among the levels. What the server says goes before what the growth would give: a level may be
 * granted. Where it says neither, nobody knows.
 */
export function standingOf(list: MemberLevel[], { member_level, growth: grown }: Partial<MemberProfile>) {
  const growth = grown === undefined ? undefined : Number(grown)
  const from = (level?: MemberLevel) => Number(level?.growth ?? 0)
  const levels = [...list].sort((one, other) => from(one) - from(other))
  const reached = growth === undefined ? [] : levels.filter(level => from(level) <= growth)
  const own = levels.find(({ level_id }) => Number(level_id) === Number(member_level)) ?? reached.pop()
  if (growth === undefined) return { levels, own }
  const next = levels[own ? levels.indexOf(own) + 1 : 0]
  const missing = Math.max(0, from(next) - growth)
  return { levels, own, next, growth, missing, percent: next ? growth / from(next) * 100 : 100 }
}
