import { chromium, type BrowserContext, type Page } from '@playwright/test'
import { signIn, startServer } from '../app'
import { executablePath } from '../chromium'
import { setClock } from '../clock'

export const server = startServer()
export const browser = await chromium.launch({ executablePath })
/** A phone with an empty cache. `storageState` restores the session of another one. */
export async function newPhone(storageState?: Awaited<ReturnType<BrowserContext['storageState']>>) {
  const context = await browser.newContext({
    baseURL: server.url,
    viewport: { width: 390, height: 844 },
    deviceScaleFactor: 2,
    isMobile: true,
    hasTouch: true,
    locale: 'zh-CN',
    permissions: ['notifications', 'geolocation'],
    storageState,
  })
  // The compiled functions that run in a page call this helper.
  await context.addInitScript('globalThis.__name = (fn) => fn')
  await setClock(context)
  return context
}
export const phone = await newPhone()

let signedIn = false

/** A page with a signed-in user. Later pages reuse the session. */
export async function signedInPage() {
  const page = await phone.newPage()
  await (signedIn ? page.goto('/') : signIn(page))
  signedIn = true
  return page
}

/** The figures of the app and of the plain HTML page, and the app's limit. */
interface Figures {
  app: number
  plain?: number
  limit?: number
}
export const results: Record<string, Figures> = {}

async function repeated(measure: () => Promise<number>, runs: number) {
  const figures: number[] = []
  while (figures.length < runs) figures.push(await measure())
  return figures.sort((a, b) => a - b)
}
export const best = async (measure: () => Promise<number>, runs = 5) => (await repeated(measure, runs))[0]
export const median = (figures: number[]) => figures.toSorted((a, b) => a - b)[figures.length >> 1]
/** The median, for what users wait for. */
export const usual = async (measure: () => Promise<number>, runs = 7) => median(await repeated(measure, runs))

export const VIEWPORT = '<meta name="viewport" content="width=device-width">'

export async function plainPage(html: string) {
  const page = await phone.newPage()
  await page.setContent(VIEWPORT + html)
  return page
}

/** Returns the content of a page as HTML, with the styles it uses. */
export const copyOf = (page: Page) =>
  page.evaluate(() => {
    const styles = [...document.styleSheets]
      .flatMap(({ cssRules }) => [...cssRules])
      .filter((rule) => rule instanceof CSSStyleRule && document.querySelector(`:is(${rule.selectorText})`))
    return `<style>${styles.map(({ cssText }) => cssText).join('\n')}</style>${document.body.innerHTML}`
  })

/** Long enough for everything that the app loads in idle time after its start. */
export const IDLE = 10_000

export const answer = (data: unknown) => ({ json: { code: 200, data } })
