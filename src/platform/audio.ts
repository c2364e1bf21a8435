import { inBrowser, onHarmony } from './build'
import { failureNumber, failureText } from './call'

export interface Sound {
  src: string
  loop: boolean
  /** Where to begin, in seconds. */
  from: number
}

/** "refused": the system lets sound start only from a tap. */
export type AudioNews = 'playing' | 'paused' | 'ended' | 'refused' | 'failed'

export interface AudioPlayer {
  play: () => void
  pause: () => void
  /** Lets go of the sound and gives the second that it had reached. */
  release: () => number
}

/** A player for one sound. After "failed" it is of no more use. */
export const openAudio = (sound: Sound, tell: (news: AudioNews) => void): AudioPlayer =>
  inBrowser() ? openInBrowser(sound, tell) : openOnPhone(sound, tell)

const openOnPhone: typeof openAudio = ({ src, loop, from }, tell) => {
  let released = false
  const news = (what: AudioNews) => () => released || tell(what)
  const audio = uni.createInnerAudioContext()
  // HarmonyOS begins there only by itself, not when it is told to play.
  let skips = onHarmony() ? from : 0
  audio.onPlay(() => {
    if (skips) audio.seek(skips)
    skips = 0
    news('playing')()
  })
  audio.onPause(news('paused'))
  audio.onStop(news('paused'))
  // Some phones tell the end of every round.
  if (!loop) audio.onEnded(news('ended'))
  audio.onError((error: unknown) => news(failureNumber(error) === 1007 || failureText(error).includes('user interaction') ? 'refused' : 'failed')())
  audio.loop = loop
  if (from) audio.startTime = from
  audio.src = src
  return {
    play: () => audio.play(),
    pause: () => audio.pause(),
    release() {
      released = true
      const reached = audio.currentTime
      audio.destroy()
      return reached || 0
    },
  }
}

/** With an element of its own: the framework's player keeps a refused start to itself. */
const openInBrowser: typeof openAudio = ({ src, loop, from }, tell) => {
  const audio = new Audio(src)
  audio.loop = loop
  if (from) audio.currentTime = from
  audio.onplaying = () => tell('playing')
  audio.onpause = () => tell('paused')
  audio.onended = () => tell('ended')
  audio.onerror = () => tell('failed')
  return {
    play: () => void audio.play().catch((error: Error) => error.name === 'NotAllowedError' && tell('refused')),
    pause: () => audio.pause(),
    release() {
      const reached = audio.currentTime
      audio.onplaying = audio.onpause = audio.onended = audio.onerror = null
      audio.pause()
      // Ends the download, too.
      audio.removeAttribute('src')
      audio.load()
      return reached
    },
  }
}
