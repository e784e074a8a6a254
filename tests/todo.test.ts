import { expect, test, window } from './app.ts'

test("an approval is decided on its card; its counter follows, and the person's other phone", async ({
  app: page,
  signedIn,
}) => {
  const other = await signedIn('admin')
  const counter = page.getByRole('button', { name: /待审批/ })
  const card = page.locator('.todo', { hasText: '程越提交的出差申请' })
  await counter.click()
  await expect(page.locator('.todo')).toHaveCount(Number.parseInt(await counter.innerText()))
  const waiting = Number.parseInt(await counter.innerText())

  await expect(other.locator('.todo', { hasText: '程越提交的出差申请' })).toBeAttached()

  await card.getByRole('button', { name: '同意' }).click()
  await page.getByRole('button', { name: '确定' }).click()
  await expect(card).toHaveCount(0)
  await expect(counter).toHaveText(new RegExp(`^${waiting - 1}`))
  await expect(other.getByRole('button', { name: /待审批/ })).toHaveText(new RegExp(`^${waiting - 1}`))
})

test('the number of new messages follows what is read, wherever it is shown', async ({ app: page }) => {
  const bell = page.getByRole('button', { name: /^消息/ })
  await expect(bell).toHaveText(/\d/)
  const unread = Number.parseInt((await bell.innerText()).trim())
  await bell.click()
  const centre = window(page, 'get_message_win')
  await centre.getByText('未读', { exact: true }).first().click()
  await expect(centre.getByRole('heading', { name: `提醒(${unread - 1})` })).toBeVisible()
  await expect(centre.getByText('已读', { exact: true }).first()).toBeVisible()
  await centre.getByRole('checkbox', { name: '只看未读' }).click()
  await expect(centre.getByText('已读', { exact: true })).toHaveCount(0)
  await centre.getByRole('button', { name: '全部标记已读' }).click()
  await expect(centre.getByRole('heading', { name: '提醒', exact: true })).toBeVisible()
  await centre.getByRole('button', { name: '返回' }).click()
  await expect(bell).toHaveAccessibleName('消息')
})

test('without a line the board shows what was there last, says so, and tries again on a tap', async ({
  app: page,
  context,
}) => {
  const cards = page.locator('.todo')
  await expect(cards.first()).toBeVisible()
  await context.route('**/Api/**', (route) => route.abort())
  await page.reload()
  const old = page.getByRole('button', { name: '未能更新，以下是上次的内容，点按重试' })
  await expect(old).toBeVisible()
  await expect(cards.first()).toBeVisible()
  await context.unroute('**/Api/**')
  await old.click()
  await expect(old).toHaveCount(0)
  await expect(cards.first()).toBeVisible()
})

test('a board of many cards goes on under quick strokes', async ({ app: page, context }) => {
  const list = Array.from({ length: 90 }, (_, i) => ({
    toDoType: 'TASK',
    id: i + 1,
    nodeState: 'DOING',
    taskContent: `第${i + 1}项`,
  }))
  await context.route('**/getToDoByUser', (route) =>
    route.fulfill({ json: { code: 200, data: { list, statistical: {} } } }),
  )
  await page.reload()
  await expect(page.locator('.todo', { hasText: '第10项' })).toBeAttached()
  await page.locator('.card-list-end').evaluate(async (end) => {
    for (let frame = 0; frame < 300; frame++) {
      end.scrollIntoView()
      await new Promise(requestAnimationFrame)
    }
  })
  await expect(page.locator('.todo')).toHaveCount(90)
})
