/*
 * Follows one statistic from the list to its details, narrows it with filters, stops following it,
 * and then checks the list of followed charts. The steps build on each other: the last tap on the
 * star leaves the chart unfollowed, and the end of the test relies on that. Locators are evaluated
 * anew at each use, so the same row and star serve before and after every change.
 */
import { expect, test, wait, window } from './app.ts'

test('statistics can be filtered, followed and unfollowed', async ({ app: page }) => {
  await page.getByRole('button', { name: '协同' }).click()
  await page.getByRole('button', { name: '统计', exact: true }).click()
  await window(page, 'chart_list_win')
    .getByRole('button', { name: /客户行业分布/ })
    .click()
  const chart = window(page, 'chart_detail_win')
  const row = chart.getByRole('row', { name: '汽车电子' })
  // The unfiltered text is kept to prove that the first filter changes the figures.
  const all = await row.innerText()
  await expect(chart.locator('svg', { hasText: '汽车电子' })).toBeVisible()

  await chart.getByRole('button', { name: '筛选' }).click()
  await chart.getByRole('button', { name: '合作状态' }).click()
  await chart.getByRole('button', { name: '成交' }).click()
  await chart.getByRole('button', { name: '提交' }).click()
  await expect(row).not.toHaveText(all)
  await chart.getByRole('button', { name: '筛选（已启用）' }).click()
  await chart.getByRole('button', { name: '创建时间' }).click()
  await chart.getByRole('button', { name: '今天' }).click()
  await chart.getByRole('button', { name: '提交' }).click()
  // The earlier choice 成交 still applies, so both conditions together leave nothing.
  await expect(chart.getByText('暂无数据～')).toBeVisible()

  await chart.getByRole('button', { name: '筛选（已启用）' }).click()
  await chart.getByRole('button', { name: '创建时间' }).click()
  await chart.getByRole('button', { name: '自定义时间段' }).click()
  const period = window(page, 'filter_date_win')
  // The period runs from last year to this one, for example from 2024 to 2025, so that the row
  // returns whatever the current date is.
  const thisYear = new Date().getFullYear()
  await period.getByRole('button', { name: '开始时间' }).click()
  // The date picker is looked up in the page, not within the period window.
  await page.getByRole('button', { name: String(thisYear - 1) }).click()
  await page.getByRole('button', { name: '确认' }).click()
  await period.getByRole('button', { name: '结束时间' }).click()
  await page.getByRole('button', { name: String(thisYear) }).click()
  await page.getByRole('button', { name: '确认' }).click()
  await period.getByRole('button', { name: '提交' }).click()
  await chart.getByRole('button', { name: '提交' }).click()
  await expect(row).toBeVisible()

  const star = chart.getByRole('button', { name: '关注' })
  await expect(star).toHaveAttribute('aria-pressed', 'true')
  // The chart starts out followed, so three taps give false, true, false and leave it unfollowed.
  for (const isFollowed of ['false', 'true', 'false']) {
    await star.click()
    await expect(star).toHaveAttribute('aria-pressed', isFollowed)
  }
  await chart.getByRole('button', { name: '返回' }).click()
  await window(page, 'chart_list_win').getByRole('button', { name: '返回' }).click()
  await page.getByRole('tab', { name: '关注' }).click()
  const followed = page.locator('.followed')
  await expect(followed.first()).toBeVisible()
  // Scrolls to the last card until the list reports its end. Only then does the absence of a card
  // prove anything.
  await expect(async () => {
    await followed.last().scrollIntoViewIfNeeded()
    await expect(page.getByText('没有更多数据了')).toBeVisible({ timeout: 500 })
  }).toPass()
  const card = followed.filter({ hasText: '每月新增客户' })
  await expect(card).toBeVisible()
  await expect(followed.filter({ hasText: '客户行业分布' })).toHaveCount(0)

  // Dragging the chart with a mouse does not open it.
  await card.scrollIntoViewIfNeeded()
  // Measured after scrolling, because the mouse uses viewport coordinates.
  const { x, y, width, height } = (await card.boundingBox())!
  await page.mouse.move(x + width * 0.7, y + height / 2)
  await page.mouse.down()
  // On a card 300 pixels wide this goes from 210 to 90. The steps produce moves in between, as a
  // real drag does.
  await page.mouse.move(x + width * 0.3, y + height / 2, { steps: 5 })
  await page.mouse.up()
  // Leaves time for a wrongly opened window to appear, since a count of 0 would pass at once.
  await wait(page, 300)
  await expect(window(page, 'chart_detail_win')).toHaveCount(0)
  await card.getByText('每月新增客户').click()
  await expect(window(page, 'chart_detail_win').getByRole('button', { name: '关注' })).toHaveAttribute(
    'aria-pressed',
    'true',
  )
})
