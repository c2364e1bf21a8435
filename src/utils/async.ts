import { readonly, ref, watch, type Ref } from 'vue'

/** Drops late answers: take a ticket before asking, and act on the answer only while the ticket is the latest. */
export function createTicket() {
  let latest = 0
  return {
    take() {
      const mine = ++latest
      return () => mine === latest
    },
  }
}

const flights = new Map<string, Promise<unknown>>()

/** Callers that come while a run with this key is under way share it. */
export function singleFlight<T>(key: string, run: () => Promise<T>): Promise<T> {
  const open = flights.get(key)
  if (open) return open as Promise<T>
  const flight = (async () => run())().finally(() => flights.delete(key))
  flights.set(key, flight)
  return flight
}

/** The promise's outcome, or the fallback when it takes longer. */
export function withDeadline<T, F>(promise: Promise<T>, ms: number, fallback: F): Promise<T | F> {
  return new Promise((resolve, reject) => {
    const timer = setTimeout(() => resolve(fallback), ms)
    promise.then(resolve, reject).finally(() => clearTimeout(timer))
  })
}

export interface Busy {
  readonly busy: Readonly<Ref<boolean>>
  /** Runs the work, or does nothing while earlier work is under way. A failure passes on. */
  run<T>(work: () => T | Promise<T>): Promise<T | undefined>
}

export function createBusy(): Busy {
  const busy = ref(false)
  return {
    busy: readonly(busy),
    async run(work) {
      if (busy.value) return undefined
      busy.value = true
      try {
        return await work()
      } finally {
        busy.value = false
      }
    },
  }
}

/**
 * What has just happened, for the rest of the same tap: it may leave a field, which cuts what was typed there, before it
 * reaches a button.
 */
export function createJustNow(ms = 300) {
  let timer: ReturnType<typeof setTimeout> | undefined
  return {
    note() {
      clearTimeout(timer)
      timer = setTimeout(() => { timer = undefined }, ms)
    },
    happened: () => timer !== undefined,
  }
}

/** Done as soon as it isn't busy. */
export const untilIdle = (busy: Readonly<Ref<boolean>>) => new Promise<void>((resolve) => {
  if (!busy.value) return resolve()
  const stop = watch(busy, () => {
    stop()
    resolve()
  })
})
