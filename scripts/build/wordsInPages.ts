/**
 * Runs in each page on a phone, once the framework has started there. The app sends what a page has to show as one message,
 * in which the framework knows its own by signs at the beginning of a text. What people write may hold them, too.
 */

type Pair = [name: number, value: number]
/** What to do with an element. A new one comes with its attributes (`a`); a name and a value are places in the message's list of words. */
type Step = [kind: number, ...rest: (number | { a?: Pair[] } | undefined)[]]

const WORDS = 0
const SET_ATTRIBUTE = 6
/** Beside the choice of a wheel, only these attributes may be records. */
const records = 'nodes animation webview-styles range danmu-list markers polyline polygons circles controls include-points'.split(' ')

const hasSign = (value: unknown): value is string => typeof value === 'string' && /^(json|wxs):\/\//.test(value)
const isOwn = (name: string, value: string) =>
  records.includes(name) || name.startsWith('change:') || (name === 'value' && /^json:\/\/\[[\d,]*\]$/.test(value))

/** Leaves a text of somebody's a text: it is written as the framework writes a record, and so read as what it was. */
function keepWords(steps: Step[]) {
  const [first] = steps
  const words = first?.[0] === WORDS ? first[1] as unknown as unknown[] : []
  if (!words.some(hasSign)) return
  const keep = (pair: unknown[], at: number) => {
    const [name, value] = [words[pair[at] as number], words[pair[at + 1] as number]]
    if (hasSign(value) && !isOwn(String(name), value)) pair[at + 1] = words.push(`json://${JSON.stringify(value)}`) - 1
  }
  for (const step of steps) {
    if (step[0] === SET_ATTRIBUTE) keep(step, 2)
    for (const part of step) if (typeof part === 'object') part.a?.forEach(pair => keep(pair, 0))
  }
}

const bridge = (window as unknown as { UniViewJSBridge: { subscribeHandler: (event: string, message: unknown, page: number) => void } }).UniViewJSBridge
const { subscribeHandler } = bridge
bridge.subscribeHandler = (event, message, page) => {
  if (event === 'vdSync') keepWords(message as Step[])
  subscribeHandler(event, message, page)
}

// The page's number takes the place of the first "__PAGE_ID__" that is sent. Should that stand in a text after all, the real one finds this.
Object.defineProperty(window, '__PAGE_ID__', { get: () => Number((window as unknown as { __id__: string }).__id__) })
