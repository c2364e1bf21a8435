import { inBrowser } from './build'

const errands = new Set<object>()
/** Some phones don't tell that a screen of theirs was closed without a choice. */
const ANSWER_WAIT = 30_000

/**
 * Runs something that covers the app with a screen of the phone (camera, album, permission dialog, settings).
 * A page that shows again because of it must keep what the member has chosen: see `reloadOnShow`.
 */
export const whileAway = async <T>(errand: () => Promise<T>) => {
  const mine = {}
  errands.add(mine)
  try {
    return await errand()
  } finally {
    errands.delete(mine)
  }
}

export const isAway = () => errands.size > 0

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
