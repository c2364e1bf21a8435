import { computed, ref, type Ref } from 'vue'
import { translate } from '@/locale'
import { singleFlight, untilIdle, withDeadline } from '@/utils/async'
import { markPage } from '@/routing/currentPage'
import { isOffline } from '@/platform/network'
import { doubtAbout, type Doubt } from '@/hooks/doubt'
import { takeIdentity } from '@/stores/identity'
import type { NavigationMode } from '@/routing/navigation'
import { useMemberStore } from '@/stores/member'
import { isMemberUnknown } from '@/utils/memberRecord'
import { isRefusal, UNSENT, type ApiResponse } from '@/utils/request'
import { showToast } from '@/utils/toast'
import { tellLateChange } from '@/hooks/reloadOnShow'
import { isUnderway, markUnderway } from '@/hooks/underway'

export type Outcome<Reply> =
  /** `here`: the same login, and the page still on top: it may lead on. */
  | { end: 'done'; data: Reply; here: boolean }
  /** The server said no, and the member has read why. */
  | { end: 'refused'; code: number }
  /** No answer: it may be done all the same, and the member has read that, too. */
  | { end: 'unknown' }
  /** Nothing was sent: a second tap, an earlier one without an answer, no network, or the member looks first. */
  | { end: 'none' }

export interface WriteOptions<Given, Reply> {
  /**
   * What must not happen twice: "transfer", "refund:12". Where what is given names it, the page's rows don't wait for each
   * other; else a page that is opened again shows as busy while the one before waits for its answer.
   */
  name: string | (() => string) | ((given: Given) => string)
  /**
   * What tells it from others of its name: the goods, the amount. After one without an answer only what shares one of
   * them is in doubt. The phone keeps them: nothing secret.
   */
  things?: (given: Given) => string[]
  send: (given: Given) => Promise<ApiResponse<Reply>>
  /** The page that shows whether it was done. */
  records?: string | (() => string)
  /** How that page opens for who looks there before another attempt. */
  lookMode?: NavigationMode
  /** The texts about an earlier attempt, where those under "write" don't say it well. */
  words?: string
  /** Asks the server, without a message of its own: what the answer held, false when it wasn't done, undefined when that can't be told. */
  isDone?: (given: Given) => Promise<Reply | false | undefined>
  /**
   * The part of what is given that `isDone` compares with, such as a count. The phone keeps it from the first attempt on:
   * a page that is opened again shows what that one may have changed already. Nothing secret.
   */
  before?: (given: Given) => Partial<Given>
  /** The page of the order that was made. Until it or the result of its payment has come, the member is asked before they order the same again. */
  orderPage?: (reply: Reply) => string
  /** The page stays, and may write again after a success. */
  repeats?: boolean
}

export interface Write<Given, Reply> {
  busy: Readonly<Ref<boolean>>
  /** `isOnTop`: marks the page of the tap, where something was awaited since. */
  run(given: Given, isOnTop?: () => boolean): Promise<Outcome<Reply>>
  /**
   * For what comes before another attempt, such as its price: true where none is in doubt. Else it waits for the one that is
   * under way, and asks the member about one without an answer.
   */
  mayRepeat(given: Given): true | Promise<boolean>
  /** The member has seen what became of it, on whatever page. */
  settle(given: Given): void
}

const CHECK_MS = 8000

/**
 * Sends something that must not be done twice: one request at a time for each name, and after one without an answer
 * none before the server, or else the member, has looked whether it was done. That holds for another page and after a
 * restart of the app, too.
 */
