import { existsSync } from 'node:fs'

/** A setting, else the machine's own Chromium; without either, Playwright's download is used. */
export const executablePath =
  process.env.CHROMIUM ??
  [
    '/usr/bin/chromium',
    '/usr/bin/chromium-browser',
    '/usr/bin/google-chrome',
    '/Applications/Google Chrome.app/Contents/MacOS/Google Chrome',
  ].find(existsSync)
