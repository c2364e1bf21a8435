import { appEnv } from './env'
import { readJson } from './json'

/** Whose each record is, by the record's key: as `recordOwner` names them. */
const OWNERS_KEY = 'recordOwners'

const readOwners = () => readJson<Record<string, string>>(uni.getStorageSync(OWNERS_KEY), {})
const writeOwners = (owners: Record<string, string>) => uni.setStorageSync(OWNERS_KEY, owners)

/** A login until its member is known: neither a guest nor anybody who was here before. The end of its token tells it from others. */
export const newcomer = (token: string) => `?${token.slice(-8)}`
const isNewcomer = (owner: string) => owner.startsWith('?')

/** Whose records are found and kept now: the member's id, a newcomer, or empty for a guest. */
export function recordOwner(): string {
  const token: string = uni.getStorageSync(appEnv.REQUEST_STORAGE_TOKEN_KEY)
  return token && String(uni.getStorageSync('wap_member_id') || newcomer(token))
}

/** Somebody has logged in, and the phone doesn't know yet who it is. */
export const isMemberUnknown = () => isNewcomer(recordOwner())

/** The id of who is logged in; nothing for a guest, and as long as it isn't known. */
export const knownMember = () => (isMemberUnknown() ? undefined : recordOwner() || undefined)

/**
 * Something that the phone keeps for who is logged in: nobody else finds it. What a guest leaves goes over to who then
 * logs in. A login that ran out keeps it for its member; "退出登录" wipes it.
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
      writeOwners({ ...readOwners(), [key]: recordOwner() })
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

/** Where a text waits that gave way to a newer one. */
const below = (place: string) => `${place}+`

/** What lies in the new place already waits below it. */
function move(place: string, to: string, owner: string) {
  if (to in readOwners()) move(to, below(to), owner)
  const { [place]: _, ...others } = readOwners()
  writeOwners({ ...others, [to]: owner })
  uni.setStorageSync(to, uni.getStorageSync(place))
  uni.removeStorageSync(place)
}

/** A text whose newer one has gone takes its place again. */
function moveUp(place: string) {
  const owners = readOwners()
  const owner = owners[below(place)]
  if (place in owners || !owner) return
  move(below(place), place, owner)
  moveUp(below(place))
}

/** The same for half-typed text: each member who uses the phone has a place of their own, and a guest, too. */
export function typedRecord<Value>(key: string) {
  const place = `${key}:${recordOwner()}`
  const record = memberRecord<Value>(place)
  return {
    ...record,
    read() {
      moveUp(place)
      return record.read()
    },
  }
}

/** A guest has logged in, or a newcomer's member is known: what they have left is the new owner's. */
export function handOver(from: string, to: string) {
  for (const key of recordsOf(from)) {
    if (key.endsWith(`:${from}`)) move(key, key.slice(0, key.length - from.length) + to, to)
    else writeOwners({ ...readOwners(), [key]: to })
  }
}

/** The keys of what the phone keeps for a member. */
export const recordsOf = (member = recordOwner()) => Object.entries(readOwners()).filter(([, owner]) => owner === member).map(([key]) => key)

/** For a logout that the member wanted, and for the end of an account. What others have left on the phone waits for them. */
export function wipeMemberRecords(member?: string) {
  const owners = readOwners()
  for (const key of recordsOf(member)) {
    uni.removeStorageSync(key)
    delete owners[key]
  }
  writeOwners(owners)
}

/** For the start of the app: newcomers of earlier runs whose login is over stay unknown. */
export const wipeNewcomers = () => Object.values(readOwners()).filter(owner => isNewcomer(owner) && owner !== recordOwner()).forEach(owner => wipeMemberRecords(owner))