export function createWrite<Given, Reply>(options: WriteOptions<Given, Reply>): Write<Given, Reply> {
  const { name, things, send, records, lookMode, words = 'write', isDone, before, orderPage, repeats = false } = options
  const running = ref(0)
  /** It was done, and the page is about to go. */
  const finished = ref(false)

  const hasRows = typeof name === 'function' && name.length > 0
  const nameOf = (given?: Given) => (typeof name === 'string' ? name : name(given!))
  const doubtOf = (given: Given) => doubtAbout({ name: nameOf(given), things: things?.(given), records: typeof records === 'function' ? records() : records })
  const busy = computed(() => finished.value || (hasRows ? running.value > 0 : isUnderway(nameOf())))

  async function run(given: Given, isOnTop = markPage()): Promise<Outcome<Reply>> {
    const what = nameOf(given)
    if (finished.value) return { end: 'none' }
    if (isUnderway(what)) {
      // A second tap has its busy button; who has come back to the page sees nothing of the first one.
      if (!running.value) showToast(translate(`${words}.underway`))
      return { end: 'none' }
    }
    // What is in doubt or under way for somebody unknown can't be said: before it is known who they are nothing goes out.
    if (isMemberUnknown()) return (await busyWith(what, isSenderKnown)) ? run(given, isOnTop) : { end: 'none' }
    return busyWith(what, () => attempt(given, doubtOf(given), isOnTop))
  }

  async function busyWith<Result>(what: string, work: () => Promise<Result>) {
    const end = markUnderway(what)
    running.value++
    try {
      return await work()
    } finally {
      end()
      running.value--
    }
  }

  async function attempt(given: Given, doubt: Doubt, isOnTop: () => boolean): Promise<Outcome<Reply>> {
    const login = takeIdentity()
    const isHere = () => login.holds() && isOnTop()

    function done(data: Reply): Outcome<Reply> {
      const here = isHere()
      if (orderPage) doubt.noteDone(orderPage(data))
      // Who has left the page doesn't know yet: the next attempt looks first.
      else if (here) doubt.settle()
      if (!here && login.holds()) tellLateChange()
      finished.value = here && !repeats
      return { end: 'done', data, here }
    }

    /** The server has it: that takes back the words about a missing answer. */
    function foundDone(data: Reply) {
      if (isHere()) showToast(translate('write.found'))
      return done(data)
    }

    const known = doubt.before()
    const first = known ? { ...given, ...known } : given
    if (doubt.stands()) {
      const found = await look(first)
      if (isReply(found)) return foundDone(found)
      if (found === undefined && !(isHere() && (await doubt.ask(words, lookMode)))) return { end: 'none' }
      if (!isHere()) return { end: 'none' }
    }
    const isFirst = !doubt.stands()
    doubt.raise(before?.(first))
    try {
      return done((await send(given)).data)
    } catch (failure) {
      // A fault of the app, not of the road.
      if (failure instanceof Error) throw failure
      const isUnsent = failure === UNSENT
      if (isUnsent || isRefusal(failure)) {
        // The success of the first attempt may be the reason.
        if (isFirst) doubt.settle()
        return isUnsent ? { end: 'none' } : { end: 'refused', code: (failure as ApiResponse).code }
      }
      // The next member's records tell nothing of it.
      const found = login.holds() ? await look(first) : undefined
      return isReply(found) ? foundDone(found) : { end: 'unknown' }
    }
  }

  const look = async (given: Given) => isDone && withDeadline(isDone(given), CHECK_MS, undefined).catch(() => undefined)

  function mayRepeat(given: Given) {
    const doubt = doubtOf(given)
    return !doubt.stands() || mayRepeatDoubtful(nameOf(given), doubt)
  }

  async function mayRepeatDoubtful(what: string, doubt: Doubt) {
    const isOnTop = markPage()
    await untilIdle(busy)
    return isOnTop() && singleFlight(`ask:${what}`, async () => !doubt.stands() || doubt.ask(words, lookMode))
  }

  return { busy, run, mayRepeat, settle: given => doubtOf(given).settle() }
}

async function isSenderKnown(): Promise<boolean> {
  const login = takeIdentity()
  await useMemberStore().getMemberInfo()
  if (isMemberUnknown()) showToast(translate(isOffline() ? 'offline' : 'requestFail'))
  return !isMemberUnknown() && login.holds()
}

const isReply = <Reply>(found: Reply | false | undefined): found is Reply => found !== false && found !== undefined
