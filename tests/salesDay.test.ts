/*
 * Follows a sales user from a demand to its customer, where a contact and some progress are added,
 * and on to the report of the product. One row of the demand list supplies the title, company and
 * product that the later steps search for, so no sample name is fixed here. `openList` makes each
 * move between lists.
 */
import type { Page } from '@playwright/test'
import { expect, test, window } from './app.ts'

/** Opens a module's list from the business menu, from the home window or from another list. */
async function openList(page: Page, module: string, name: string) {
  // Touching a list shows its buttons.
  const list = page.locator('.record-list')
  // `count()` does not wait: where no list is on the page, the touch is simply left out.
  if (await list.count()) await list.last().dispatchEvent('touchend')
  await page
    .getByRole('button', { name: /^(协同|业务菜单)$/ })
    .last()
    .click()
  await page.getByRole('button', { name: module, exact: true }).first().click()
  await expect(page.getByText('内部协同')).toHaveCount(0)
  return window(page, name)
}

test.describe('a sales user', () => {
  test.use({ account: 'sales' })

  test('finds a customer, adds a contact, advances a demand and looks up its product', async ({ app: page }) => {
    const demands = await openList(page, '需求', 'need_list_win')
    const sampled = demands.getByRole('row').filter({ hasText: '送样' }).first()
    await expect(sampled).toBeVisible()
    // Takes cells 0, 2 and 4. `allInnerTexts` does not wait for cells, hence the check that the
    // row is visible.
    const [title, , company, , product] = await sampled.getByRole('cell').allInnerTexts()

    const customers = await openList(page, '客户', 'customer_list_win')
    // A list opened from another must replace it, not lie on top of it.
    await expect(demands).toHaveCount(0)
    await customers.getByPlaceholder('搜索').fill(company)
    await customers.getByRole('cell', { name: company }).click()

    const customer = window(page, 'customer_detail_win')
    await customer.getByRole('tab', { name: '联系人' }).click()
    await customer.getByRole('button', { name: '添加联系人' }).click()
    await page.getByRole('textbox', { name: '姓名' }).fill('安晓')
    await page.getByRole('textbox', { name: '手机' }).fill('14200005678')
    await page.getByRole('button', { name: '提交' }).click()
    await expect(customer.getByRole('button', { name: '安晓' })).toBeVisible()

    await customer.getByRole('tab', { name: '客户需求' }).click()
    await customer.getByRole('button', { name: title }).first().click()
    const demand = window(page, 'need_detail_win')
    await demand.getByRole('button', { name: '新增进度' }).click()
    await page.getByRole('textbox').last().fill('样品已交给安晓')
    await page.getByRole('button', { name: '提交' }).click()
    await expect(demand.getByText('样品已交给安晓')).toBeVisible()

    await demand.getByRole('button', { name: '返回' }).click()
    await customer.getByRole('button', { name: '返回' }).click()
    const products = await openList(page, '产品', 'product_list_win')
    await products.getByPlaceholder('搜索').fill(product)
    await products.getByRole('cell', { name: product }).first().click()
    await page.getByRole('tab', { name: '报表' }).click()
    // The product comes from a demand at `送样`, so its count cannot be zero: `送样客户数 3` matches,
    // `送样客户数 0` does not.
    await expect(page.getByText(/送样客户数\s*[1-9]/)).toBeVisible()
  })
})
