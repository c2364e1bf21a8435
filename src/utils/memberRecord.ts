import { appEnv } from './env'
import { readJson } from './json'

/** Whose each record is, by the record's key; empty for a guest's. */
const OWNERS_KEY = 'recordOwners'

const readOwners = () => readJson<Record<string, string>>(uni.getStorageSync(OWNERS_KEY), {})
const writeOwners = (owners: Record<string, string>) => uni.setStorageSync(OWNERS_KEY, owners)

/** Whose records are found now: the member's id, or empty for a guest; nothing while a new login's member isn't known. */
export function recordOwner(): string | undefined {
  if (!uni.getStorageSync(appEnv.REQUEST_STORAGE_TOKEN_KEY)) return ''
  const id: unknown = uni.getStorageSync('wap_member_id')
  return id ? String(id) : undefined
}

/**
 * Something that the phone keeps for who is logged in: nobody else finds it. What a guest leaves goes over to the member
 * who then logs in. A login that ran out keeps it for its member; "退出登录" wipes it.
 */
export function memberRecord<Value>(key: string) {
  const isHidden = () => {
    const owner = readOwners()[key]
    return !!owner && owner !== recordOwner()
  }
  return {
    read: (): Value | undefined => (isHidden() ? undefined : uni.getStorageSync(key) || undefined),
    write(value: Value) {
      // Before the value, which must never stand there as somebody else's.
      writeOwners({ ...readOwners(), [key]: recordOwner() ?? '' })
      uni.setStorageSync(key, value)
    },
    remove() {
      if (isHidden()) return
      const { [key]: _, ...others } = readOwners()
      uni.removeStorageSync(key)
      writeOwners(others)
    },
  }
}

/** The same for half-typed text: each member who uses the phone has a place of their own, and a guest, too. */
export const typedRecord = <Value>(key: string) => memberRecord<Value>(`${key}:${recordOwner() ?? ''}`)

/** For the login, once its member is known: what the guest left is theirs now. */
export function claimGuestRecords() {
  const member = recordOwner()
  const owners = Object.entries(readOwners())
  if (!member || owners.every(([, owner]) => owner)) return
  writeOwners(Object.fromEntries(owners.map(([key, owner]) => {
    if (owner || !key.endsWith(':')) return [key, owner || member]
    // A guest's place of `typedRecord`.
    uni.setStorageSync(key + member, uni.getStorageSync(key))
    uni.removeStorageSync(key)
    return [key + member, member]
  })))
}

/** The keys of what the phone keeps for a member. */
export const recordsOf = (member = recordOwner() ?? '') => Object.entries(readOwners()).filter(([, owner]) => owner === member).map(([key]) => key)

/** For a logout that the member wanted, and for the end of an account. What others have left on the phone waits for them. */
export function wipeMemberRecords(member?: string) {
  const owners = readOwners()
  for (const key of recordsOf(member)) {
    uni.removeStorageSync(key)
    delete owners[key]
  }
  writeOwners(owners)
}
