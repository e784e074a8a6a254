/** Makes sure that the browser tests have a browser and a Chinese font, before any other test runs. */
import { spawnSync } from 'node:child_process'
import { existsSync } from 'node:fs'
import { chromium } from '@playwright/test'
import { findChromium } from './chromium'

const mayInstallPackages = process.getuid?.() === 0 && existsSync('/usr/bin/apt-get')

if (!(await browserStarts())) {
  if (process.env.CHROMIUM) stop(`CHROMIUM=${process.env.CHROMIUM} is no browser that starts.`)
  announce('Downloading Chromium (200 MB)')
  run('npx playwright install --no-shell chromium')
  if (mayInstallPackages && !(await browserStarts())) {
    // Playwright's browser may only lack libraries.
    if (existsSync(chromium.executablePath())) {
      announce('Installing the libraries for Chromium')
      run('npx playwright install-deps chromium')
    } else installPackages('chromium')
  }
  if (!(await browserStarts())) stop('Install Chromium or Chrome for the browser tests.')
}
if (!hasChineseFont()) {
  if (mayInstallPackages) installPackages('fontconfig fonts-noto-cjk')
  if (!hasChineseFont()) stop('Install a Chinese font for the browser tests, for example the package fonts-noto-cjk.')
}

async function browserStarts() {
  try {
    const browser = await chromium.launch({ executablePath: findChromium() })
    await browser.close()
    return true
  } catch {
    return false
  }
}

/** Only Linux comes without Chinese fonts. */
function hasChineseFont() {
  return process.platform !== 'linux' || run('fc-list :lang=zh') !== ''
}

function installPackages(names: string) {
  announce(`Installing ${names}`)
  run(`apt-get update && apt-get install -y --no-install-recommends ${names}`)
}

/** Returns the output. Failures show in the check that follows. */
function run(command: string) {
  const env = { ...process.env, DEBIAN_FRONTEND: 'noninteractive', PLAYWRIGHT_DOWNLOAD_CONNECTION_TIMEOUT: '10000' }
  return spawnSync(command, { shell: true, encoding: 'utf8', env, stdio: ['ignore', 'pipe', 'ignore'] }).stdout
}

function announce(step: string) {
  console.log(`${step}. This may take a few minutes.`)
}

function stop(reason: string): never {
  console.error(reason)
  process.exit(1)
}
