import { shallowRef } from 'vue'
import { translate } from '@/locale'
import { getCurrentPage } from '@/routing/currentPage'
import { goToPage, isOnTop, type NavigationMode } from '@/routing/navigation'
import { serverNow } from '@/utils/clock'
import { readJson } from '@/utils/json'
import { recordOwner } from '@/utils/memberRecord'
import { shopMoment } from '@/utils/time'
import { askConfirm } from '@/utils/toast'

const DOUBTS_KEY = 'openWrites'
const DAY_MS = 86_400_000
/** When the server may have written what was sent: no earlier than clocks differ, no later than a request lasts. */
const [EARLIEST_MS, LATEST_MS] = [-3000, 60_000]

/** What a doubt is about. All of it stays on the phone, so nothing of it is secret. */
interface Matter {
  name: string
  /** Where some are named, the doubt is about whatever shares one of them. */
  things?: string[]
  /** The page that shows whether it was done. */
  records?: string
}

interface StoredDoubt extends Matter {
  /** Empty for a guest's, which goes over to whoever logs in. */
  member: string
  since: number
  before?: object
  /** It was done: the page of the order that came of it, of which the member hasn't read yet. */
  done?: string
  /** The member has gone to the records, and not read them yet. */
  looks?: boolean
}

const isOf = (owner: string, { member }: StoredDoubt) => !member || member === owner
const readDoubts = () => readJson<StoredDoubt[]>(uni.getStorageSync(DOUBTS_KEY), []).filter(({ since }) => serverNow() - since < DAY_MS)
const writeDoubts = (doubts: StoredDoubt[]) => uni.setStorageSync(DOUBTS_KEY, doubts)

export type Doubt = ReturnType<typeof doubtAbout>

/** Whether something may have been done without the member knowing: kept on the phone for a day. */
export function doubtAbout(matter: Matter) {
  const { name, things, records } = matter
  // Whose it is stays so when the answer ends their login.
  const member = recordOwner()
  const isIt = (doubt: StoredDoubt) => isOf(member, doubt) && doubt.name === name && (!things || !!doubt.things?.some(thing => things.includes(thing)))
  const others = () => readDoubts().filter(doubt => !isIt(doubt))
  const settle = () => writeDoubts(others())
  const note = (known: Partial<StoredDoubt>) => writeDoubts(readDoubts().map(doubt => (isIt(doubt) ? { ...doubt, ...known } : doubt)))

  return {
    stands: () => readDoubts().some(isIt),
    /** What was known before the first attempt. */
    before: () => readDoubts().find(isIt)?.before,
    /** The server has done it, and this page shows what came of it. */
    noteDone: (page: string) => note({ done: page }),
    raise: (before?: object) => writeDoubts([...others(), { ...matter, member, since: serverNow(), before }]),
    settle,
    /** The member wants another attempt, and isn't asked about this one again; or looks first (false), which the phone's back key means, too. */
    async ask(words: string, mode?: NavigationMode): Promise<boolean> {
      const { done } = readDoubts().find(isIt) ?? {}
      const said = done ? 'ordered' : words
      const again = await askConfirm({
        content: translate(`${said}.askAgain`),
        confirmText: translate(`${said}.again`),
        cancelText: records && translate(`${said}.look`),
        danger: true,
      })
      if (again) {
        settle()
      } else if (again === false && records) {
        note({ looks: true })
        goToPage({ url: done ?? records, mode })
      }
      return !!again
    },
  }
}

/** How an order stands is on the screen: on its own page, which is on top, or as the result of its payment, which names that page. */
export function settleOrder(page?: string) {
  const doubts = readDoubts()
  const others = doubts.filter(({ done }) => !done || !(page ? done === page : isOnTop({ url: done })))
  if (others.length < doubts.length) writeDoubts(others)
}

/** What the member has just found among the records. */
export const foundDone = shallowRef<{ name: string }>()

/** The records have come on the page on top. What the member went there to look for is known now, and so is what turns up among them. */
export function settleSeen(found: unknown[] = []) {
  const doubts = readDoubts()
  if (!doubts.length) return
  const { path } = getCurrentPage()
  const member = recordOwner()
  const written = found.map(record => shopMoment((record as { create_time?: unknown } | null)?.create_time) ?? 0)
  const isHere = (doubt: StoredDoubt) => isOf(member, doubt) && doubt.records?.split('?')[0] === path
  const isFound = ({ since }: StoredDoubt) => written.some(time => time - since >= EARLIEST_MS && time - since <= LATEST_MS)
  writeDoubts(doubts.filter(doubt => !isHere(doubt) || !(doubt.looks || isFound(doubt))))
  for (const { name } of doubts.filter(doubt => isHere(doubt) && isFound(doubt))) foundDone.value = { name }
}
