/*
 * Drives the forecast lists and the outsourcing return plan through the real menus, so each test
 * starts from the home page and ends at assertions on table rows and headings. The helpers share
 * one idea: a button carries the current state in its name, so the next step must be given the
 * name that is on screen at that moment. Columns outside the visible part of the table are not in
 * the document, which is why reading amounts means scrolling sideways. Switching the kind of list
 * is the recurring step, and the tests pin down what survives it: filter, search text or neither.
 */
import type { Page } from '@playwright/test'
import { expect, rows, search, test, window } from './app.ts'
import { holdReply } from './connection.ts'

/** Opens a list from the business menu, entry by entry. */
async function openFromMenu(page: Page, menu: '协同' | '业务菜单', ...entries: string[]) {
  // The match is exact because one entry can be the beginning of another: 委外生产 would also match
  // 委外生产查询, and a click on two matches fails.
  for (const name of [menu, ...entries]) await page.getByRole('button', { name, exact: true }).click()
  // The first entry disappears with the menu, so later steps do not hit a menu button instead of
  // the list.
  await expect(page.getByRole('button', { name: entries[0], exact: true })).toHaveCount(0)
}

async function filter(page: Page, ...options: string[]) {
  await page.getByRole('button', { name: /^筛选/ }).click()
  for (const name of options) await page.getByRole('button', { name, exact: true }).click()
  await page.getByRole('button', { name: '确定' }).click()
}
async function chooseKind(page: Page, from: string, to: string) {
  // The button is found by the kind that is shown now, so a chain of calls must pass the previous
  // target as the next source.
  await page.getByRole('button', { name: from }).click()
  await page.getByRole('menuitemradio', { name: to }).click()
}

/** Returns the values of the first row in the columns with this heading. Only visible columns are rendered. */
async function amounts(page: Page, heading: string) {
  const table = page.getByRole('table')
  const scrollTo = (left: number) =>
    page.locator('.bus-table .body').evaluate((body, left) => body.scrollTo(left, 0), left)
  // Positions are collected once, before any scrolling, and later serve as the key that links a
  // heading to the cell below it. The heading is compared by its end, so a text in front of it,
  // such as a month, does no harm.
  const places = await table
    .getByRole('columnheader')
    .evaluateAll(
      (cells, heading) =>
        cells.filter((cell) => cell.textContent?.endsWith(heading)).map((cell) => (cell as HTMLElement).offsetLeft),
      heading,
    )
  const shown: number[] = []
  for (const place of places) {
    // Leaves 200 px to the left of the column; a negative result for the first columns is clamped
    // to 0 by the browser.
    await scrollTo(place - 200)
    const read = () =>
      rows(page)
        .first()
        .getByRole('cell')
        .evaluateAll(
          (cells, place) => cells.find((cell) => (cell as HTMLElement).offsetLeft === place)?.textContent ?? '',
          place,
        )
    // A cell that is not rendered yet reads as an empty string, which Number would turn into 0, so
    // the value is taken only after text has appeared.
    await expect.poll(read).not.toBe('')
    shown.push(Number((await read()).replaceAll(',', '')))
  }
  await scrollTo(0)
  return shown
}

test('a forecast shows its totals for all users or one, and in another kind of list', async ({ app: page }) => {
  await openFromMenu(page, '协同', 'Forecast')
  await expect(rows(page).first()).toBeVisible()
  const months = await amounts(page, '数量')
  expect(months).toHaveLength(7)
  // The seventh column is the total: the first six amounts must add up to it.
  expect(months.slice(0, 6).reduce((sum, amount) => sum + amount)).toBe(months[6])

  await filter(page, '程越')
  await expect(rows(page).filter({ hasNotText: '程越' })).toHaveCount(0)
  await search(page).fill('YLY51')
  await expect(rows(page).filter({ hasNotText: 'YLY51' })).toHaveCount(0)

  await chooseKind(page, 'Froecast业务月度', 'Froecast业务年度')
  await expect(page.getByRole('columnheader', { name: '第一季度' })).toHaveCount(1)
  // Changing the kind clears the search text but keeps the filter for the user, which the next
  // line checks.
  await expect(search(page)).toHaveValue('')
  await expect(rows(page).filter({ hasNotText: '程越' })).toHaveCount(0)
  await page.getByRole('button', { name: '筛选（已启用）' }).click()
  await page.getByRole('button', { name: '重置' }).click()
  await expect(page.getByRole('button', { name: '全部', exact: true })).toHaveAttribute('aria-pressed', 'true')
  await page.getByRole('button', { name: '确定' }).click()
  await chooseKind(page, 'Froecast业务年度', 'Froecast汇总月度')
  await expect(page.getByRole('columnheader', { name: '业务' })).toHaveCount(0)
  await expect(rows(page).first()).toBeVisible()
  await chooseKind(page, 'Froecast汇总月度', 'Froecast汇总年度')
  await expect(page.getByRole('columnheader', { name: '第一季度' })).toHaveCount(1)
  await expect(rows(page).first()).toBeVisible()
})

test('columns change together with the rows, and cannot be arranged until then', async ({ app: page, context }) => {
  await openFromMenu(page, '协同', 'Forecast')
  const yearly = page.getByRole('columnheader', { name: '第一季度' })
  await expect(rows(page).first()).toBeVisible()
  // Waiting starts before the click, since a reply that came earlier would be missed.
  const columns = page.waitForResponse('**/Api/businessForecastYear/queryFieldConf?*')
  const found = await holdReply(context, 'Api/businessForecastYear/getList')
  await chooseKind(page, 'Froecast业务月度', 'Froecast业务年度')
  await columns
  await found.asked
  // The new columns have arrived, but the rows are still held back, so the old headings must stay.
  await expect(yearly).toHaveCount(0)
  for (const name of ['设置列', /^筛选/]) await expect(page.getByRole('button', { name })).toBeDisabled()
  found.arrive()
  await expect(yearly).toHaveCount(1)
  await expect(page.getByRole('button', { name: '设置列' })).toBeEnabled()
})

test.describe('a sales user', () => {
  test.use({ account: 'sales' })
  test('sees their own forecasts and only the permitted lists', async ({ app: page }) => {
    await openFromMenu(page, '协同', 'Forecast')
    await expect(rows(page).first()).toContainText('陆知遥')
    await page.getByRole('button', { name: 'Froecast业务月度' }).click()
    // An array compares number and order as well, so the two summary kinds must be absent.
    await expect(page.getByRole('menuitemradio')).toHaveText(['Froecast业务月度', 'Froecast业务年度'])
  })
})

test('the return plan has tabs by product, packager and order with their own columns, and keeps the search', async ({
  app: page,
}) => {
  await openFromMenu(page, '协同', '委外生产', '委外生产查询', '回货计划表')
  await expect(page.getByRole('columnheader', { name: '订单号' })).toHaveCount(0)
  const model = (await rows(page).first().getByRole('cell').first().textContent())!.trim()
  await search(page).fill(model)
  await expect(rows(page)).toHaveCount(1)
  await chooseKind(page, '回货计划表', '对应订单')
  await expect(page.getByRole('columnheader', { name: '订单号' })).toHaveCount(1)
  // Unlike in the forecast, the search text outlives the change of tab.
  await expect(search(page)).toHaveValue(model)
  await expect(rows(page).filter({ hasNotText: model })).toHaveCount(0)

  await openFromMenu(page, '业务菜单', '委外生产', '委外生产查询', '封装订单进度表')
  await expect(rows(page).first()).toContainText('FZ')
  await expect(window(page, 'tab_list_win').getByRole('button', { name: '封装订单进度表' })).toHaveCount(0)
})
