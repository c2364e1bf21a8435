import { inBrowser } from './build'

interface Early { ask: string; answer: Promise<unknown> }

/** For so long after the start an answer is as good as a new one. */
const FRESH_MS = 15_000

/** The answer to a request that the browser's start page sent for a guest while the app's code was still on its way (startScript.ts), once. */
export function takeEarly(ask: string): Promise<unknown> | undefined {
  if (!inBrowser()) return
  const start = globalThis as { early?: Early }
  if (start.early?.ask !== ask || performance.now() > FRESH_MS) return
  const { answer } = start.early
  delete start.early
  return answer
}
