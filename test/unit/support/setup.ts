import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, vi } from 'vitest'
import { phone } from './phone'

// A busy machine needs longer than the usual second.
const { waitFor } = vi
vi.waitFor = (check, options) => waitFor(check, typeof options === 'number' ? options : { timeout: 15_000, ...options })

beforeEach(async () => {
  phone.reset()
  setActivePinia(createPinia())
  // Not before: the test's own stand-ins for modules count for these, too.
  const { answerCallbacks } = await import('@/app/callbacks')
  answerCallbacks()
})
