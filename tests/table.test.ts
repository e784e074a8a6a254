/*
 * Checks the shared table in three lists: headings that stay put while rows load, column widths
 * and order that outlast a reload, and the pull that reloads. Positions are measured in the
 * browser and compared before and after a gesture. Where saving or reloading matters, the posted
 * requests are recorded and examined as well.
 */
import type { Locator, Page } from '@playwright/test'
import { drag, expect, openWin, posted, test, wait, window } from './app.ts'
import { hold } from './connection.ts'

const table = (page: Page, list: string) => window(page, list).getByRole('table')
const heading = (list: Locator, name: string) => list.getByRole('columnheader', { name })
/**
 * The element must be visible, as boundingBox otherwise gives null.
 */
const boxOf = async (element: Locator) => (await element.boundingBox())!

test('headings and titles stay visible, and further rows load before the end', async ({ app: page }) => {
  await openWin(page, 'customer_list_win')
  const list = table(page, 'customer_list_win')
  const body = window(page, 'customer_list_win').locator('.bus-table .body')
  const title = heading(list, '公司名称')
  const before = await boxOf(title)

  // Scrolls 3000 pixels in all. What remains below is the full height less the part scrolled past
  // and the visible part: 2000 - 1000 - 600 leaves 400. It must exceed 100 again before the next
  // step, so rows have to arrive ahead of the end.
  for (let pages = 0; pages < 6; pages++) {
    await body.evaluate((body) => body.scrollBy(0, 500))
    await expect
      .poll(() => body.evaluate((body) => body.scrollHeight - body.scrollTop - body.clientHeight))
      .toBeGreaterThan(100)
  }
  // The full width is more than can be scrolled, so the browser stops at the right end.
  await body.evaluate((body) => body.scrollBy(body.scrollWidth, 0))
  await expect(heading(list, '创建时间')).toBeInViewport()
  // After scrolling both down and sideways, this heading has moved in neither direction.
  expect(await boxOf(title)).toEqual(before)
  const names = await list.locator('[role=cell].title').allInnerTexts()
  expect(new Set(names).size).toBe(names.length)
  // Limits how many rows are in the document at once, despite the long scroll.
  expect(names.length).toBeLessThan(40)
})

test.describe('a user with custom columns', () => {
  test.use({ account: 'sales' })
  test('finds their order and widths unchanged', async ({ app: page, context }) => {
    const names = () => table(page, 'product_list_win').getByRole('columnheader').allInnerTexts()
    const widths = async () => {
      const list = table(page, 'product_list_win')
      // Rounded, because measured widths can have fractions.
      return Promise.all(
        ['产品型号', '产品类别'].map(async (name) => Math.round((await boxOf(heading(list, name))).width)),
      )
    }
    await openWin(page, 'product_list_win')
    const [model, category] = await widths()
    const saves = posted(page, 'updateShowField')
    const release = await hold(context, 'Api/userConf/updateShowField')
    const first = await boxOf(heading(table(page, 'product_list_win'), '产品型号'))
    // For a width of 120 these taps fall at 20, 90 and 117, the last where the drags below take
    // hold. None may change a width or cause a save.
    for (const x of [20, first.width - 30, first.width - 3]) await page.touchscreen.tap(first.x + x, first.y + 20)
    for (const [name, by] of [
      ['产品型号', 40],
      ['产品类别', 25],
    ] as const) {
      // Measured in each round, since widening one column can move the next.
      const { x, y, width } = await boxOf(heading(table(page, 'product_list_win'), name))
      await drag(page, [x + width - 3, y + 20], [x + width - 3 + by, y + 20])
    }
    const wider = [model + 40, category + 25]
    expect(await widths()).toEqual(wider)

    // The order and the widths are saved together, and after the widths that are still under way.
    await window(page, 'product_list_win').getByRole('button', { name: '设置列' }).click()
    const panel = page.locator('[data-page=change_columns_win]')
    await panel.getByRole('button', { name: '重置' }).click()
    // Read after the reset but before it is confirmed. The order must differ afterwards, so a
    // reset takes effect only with 确定.
    const before = await names()
    await panel.getByRole('button', { name: '确定' }).click()
    release()
    await expect(panel).toHaveCount(0)
    // One save for each of the two drags and one for the panel.
    expect(saves).toHaveLength(3)
    const ordered = await names()
    expect(ordered).not.toEqual(before)

    await page.reload()
    await openWin(page, 'product_list_win')
    await expect(heading(table(page, 'product_list_win'), '产品型号')).toBeVisible()
    // The reset changed the order but left the widths as dragged.
    expect(await widths()).toEqual(wider)
    expect(await names()).toEqual(ordered)
  })
})

test('pulling rows down reloads them; swiping sideways does not', async ({ app: page }) => {
  await openWin(page, 'wiki_list_win')
  // The first rows must be there before recording starts, or their own request for page 1 would
  // count as a reload.
  await expect(table(page, 'wiki_list_win').getByRole('cell').first()).toBeVisible()
  const requests = posted(page, 'Api/wiki/queryList')
  const pages = () => requests.map((request) => request.page)
  // Moves 150 pixels sideways but only 60 down, so it counts as a swipe. The later drag moves 4
  // sideways and 250 down.
  await drag(page, [200, 400], [50, 460])
  await wait(page, 300)
  expect(pages()).not.toContain(1)
  await drag(page, [200, 300], [204, 550])
  await expect.poll(pages).toContain(1)
})
