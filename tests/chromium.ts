import { existsSync } from 'node:fs'
import { chromium } from '@playwright/test'

/** Returns the path of the browser for the tests: a setting, an installed Chromium or Chrome, or Playwright's download. */
export const findChromium = () =>
  process.env.CHROMIUM ||
  [
    '/usr/bin/chromium',
    '/usr/bin/chromium-browser',
    '/usr/bin/google-chrome',
    '/Applications/Google Chrome.app/Contents/MacOS/Google Chrome',
    'C:\\Program Files\\Google\\Chrome\\Application\\chrome.exe',
  ].find(existsSync) ||
  chromium.executablePath()

/** The browser that is installed when the tests start. */
export const executablePath = findChromium()
