import { useMemberStore } from '@/stores/member'

export interface LoginIdentity {
  readonly store: ReturnType<typeof useMemberStore>
  readonly token: string
  readonly version: number
  /** The empty text while no member record is there. */
  readonly memberId: string
  /** Whether the app still runs under this login; false for good after a logout, even when the same member came back. */
  holds(): boolean
}

/** The login of this moment. Take it before waiting, and ask `holds()` before acting on the result; `member` also compares the member. */
export function takeIdentity({ member = false } = {}): LoginIdentity {
  const store = useMemberStore()
  const memberIdNow = () => String(store.info?.member_id ?? '')
  const [token, version, memberId] = [store.token, store.getIdentityVersion(), memberIdNow()]
  return {
    store,
    token,
    version,
    memberId,
    holds: () =>
      useMemberStore() === store &&
      store.token === token &&
      store.getIdentityVersion() === version &&
      (!member || memberIdNow() === memberId),
  }
}
