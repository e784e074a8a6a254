import { existsSync } from 'node:fs'

/** A setting, or the machine's own Chromium. Without either, Playwright uses its download. */
export const executablePath =
  process.env.CHROMIUM ??
  [
    '/usr/bin/chromium',
    '/usr/bin/chromium-browser',
    '/usr/bin/google-chrome',
    '/Applications/Google Chrome.app/Contents/MacOS/Google Chrome',
  ].find(existsSync)
