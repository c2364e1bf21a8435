import { inBrowser } from './build'
import { call, failureNumber, failureText, inTime, QUESTION_WAIT } from './call'

/** How saving ended; `message` is the phone's own text of another failure. */
export type AlbumOutcome =
  | { result: 'saved' | 'denied' | 'cancelled' | 'privacy' }
  | { result: 'failed'; message: string }

/** Saves a local picture (a downloaded one, for instance) into the photo album; a browser downloads it. */
export const saveToAlbum = async (filePath: string): Promise<AlbumOutcome> => {
  if (inBrowser()) return downloadInBrowser(filePath)
  try {
    await inTime(call<unknown>(settle => uni.saveImageToPhotosAlbum({ filePath, ...settle })), QUESTION_WAIT)
    return { result: 'saved' }
  } catch (error) {
    const message = failureText(error)
    if (failureNumber(error) === 104) return { result: 'privacy' }
    if (/cancel|取消/i.test(message)) return { result: 'cancelled' }
    if (/auth|deny|denied|permission/i.test(message)) return { result: 'denied' }
    return { result: 'failed', message }
  }
}

const downloadInBrowser = (filePath: string): AlbumOutcome => {
  const link = document.createElement('a')
  link.href = filePath
  link.download = `lanyushe-${Date.now()}.png`
  link.click()
  return { result: 'saved' }
}
