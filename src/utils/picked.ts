import { withoutItems } from './copy'

/*
 * A file that the member has chosen stands among the server's paths at once, in its own place, so that it is kept, moved and
 * taken away as they are. Its path there takes its place once it has arrived; what is sent before that leaves it out.
 */

const MARK = /^picked:[\d-]+:/
let picks = 0

/** The same picture may be chosen twice: the running number keeps them apart. */
export const markPicked = (path: string) => `picked:${Date.now()}-${++picks}:${path}`
export const isPicked = (path: unknown): path is string => typeof path === 'string' && MARK.test(path)
/** Where it lies on the phone. */
export const localPath = (picked: string) => picked.replace(MARK, '')

/** A copy with only those files that the server has. */
export const withoutPicked = <T>(value: T): T => withoutItems(value, item => isPicked(item) || isPicked((item as { url?: unknown } | null)?.url))
