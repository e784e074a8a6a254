import { expect, test } from './app.ts'

test('an approval is decided on its card, and its counter follows', async ({ app: page }) => {
  const counter = page.getByRole('button', { name: /待审批/ })
  const card = page.locator('.todo', { hasText: '程越提交的出差申请' })
  await counter.click()
  await expect(page.locator('.todo')).toHaveCount(Number.parseInt(await counter.innerText()))
  const waiting = Number.parseInt(await counter.innerText())

  await card.getByRole('button', { name: '同意' }).click()
  await page.getByRole('button', { name: '确定' }).click()
  await expect(card).toHaveCount(0)
  await expect(counter).toHaveText(new RegExp(`^${waiting - 1}`))
})
