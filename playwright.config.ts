import { defineConfig } from '@playwright/test'
import { findChromium } from './scripts/chromium.mjs'

// Tests run against a server of their own, or against the one that APP_URL names.
const port = process.env.APP_PORT ??= String(20_000 + process.pid % 20_000)
const address = process.env.APP_URL ?? `http://localhost:${port}`

export default defineConfig({
  testDir: 'test/browser',
  testMatch: '*.test.ts',
  outputDir: 'dist/test-results',
  fullyParallel: true,
  forbidOnly: Boolean(process.env.CI),
  // For a whole journey: each of its steps has a limit of its own, and a long one adds up on a busy machine.
  timeout: 180_000,
  // A machine that is busy with something else can miss a time limit; what fails twice is a fault.
  retries: 1,
  // Only what fails takes so long: on a busy machine the first page alone may need ten seconds.
  expect: { timeout: 20_000 },
  reporter: 'list',
  use: {
    baseURL: address,
    viewport: { width: 390, height: 844 },
    hasTouch: true,
    isMobile: true,
    locale: 'zh-CN',
    timezoneId: 'Asia/Shanghai',
    actionTimeout: 20_000,
    screenshot: 'only-on-failure',
    launchOptions: { executablePath: findChromium() },
  },
  webServer: process.env.APP_URL
    ? undefined
    : {
        command: `npx vite preview --outDir dist/build/h5 --port ${port} --strictPort`,
        url: address,
        stdout: 'ignore',
      },
})
