import { defineConfig } from '@playwright/test'
import { executablePath } from './tests/chromium.ts'

const PORT = Number(process.env.TEST_PORT) || 8199

/** A phone, with the built app and the sample back-end it talks to. */
export default defineConfig({
  testDir: 'tests',
  testMatch: '*.test.ts',
  fullyParallel: true,
  workers: 4,
  timeout: 30_000,
  reporter: [['list']],
  webServer: { command: 'tsx server/main.ts', url: `http://localhost:${PORT}`, env: { PORT: String(PORT) }, reuseExistingServer: false },
  use: {
    baseURL: `http://localhost:${PORT}`,
    viewport: { width: 390, height: 844 },
    isMobile: true,
    hasTouch: true,
    locale: 'zh-CN',
    permissions: ['notifications', 'geolocation'],
    geolocation: { latitude: 22.54, longitude: 114.05 },
    screenshot: 'only-on-failure',
    trace: 'retain-on-failure',
    contextOptions: { reducedMotion: 'reduce' },
    launchOptions: { executablePath },
  },
})
