import { takeIdentity } from '@/stores/identity'
import { stringifyQuery } from '@/utils/query'

type Load<Query, Reply> = (query: Query) => Promise<Reply>

/** An answer that has waited longer for its page is dropped: prices change. */
const FRESH_MS = 5000

const asked = new Map<unknown, { query: string; holds: () => boolean; answer: Promise<unknown> }>()

function find(load: unknown, query: object) {
  const found = asked.get(load)
  return found?.query === stringifyQuery(query) && found.holds() ? found : undefined
}

/** Asks for what the page that is about to open needs first: the answer is on its way while the page is built. */
export function askAhead<Query extends object>(load: Load<Query, unknown>, query: Query) {
  // The second one of two quick taps.
  if (find(load, query)) return
  const mine = { query: stringifyQuery(query), holds: takeIdentity().holds, answer: load(query) }
  // The page that takes it deals with a failure.
  mine.answer.catch(() => {})
  asked.set(load, mine)
  setTimeout(() => asked.get(load) === mine && asked.delete(load), FRESH_MS)
}

/** The answer to what was asked ahead, once; else it is asked for now. */
export function loadAhead<Query extends object, Reply>(load: Load<Query, Reply>, query: Query): Promise<Reply> {
  const found = find(load, query)
  asked.delete(load)
  return found ? (found.answer as Promise<Reply>) : load(query)
}
