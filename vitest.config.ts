import { fileURLToPath, URL } from 'node:url'
import { defineConfig } from 'vitest/config'

const here = (path: string) => fileURLToPath(new URL(path, import.meta.url))

export default defineConfig({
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
  },
})
