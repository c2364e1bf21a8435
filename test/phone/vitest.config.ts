import { defineConfig } from 'vitest/config'

/** The phone build, run as a phone runs it: `uni build -p app` first. */
export default defineConfig({
  test: {
    include: ['test/phone/*.test.ts'],
    env: { TZ: 'Asia/Shanghai' },
    // A busy machine is no fault.
    testTimeout: 30_000,
  },
})
