import { defineConfig } from '@playwright/test'
import { executablePath } from './tests/chromium.ts'
import type { PhoneOptions } from './tests/app.ts'

/** A phone with the built app, so run `vite build` first. */
export default defineConfig<PhoneOptions>({
  testDir: 'tests',
  testMatch: '*.test.ts',
  fullyParallel: true,
  workers: 4,
  timeout: 60_000,
  expect: { timeout: 10_000 },
  // Replies can be slow on a busy machine.
  retries: 1,
  reporter: [['list'], ['./tests/requests.ts']],
  // Some journeys are repeated on a phone that loses the first reply to every change. `LIFT=1` runs all tests like that,
  // except those tagged @online, which count requests or read replies.
  projects: process.env.LIFT
    ? [{ name: 'in a lift', grepInvert: /@online/, use: { losesReplies: true } }]
    : [{ name: 'phone' }, { name: 'in a lift', grep: /@lift/, use: { losesReplies: true } }],
  use: {
    // A missing button fails here, not only at the end of the test's time.
    actionTimeout: 30_000,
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
