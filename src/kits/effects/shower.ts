import { onUnmounted, shallowRef } from 'vue'

interface Flight {
  id: number
  /** Seconds to wait, from the moment at which it was planned. */
  delay: number
  start: number
  end: number
}

/**
 * Things that fly over the page in numbers: some more every so many milliseconds, each for its own `seconds`.
 * All of a run are handed over at once, and styles let them wait and fly.
 */
export function useShower<Thing extends { seconds: number }>(every: number, more: () => Thing[]) {
  const flying = shallowRef<(Thing & Flight)[]>([])
  let count = 0
  let timer: ReturnType<typeof setTimeout> | undefined

  /** What is in the air stays there; what would have come later gives way to the new run. */
  function run(duration: number) {
    const now = Date.now()
    const things = flying.value.filter(({ start, end }) => start <= now && end > now)
    for (let wait = 0; wait < duration; wait += every) {
      const start = now + wait
      things.push(...more().map(thing => ({ ...thing, id: ++count, delay: wait / 1000, start, end: start + thing.seconds * 1000 })))
    }
    flying.value = things
    clearTimeout(timer)
    if (things.length) timer = setTimeout(() => { flying.value = [] }, Math.max(...things.map(({ end }) => end)) - now)
  }
  onUnmounted(() => clearTimeout(timer))
  return { flying, run, stop: () => run(0) }
}
