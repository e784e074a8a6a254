/*
 * Drives the app in a 1280 by 800 viewport without touch emulation. A single walk goes from a list
 * to a customer, its share sheet and back, then picks a year in a form. Each key press acts on
 * whatever the step before left focused, so the order and number of presses matter.
 */
import { expect, field, openWin, test, window } from './app.ts'

test.use({ isMobile: false, hasTouch: false, viewport: { width: 1280, height: 800 } })

test('a desktop user can use Tab, Enter, Escape, arrow keys and the mouse wheel', async ({ app: page }) => {
  const focused = page.locator(':focus')
  const press = async (...keys: string[]) => {
    for (const key of keys) await page.keyboard.press(key)
  }

  await openWin(page, 'customer_list_win')
  const row = window(page, 'customer_list_win').locator('[role=cell].title').nth(1)
  const name = await row.innerText()
  // Focus is set by hand so that the two Tabs start from a known control and end on the row.
  await window(page, 'customer_list_win').getByRole('button', { name: '筛选' }).focus()
  await press('Tab', 'Tab', 'Enter')
  const customer = window(page, 'customer_detail_win')
  await expect(customer.getByRole('heading')).toHaveText(name)

  // The focus moves into what has opened, and returns when it closes.
  await expect(customer.getByRole('button', { name: '分享' })).toBeVisible()
  await press('Tab', 'Tab', 'Tab', 'Enter')
  await expect(page.getByText('分享至')).toBeVisible()
  await press('Tab', 'Tab')
  await expect(focused).toHaveText('微信')
  await press('Escape')
  await expect(focused).toHaveAccessibleName('分享')
  // Escape does not close windows.
  await press('Escape')
  await page.goBack()
  await expect(focused).toHaveText(name)

  await openWin(page, 'common_add_win', { type: 'customer' })
  const founded = field(window(page, 'common_add_win'), '成立日期')
  const chosen = page.locator('.van-picker-column__item--selected')
  await founded.getByRole('button').first().focus()
  await press('Enter')
  await expect(focused).toHaveText(String(new Date().getFullYear()))
  await press('ArrowUp', 'ArrowRight', 'ArrowDown')
  // ArrowUp goes one year back and ArrowRight leaves the year column, so ArrowDown does not undo
  // it. From 2025 the picker shows 2024, and the wheel then brings 2023.
  const year = new Date().getFullYear() - 1
  await expect(chosen.first()).toHaveText(String(year))
  await chosen.first().hover()
  await page.mouse.wheel(0, -100)
  await expect(chosen.first()).toHaveText(String(year - 1))
  await press('Enter')
  await expect(founded).toContainText(`${year - 1}-`)
})
