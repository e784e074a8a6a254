/*
 * Measures the list of follow-ups with 600 cards loaded: opening one, opening the form for a new
 * one, and scrolling. A route enlarges the page size before the list opens, so one request brings
 * the whole list. The page is slowed only after the last card is attached, which keeps loading out
 * of the figures.
 */
import { best, IDLE, results, signedInPage } from './phone'
import { slowPhone } from './slowPhone'

const LIST = '[data-window=record_list_win]'
const CARDS = `${LIST} .follow-up`
const DETAIL = '[data-window=record_detail_win]'
const FORM = '[data-window=record_add_win]'
/** All follow-ups of the sample back-end. */
const COUNT = 600

/** Opens a follow-up and the form for a new one, and scrolls through all of them. */
export default async function followUps() {
  const page = await signedInPage()
  await page.waitForTimeout(IDLE)
  // Returns all follow-ups at once instead of 60 pages.
  await page.route('**/Api/routineFollowUpRecord/queryPage', (route) =>
    route.continue({ postData: { ...route.request().postDataJSON(), rows: COUNT } }),
  )
  await page.evaluate(() => window.host.openWin({ name: 'record_list_win' }))
  await page
    .locator(CARDS)
    .nth(COUNT - 1)
    .waitFor({ state: 'attached' })
  const phone = await slowPhone(page)

  // Taps the first match of the button and times it until the content is painted in the given
  // window. It then goes back and waits until the window is gone, because the next run looks for
  // the same content and needs the list uncovered.
  const opened = async (button: string, win: string, content: string) => {
    const ms = await phone.tapToPaint(page.locator(button).first(), `${win} ${content}`)
    await page.waitForTimeout(500)
    await page.locator(win).getByLabel('返回').tap()
    await page.locator(win).waitFor({ state: 'detached' })
    return ms
  }
  results['from a tap on a follow-up until it is painted, ms'] = {
    app: await best(() => opened(`${CARDS} .text`, DETAIL, '.record-fields')),
    limit: 100,
  }
  results['from a tap on "新增" until the form of a follow-up is painted, ms'] = {
    app: await best(() => opened(`${LIST} .actions button`, FORM, '.form-field')),
    limit: 150,
  }
  results['longest task while 600 follow-ups scroll, ms'] = {
    app: await best(phone.longestTaskOfScroll),
    limit: 50,
  }
  await page.close()
}
