import { whileAway } from './away'
import { inBrowser } from './build'
import { chooseFiles } from './fileChooser'

export interface Recording {
  /** The path of what was recorded. Rejects with the phone's failure. */
  sound: Promise<string>
  stop: () => void
}

/** Records so many seconds, or less when it is stopped; `began` tells when the phone listens. A browser picks a sound file instead. */
export const recordSound = (seconds: number, began: () => void): Recording =>
  inBrowser() ? pickSound() : record(seconds, began)

export const canRecord = () => !inBrowser()

/** Some phones don't tell that they have stopped. */
const ANSWER_WAIT = 30

const record: typeof recordSound = (seconds, began) => {
  const recorder = uni.getRecorderManager()
  const sound = new Promise<string>((resolve, reject) => {
    recorder.onStart(began)
    recorder.onStop(({ tempFilePath }: { tempFilePath: string }) => resolve(tempFilePath))
    recorder.onError((failure: unknown) => {
      reject(failure)
      // The framework believes else that it is still recording.
      recorder.stop()
    })
    setTimeout(reject, (seconds + ANSWER_WAIT) * 1000, new Error('no answer'))
  })
  recorder.start({ duration: seconds * 1000, format: 'mp3' })
  return { sound, stop: () => recorder.stop() }
}

const pickSound = (): Recording => ({
  sound: whileAway(async () => (await chooseFiles({ accept: 'audio/*' }))[0]!.path),
  stop: () => {},
})
