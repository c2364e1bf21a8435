import { createPinia, setActivePinia } from 'pinia'
import { beforeEach } from 'vitest'
import { phone } from './phone'

beforeEach(() => {
  phone.reset()
  setActivePinia(createPinia())
})
