import { fileURLToPath, URL } from 'node:url'
import { defineConfig } from 'vitest/config'

const here = (path: string) => fileURLToPath(new URL(path, import.meta.url))

export default defineConfig({
  // Nothing is drawn here: a screen that rules lead to is an empty one.
  plugins: [{ name: 'no-screens', enforce: 'pre', load: id => (/\.vue($|\?)/.test(id) ? 'export default {}' : undefined) }],
  resolve: {
    alias: {
      '@dcloudio/uni-app': here('test/unit/support/framework.ts'),
      '@': here('src'),
    },
  },
  test: {
    include: ['test/unit/**/*.test.ts'],
    setupFiles: ['test/unit/support/setup.ts'],
    // Dates that the app shows are the member's own.
    env: { TZ: 'Asia/Shanghai' },
    // A busy machine is no fault.
    testTimeout: 30_000,
  },
})
