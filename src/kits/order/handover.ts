import { readJson } from '@/utils/json'
import { memberRecord } from '@/utils/memberRecord'

interface Kept<Order> { ordered?: Order }

/**
 * The record that says what is bought, and once it is ordered, which order came of it: opened again after a login, a reload
 * or a restart, the checkout leads there. Some of it comes from the server, which writes an empty record as an empty list.
 */
export function openHandover<Order>(key: string) {
  const read = () => Object.fromEntries(Object.entries(readJson<object>(memberRecord(key).read(), {})).filter(([, value]) => !Array.isArray(value) || value.length)) as Kept<Order>
  const { ordered, ...given } = read()

  /** What the phone keeps now; nothing when that is for another order. */
  function current() {
    const { ordered: since, ...now } = read()
    return JSON.stringify(now) === JSON.stringify(given) ? { since } : undefined
  }

  return {
    given,
    ordered,
    /** The order that has come of it since, by another page. */
    orderedSince: () => current()?.since,
    /** What was handed over meanwhile is for another order, and stays, unless the member is still here. */
    keepOrder(order: Order, isHere: boolean) {
      if (isHere || current()) memberRecord(key).write({ ...given, ordered: order })
    },
  }
}
