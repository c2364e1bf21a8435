import { createPinia, setActivePinia } from 'pinia'
import { beforeEach } from 'vitest'
import { phone } from './phone'

beforeEach(async () => {
  phone.reset()
  setActivePinia(createPinia())
  // Not before: the test's own stand-ins for modules count for these, too.
  const { answerCallbacks } = await import('@/app/callbacks')
  answerCallbacks()
})
