import { modifyMemberField, type MemberField } from '@/app/memberApi'
import type { MemberProfile } from '@/stores/member'
import { takeIdentity } from '@/utils/identity'
import { parseDateText } from '@/utils/time'

/** Changes one field of the member. The app shows it once the server has taken it; true when that is so. */
export async function changeProfile(field: MemberField, value: string | number, shown: Partial<MemberProfile>): Promise<boolean> {
  const identity = takeIdentity()
  try {
    await modifyMemberField({ field, value })
  } catch {
    // The request client has told the member why.
    return false
  }
  const { info } = identity.store
  if (identity.holds() && info) Object.assign(info, shown)
  return true
}

/** The earliest birthday that can be chosen. */
export const firstDay = new Date(1970, 0, 1).getTime()

/** "yyyy-mm-dd" of a moment, in local time. */
export function dayText(time: number): string {
  const date = new Date(time)
  const twoDigits = (value: number) => String(value).padStart(2, '0')
  return `${date.getFullYear()}-${twoDigits(date.getMonth() + 1)}-${twoDigits(date.getDate())}`
}

/** The moment that a picker of birthdays begins with: the stored day, else a likely one. */
export function birthdayTime(birthday: string | undefined): number {
  const seconds = parseDateText(birthday)
  return seconds === null ? new Date(1995, 0, 1).getTime() : seconds * 1000
}
