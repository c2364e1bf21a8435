import { inBrowser } from './build'

/** Something that covers the app with a screen of the phone. */
export interface Errand {
  /** The page on top when it began. */
  page: unknown
  /** The member has gone on to another page: whatever was open is closed, told or not. */
  isLeft: boolean
}

const errands = new Set<Errand>()
/** Some phones don't tell that a screen of theirs was closed without a choice. */
const ANSWER_WAIT = 30_000

const pageOnTop = () => getCurrentPages().slice(-1)[0]

/**
 * Runs something that covers the app with a screen of the phone (camera, album, permission dialog, settings).
 * A page that shows again because of it must keep what the member has chosen: see `reloadOnShow`.
 */
export const whileAway = async <T>(run: () => Promise<T>) => {
  const errand = { page: pageOnTop(), isLeft: false }
  errands.add(errand)
  try {
    return await run()
  } finally {
    errands.delete(errand)
  }
}

/** What covers the app just now. */
export const openErrand = (): Errand | undefined => [...errands][0]

/** For every page that shows: nobody gets to another one through a screen of the phone. */
export function leaveErrands() {
  const page = pageOnTop()
  for (const errand of errands) {
    if (errand.page === page) continue
    errand.isLeft = true
    errands.delete(errand)
  }
}

/** The app is back: what has no answer soon will never have one. */
export const comeBack = () => {
  const open = [...errands]
  setTimeout(() => open.forEach(errand => errands.delete(errand)), ANSWER_WAIT)
}

/** The answer of another app comes together with the member. */
const RETURN_WAIT = 3000

/** Follows what another app does. Rejects when the member came back by the phone's own ways, which bring no answer along. */
export async function untilReturn<T>(errand: Promise<T>): Promise<T> {
  if (inBrowser()) return errand
  let back = () => {}
  const noAnswer = new Promise<never>((_, reject) => {
    back = () => void setTimeout(reject, RETURN_WAIT, new Error('没有收到结果，请重试'))
    uni.onAppShow(back)
  })
  return Promise.race([errand, noAnswer]).finally(() => uni.offAppShow(back))
}
