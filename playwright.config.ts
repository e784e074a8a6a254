import { defineConfig } from '@playwright/test'
import { executablePath } from './tests/chromium.ts'

/** A phone. The app it shows is the built one: `vite build` comes first. */
export default defineConfig({
  testDir: 'tests',
  testMatch: '*.test.ts',
  fullyParallel: true,
  workers: 4,
  // A busy machine answers late. What fails twice has found something.
  timeout: 60_000,
  expect: { timeout: 10_000 },
  retries: 1,
  reporter: [['list'], ['./tests/requests.ts']],
  use: {
    viewport: { width: 390, height: 844 },
    isMobile: true,
    hasTouch: true,
    locale: 'zh-CN',
    permissions: ['notifications', 'geolocation', 'microphone'],
    geolocation: { latitude: 22.54, longitude: 114.05 },
    screenshot: 'only-on-failure',
    trace: 'retain-on-failure',
    contextOptions: { reducedMotion: 'reduce' },
    // The microphone hears a beep every second.
    launchOptions: { executablePath, args: ['--use-fake-device-for-media-stream'] },
  },
})
