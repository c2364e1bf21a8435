import { ref } from 'vue'

/** A slower answer was written too long ago to tell the time. */
const SLOWEST = 10_000

/** Milliseconds by which the server's clock is ahead of this phone's. */
const ahead = ref(0)

/** The shop's time in milliseconds. The phone's own clock may be days off. */
export const serverNow = () => Date.now() + ahead.value

/** How long prices, stock and offers are shown without asking again. An app can lie in the background for days. */
export const FRESH_MS = 5 * 60_000

/** Call it as a request goes out, and the result with the headers of its answer. */
export function askTime() {
  const asked = Date.now()
  return (headers?: Record<string, unknown>) => {
    const answered = Date.now()
    const [, date] = Object.entries(headers ?? {}).find(([name]) => name.toLowerCase() === 'date') ?? []
    const told = Date.parse(String(date))
    if (Number.isNaN(told) || answered < asked || answered - asked > SLOWEST) return
    // The answer was written somewhere between the two, and within the second that it names.
    ahead.value = Math.min(Math.max(ahead.value, told - answered), told + 1000 - asked)
  }
}
