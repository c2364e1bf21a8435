import { onUnmounted, ref, watch } from 'vue'
import { usePageShown } from '@/hooks/usePageShown'
import { openAudio, type AudioNews, type AudioPlayer } from '@/platform/audio'

/** How often a sound that can't be had is asked for again, and after how many milliseconds. */
const MORE_TRIES = 3
const RETRY = 1000
/** The page comes first. */
const SOON = 300

/** Music of a page. It pauses while the page isn't seen, and `playing` is true only while it sounds. */
export function useMusic(music: { src: string; loop: boolean; autoplay: boolean }) {
  const shown = usePageShown()
  const playing = ref(false)
  /** Somebody asked for music and nobody has paused it. */
  let wanted = false
  let tries = 0
  let reached = 0
  let player: AudioPlayer | undefined
  let timer: ReturnType<typeof setTimeout> | undefined

  function start() {
    clearTimeout(timer)
    if (!music.src || !shown.value) return
    player ??= openAudio({ src: music.src, loop: music.loop, from: reached }, hear)
    player.play()
  }
  function release() {
    clearTimeout(timer)
    reached = player?.release() || reached
    player = undefined
    playing.value = false
  }
  function hear(news: AudioNews) {
    playing.value = news === 'playing' && wanted
    // The member was faster than the sound.
    if (news === 'playing' && !wanted) player?.pause()
    if (news === 'ended') wanted = false
    if (news !== 'failed') return
    release()
    wanted = wanted && tries-- > 0
    if (wanted) timer = setTimeout(start, RETRY)
  }
  function want(wait = 0) {
    wanted = true
    tries = MORE_TRIES
    clearTimeout(timer)
    if (wait) timer = setTimeout(start, wait)
    else start()
  }

  const play = () => { if (music.src) want() }
  function pause() {
    wanted = false
    clearTimeout(timer)
    player?.pause()
    playing.value = false
  }

  watch(() => music.autoplay, (autoplay) => { if (autoplay && music.src && !playing.value) want(SOON) }, { immediate: true })
  watch(() => music.src, () => {
    release()
    reached = 0
    if (wanted) want()
  })
  watch(shown, (now) => {
    if (!now) release()
    else if (wanted) want(SOON)
  }, { flush: 'sync' })
  onUnmounted(release)

  return { playing, play, pause, toggle: () => (playing.value ? pause() : play()) }
}
