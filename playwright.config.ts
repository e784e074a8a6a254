import { defineConfig } from '@playwright/test'
import { executablePath } from './tests/chromium.ts'
import type { PhoneOptions } from './tests/app.ts'

/** A quarter of this machine's speed, and replies that take 0.2 to 1.5 s and overtake each other. */
const isSlow = !!process.env.SLOW

/** A phone with the built app, so run `vite build` first. */
export default defineConfig<PhoneOptions>({
  testDir: 'tests',
  testMatch: '*.test.ts',
  fullyParallel: true,
  workers: 4,
  timeout: isSlow ? 240_000 : 60_000,
  expect: { timeout: isSlow ? 30_000 : 10_000 },
  // Replies can be slow on a busy machine.
  retries: 1,
  reporter: [['list'], ['./tests/requests.ts']],
  use: {
    // A missing button fails here, not only at the end of the test's time.
    actionTimeout: 30_000,
    isSlow,
    viewport: { width: 390, height: 844 },
    isMobile: true,
    hasTouch: true,
    locale: 'zh-CN',
    permissions: ['notifications', 'geolocation', 'microphone'],
    geolocation: { latitude: 22.54, longitude: 114.05 },
    screenshot: 'only-on-failure',
    trace: 'retain-on-failure',
    contextOptions: { reducedMotion: 'reduce' },
    // The fake microphone beeps once a second.
    launchOptions: { executablePath, args: ['--use-fake-device-for-media-stream'] },
  },
})
