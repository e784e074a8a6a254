/*
 * Measures the app's start, its idle time and the opening of a window, and stores each figure in
 * results beside that of a plain copy of the same page, with a limit. The sign-in measurement uses
 * a page of its own. The idle one hands its signed-in page on to the window test, so their order
 * matters, and that page is closed at the end.
 */
import { gzipSync } from 'node:zlib'
import type { Page, Response } from '@playwright/test'
import { best, copyOf, IDLE, phone, plainPage, results, signedInPage } from './phone'
import { slowPhone } from './slowPhone'

async function firstScreen() {
  const page = await phone.newPage()
  const files: Response[] = []
  // Listens before the page is requested, because responses that arrive earlier would be missing
  // from the sum.
  page.on('response', (response) => {
    if (/\.(js|css)$/.test(response.url())) files.push(response)
  })
  await page.goto('/')
  await page.getByLabel('账号', { exact: true }).fill('a')
  // The list of files is read once the field has accepted input, so scripts that arrive later do
  // not count.
  const packed = (await Promise.all(files.map((file) => file.body()))).map((body) => gzipSync(body).length)
  results['scripts and styles until the sign-in page can be typed into, KB gzip'] = {
    app: packed.reduce((sum, size) => sum + size) / 1024,
    plain: gzipSync(await copyOf(page)).length / 1024,
    limit: 100,
  }
  await page.close()
}

async function idling() {
  const page = await signedInPage()
  const { longestTask } = await slowPhone(page)
  const plain = await slowPhone(await plainPage(await copyOf(page)))
  results['longest task while idle after the sign-in, ms'] = {
    app: await longestTask(() => page.waitForTimeout(IDLE)),
    plain: await plain.longestTask(() => page.waitForTimeout(IDLE)),
    limit: 50,
  }
  return page
}

const LIST = '[data-window=customer_list_win]'
/**
 * Matches content inside the frame, so an empty window does not end the measurement.
 */
const IN_FRAME = `${LIST} .frame > *`

/** The business menu opens a list whose code has been loaded already. */
async function opening(page: Page) {
  const { tapToPaint } = await slowPhone(page)
  const entry = (menu: Page) => menu.getByRole('button', { name: '客户', exact: true }).first()
  const openMenu = async () => {
    await page.getByRole('button', { name: '协同' }).tap()
    await page.waitForTimeout(600)
  }
  const open = async () => {
    await openMenu()
    const ms = await tapToPaint(entry(page), IN_FRAME)
    await page.waitForTimeout(1000)
    await page.locator(LIST).getByLabel('返回').tap()
    // The paint is detected by looking for the element, so an old window still in the document
    // would end the next measurement at once.
    await page.locator(LIST).waitFor({ state: 'detached' })
    return ms
  }
  // The time of this first opening is dropped, since it may include loading the list's code.
  await open()
  const ms = await best(open)

  await openMenu()
  // Copied with the menu open but before the list exists, so the copy has the button to tap and no
  // window yet.
  const menu = await plainPage(await copyOf(page))
  await entry(page).tap()
  await page.locator(IN_FRAME).first().waitFor()
  // Hands the copy the app's finished window as markup, which a click inserts. The listener stays,
  // so another tap inserts it again; hence the removal after a measurement.
  await menu.evaluate(
    (list) =>
      addEventListener('click', () => document.querySelector('.host-windows')!.insertAdjacentHTML('beforeend', list)),
    await page.locator(LIST).evaluate((list) => list.outerHTML),
  )
  const plain = await slowPhone(menu)
  results['from a tap until the window and its frame are painted, ms'] = {
    app: ms,
    limit: 50,
    plain: await best(async () => {
      const ms = await plain.tapToPaint(entry(menu), IN_FRAME)
      await menu.locator(LIST).evaluate((list) => list.remove())
      return ms
    }),
  }
}

/** The sign-in page, the idle app, and the first window. */
export default async function shell() {
  await firstScreen()
  const page = await idling()
  await opening(page)
  await page.close()
}
