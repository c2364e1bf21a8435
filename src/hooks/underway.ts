import { shallowReactive } from 'vue'
import { takeIdentity } from '@/stores/identity'
import { recordOwner } from '@/utils/memberRecord'

/** What was sent and has no answer yet, by member and name, also for pages that were closed meanwhile. */
const works = shallowReactive(new Set<string>())

/** The next member doesn't wait for what the former one has sent. */
function keyOf(name: string) {
  // Reads the login from the store, so that a button follows it.
  takeIdentity()
  return `${recordOwner()} ${name}`
}

export const isUnderway = (name: string) => works.has(keyOf(name))

/** Gives what ends it. */
export function markUnderway(name: string): () => void {
  const key = keyOf(name)
  works.add(key)
  return () => void works.delete(key)
}
