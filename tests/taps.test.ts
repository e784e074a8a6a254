import type { Locator } from '@playwright/test'
import { expect, openWin, test, wait, window } from './app.ts'

async function tapTwice(target: Locator) {
  // Waits until the target has stopped moving.
  await target.click({ trial: true })
  const box = (await target.boundingBox())!
  const { touchscreen } = target.page()
  const start = Date.now()
  for (const pause of [120, 0]) {
    await touchscreen.tap(box.x + box.width / 2, box.y + box.height / 2)
    await target.page().waitForTimeout(pause)
  }
  // New content ignores taps for 300 ms.
  test.skip(Date.now() - start > 300, 'On so busy a machine the taps are not quick.')
}

// Run after the other tests, because taps are not quick on a busy machine.
for (const reducedMotion of ['no-preference', 'reduce'] as const) {
  test.describe(`with the setting "${reducedMotion}" for animations`, { tag: '@alone' }, () => {
    test.use({ contextOptions: { reducedMotion } })

    test('the second tap of a double tap does not hit the new content', async ({ app: page }) => {
      await openWin(page, 'customer_detail_win', { id: 3 })
      const customer = window(page, 'customer_detail_win')
      await customer.getByRole('tab', { name: '联系人' }).click()
      await customer.getByRole('button', { name: '添加联系人' }).click()
      const form = window(page, 'common_add_win')
      await form.getByRole('textbox', { name: '姓名' }).fill('新来的')
      await form.getByRole('textbox', { name: '手机' }).fill('14200001234')
      // The share button is below the save button.
      await tapTwice(form.getByRole('button', { name: '提交' }))
      await expect(customer.getByRole('button', { name: '新来的' })).toHaveCount(1)
      await expect(page.getByText('分享至')).toHaveCount(0)

      // The form that opens has a button at the same position.
      await customer.getByRole('tab', { name: '公司信息' }).click()
      await tapTwice(customer.getByRole('button', { name: '编辑' }))
      await wait(page, 500)
      await expect(customer.getByRole('button', { name: '提交' })).toBeVisible()

      // The question covers a field.
      await customer.getByRole('textbox').first().fill('改名')
      await page.goBack()
      await tapTwice(page.getByRole('button', { name: '取消' }))
      await wait(page, 500)
      await expect(customer.locator(':focus')).toHaveCount(0)

      // Tapping outside closes a sheet.
      await page.goBack()
      await page.getByRole('button', { name: '确定' }).click()
      await tapTwice(customer.getByRole('button', { name: '分享' }))
      await wait(page, 500)
      await expect(page.getByText('分享至')).toBeVisible()
    })
  })
}
