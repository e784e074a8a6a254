import type { Locator } from '@playwright/test'
import { expect, openWin, test, window } from './app.ts'

// Only what moves can come to lie under a finger.
test.use({ contextOptions: { reducedMotion: 'no-preference' } })

async function tapTwice(target: Locator) {
  // It may still be on its way.
  await target.click({ trial: true })
  const box = (await target.boundingBox())!
  const { touchscreen } = target.page()
  const start = Date.now()
  for (const pause of [120, 0]) {
    await touchscreen.tap(box.x + box.width / 2, box.y + box.height / 2)
    await target.page().waitForTimeout(pause)
  }
  test.skip(Date.now() - start > 400, 'On so busy a machine the taps are not quick.')
}

// Beside other tests no tap is quick: this one runs after them.
test(
  'the second of two quick taps does nothing to what has come under the finger',
  { tag: '@alone' },
  async ({ app: page }) => {
    await openWin(page, 'customer_detail_win', { id: 3 })
    const customer = window(page, 'customer_detail_win')
    await customer.getByRole('tab', { name: '联系人' }).click()
    await customer.getByRole('button', { name: '添加联系人' }).click()
    const form = window(page, 'common_add_win')
    await form.getByRole('textbox', { name: '姓名' }).fill('新来的')
    await form.getByRole('textbox', { name: '手机' }).fill('14200001234')
    // Beneath the button that saves lies the one that shares.
    await tapTwice(form.getByRole('button', { name: '提交' }))
    await expect(customer.getByRole('button', { name: '新来的' })).toHaveCount(1)
    await expect(page.getByText('分享至')).toHaveCount(0)

    // The form that opens has its own button there.
    await customer.getByRole('tab', { name: '公司信息' }).click()
    await tapTwice(customer.getByRole('button', { name: '编辑' }))
    await page.waitForTimeout(500)
    await expect(customer.getByRole('button', { name: '提交' })).toBeVisible()

    // A sheet is put away by a tap beside it.
    await page.goBack()
    await tapTwice(customer.getByRole('button', { name: '分享' }))
    await page.waitForTimeout(500)
    await expect(page.getByText('分享至')).toBeVisible()
  },
)
