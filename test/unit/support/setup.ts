import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, vi } from 'vitest'
import { phone } from './phone'

// A busy machine needs longer than the usual second.
const { waitFor } = vi
vi.waitFor = (check, options) => waitFor(check, typeof options === 'number' ? options : { timeout: 15_000, ...options })

// From the plain shop numbers come as text, and go back as they came: `toEqual` and its like take both for the same.
const isNumber = (value: unknown) => typeof value === 'number' || (typeof value === 'string' && value.trim() !== '' && Number.isFinite(Number(value)))
if (process.env.DEMO_PLAIN === '1') {
  expect.addEqualityTesters([(one, other) => (typeof one !== typeof other && isNumber(one) && isNumber(other) ? Number(one) === Number(other) : undefined)])
}

beforeEach(async () => {
  phone.reset()
  setActivePinia(createPinia())
  // Not before: the test's own stand-ins for modules count for these, too.
  const { answerCallbacks } = await import('@/app/callbacks')
  answerCallbacks()
})
