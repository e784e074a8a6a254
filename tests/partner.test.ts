/*
 * Takes one agent through the partner windows: its name is read from the list, found again by
 * search, and its detail then gets a new contact.
 */
import { expect, openWin, test } from './app.ts'

test('an agent is found by kind or name, and gets a new contact', async ({ app: page }) => {
  await openWin(page, 'partner_list_win', { showName: '代理商' })
  const cards = page.getByRole('listitem').getByRole('button')
  await expect(cards.first()).toBeVisible()
  // Read before the filter is set, because the filtered list may no longer contain this agent.
  const name = (await cards.first().locator('b').textContent())!

  await page.getByRole('button', { name: '筛选' }).click()
  await page.getByRole('button', { name: '合作状态' }).click()
  await page.getByRole('button', { name: '已暂停' }).click()
  await page.getByRole('button', { name: '提交' }).click()
  await expect(page.getByRole('button', { name: '筛选（已启用）' })).toBeVisible()
  // A search covers all agents again, and shows that.
  await page.getByRole('search').getByRole('textbox').fill(name)
  await expect(cards).toHaveCount(1)
  await expect(page.getByRole('button', { name: '筛选', exact: true })).toBeVisible()

  // Clicking without choosing a card works because the search has left exactly one.
  await cards.click()
  await page.getByRole('tab', { name: '公司信息' }).click()
  await expect(page.locator('.form-field', { hasText: '伙伴类型' })).toContainText('代理商')
  await page.getByRole('tab', { name: '项目' }).click()
  await page.getByRole('tab', { name: '联系人' }).click()
  await page.getByRole('button', { name: '添加联系人' }).click()
  await page.getByLabel('姓名').fill('许安澜')
  await page.getByLabel('手机').fill('14200000000')
  await page.getByRole('button', { name: '提交' }).click()
  // The same locator now finds the entries of the contact list, since it is evaluated on the
  // current page.
  await expect(cards.filter({ hasText: '许安澜' })).toBeVisible()
})
