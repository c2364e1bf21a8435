import { takeIdentity } from '@/stores/identity'
import { createWrite, type Outcome, type WriteOptions } from './createWrite'

export interface SubmitOptions<Given, Reply> extends Omit<WriteOptions<Given, Reply>, 'repeats'> {
  /** Drops what the phone keeps of the entries that were given, and nothing that was written since. */
  clear: (given: Given, outcome: Extract<Outcome<Reply>, { end: 'done' }>) => void
  /** Leads on from the page. */
  sent: (reply: Reply) => void
}

/** Sends what stands in a page's form, once. Then its entries have served, and a member who is still there is led on. */
export function createSubmit<Given, Reply>({ clear, sent, ...write }: SubmitOptions<Given, Reply>) {
  const { busy, run } = createWrite<Given, Reply>(write)

  async function submit(given: Given, isOnTop?: () => boolean) {
    const login = takeIdentity()
    const outcome = await run(given, isOnTop)
    if (outcome.end !== 'done') return
    if (login.holds()) clear(given, outcome)
    if (outcome.here) sent(outcome.data)
  }

  return { busy, submit }
}
