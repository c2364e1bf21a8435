import type { OpenEntry } from '@/kits/activity/openEntry'
import { translate } from '@/locale'
import { serverNow } from '@/utils/clock'
import { shopMoment } from '@/utils/time'
import { REFUSALS, type GroupMember, type PintuanGroup } from './api'

/** A group, as it is drawn. */
export interface Group {
  status: PintuanGroup['status']
  size: number
  joined: number
  /** Members that it still needs. */
  missing: number
  /** Until when it can fill up, in milliseconds. */
  ends?: number
  members: GroupMember[]
}

/** A number that the server leaves out may come as an empty text. */
const told = (count?: number | string | null) => (count === '' || count === null || count === undefined ? undefined : Number(count))

export function readGroup({ status, target_num = 0, current_num, diff_num, expire_time, member_list }: Pick<PintuanGroup, 'status'> & Partial<PintuanGroup>): Group {
  const members = member_list ?? []
  const size = Number(target_num)
  const joined = told(current_num) ?? members.length
  return { status, size, joined, missing: Math.max(0, told(diff_num) ?? size - joined), ends: shopMoment(expire_time), members }
}

/** Opened or joined by the one who asks. */
export const isMine = ({ is_me, is_join }: PintuanGroup) => Number(is_me) === 1 || Number(is_join) === 1

export function groupEntry(group: PintuanGroup): OpenEntry {
  const { missing, ends, members } = readGroup(group)
  return {
    id: group.id,
    people: members.map(({ member }) => member ?? {}),
    note: translate('pintuan.missing', { n: missing }),
    until: ends,
    action: translate(isMine(group) ? 'group.invite' : missing === 1 ? 'pintuan.complete' : 'pintuan.join'),
  }
}

/** How a group stands for somebody who is invited to it, by what the server says to them; nothing when they can't be told anything new. */
export function standOf({ status, missing, ends = 0 }: Group, refusal: string): 'open' | 'full' | 'failed' | 'over' | undefined {
  if (refusal === REFUSALS.joined) return undefined
  if (refusal === REFUSALS.full || status === 'success' || !missing) return 'full'
  if (refusal === REFUSALS.failed || status === 'failed') return 'failed'
  if (ends <= serverNow()) return 'over'
  return refusal ? undefined : 'open'
}
