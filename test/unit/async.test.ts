/*
 * Checks the helpers for overlapping async work with short real timers: which call is the latest,
 * who shares a run, how long to wait and what is dropped.
 */
import { expect, it, vi } from 'vitest'
import { createBusy, createTicket, singleFlight, withDeadline } from '@/utils/async'

const after = <T>(ms: number, value: T) => new Promise<T>(resolve => setTimeout(() => resolve(value), ms))

it('tells the latest ticket from the ones before', () => {
  const tickets = createTicket()
  const first = tickets.take()
  expect(first()).toBe(true)
  const second = tickets.take()
  expect([first(), second()]).toEqual([false, true])
})

it('lets callers share a run, and starts anew once it has ended or failed', async () => {
  const run = vi.fn(() => after(5, 'done'))
  // Three calls under two keys: both for 'a' get the result of one run and 'b' has its own, which
  // makes two runs.
  expect(await Promise.all([singleFlight('a', run), singleFlight('a', run), singleFlight('b', run)])).toEqual(Array(3).fill('done'))
  expect(run).toHaveBeenCalledTimes(2)
  // A synchronous throw has to come out as a rejection and free the key, or the next call for 'a'
  // would not run.
  await expect(singleFlight('a', () => { throw new Error('broken') })).rejects.toThrow('broken')
  expect(await singleFlight('a', run)).toBe('done')
})

it('waits for the outcome up to the deadline', async () => {
  expect(await withDeadline(after(1, 'answer'), 50, 'none')).toBe('answer')
  expect(await withDeadline(after(50, 'answer'), 1, 'none')).toBe('none')
  // The fallback stands for lateness alone; a failure before the deadline is passed on.
  await expect(withDeadline(Promise.reject(new Error('refused')), 50, 'none')).rejects.toThrow('refused')
})

it('drops calls while one is under way, and is free again after a failure', async () => {
  const { busy, run } = createBusy()
  const first = run(() => after(5, 1))
  // The elements are evaluated in order: busy is read during the first run, the second call is
  // dropped with undefined, and busy is read again after the first has ended.
  expect([busy.value, await run(() => 2), await first, busy.value]).toEqual([true, undefined, 1, false])
  await expect(run(() => Promise.reject(new Error('refused')))).rejects.toThrow('refused')
  expect(await run(() => 3)).toBe(3)
})
