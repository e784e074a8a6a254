/*
 * Writes a wiki entry for two roles only, then opens it as one user who may read it and one who
 * may not.
 */
import { choose, expect, openWin, test, window } from './app.ts'

test('only the selected roles can read and discuss a wiki entry', async ({ app: page, signedIn }) => {
  await openWin(page, 'common_add_win', { type: 'wiki' })
  const form = window(page, 'common_add_win')
  await form.getByRole('textbox', { name: '标题' }).fill('低温启动 <i>对策</i>')
  await form.getByRole('textbox', { name: '内容' }).fill('先换电容。\n再测一次。')
  await choose(form.getByRole('button', { name: '分类' }), '常见问题')

  const roles = form.getByRole('dialog', { name: '查看设置权限' })
  await form.getByRole('button', { name: '全部角色' }).click()
  await roles.getByLabel('财务').check()
  await roles.getByRole('button', { name: '取消' }).click()
  await form.getByRole('button', { name: '全部角色' }).click()
  // The tick was made before a cancel, so it must not be there when the dialog opens again.
  await expect(roles.getByLabel('财务')).not.toBeChecked()
  await roles.getByLabel('产品经理').check()
  await roles.getByLabel('应用工程师').check()
  await roles.getByRole('button', { name: '提交' }).click()
  // The names appear in another order than they were ticked in above.
  await expect(form.getByText('应用工程师、产品经理')).toBeVisible()

  // Listens before the click, because the reply carries the id by which the entry is opened below.
  const saved = page.waitForResponse('**/Api/wiki/save')
  await form.getByRole('button', { name: '提交' }).click()
  const { data: id } = await (await saved).json()
  await expect(form).toHaveCount(0)

  const open = async (account: string) => {
    const other = await signedIn(account)
    // Opens the entry directly by its id, so the second user meets the refusal of the record
    // itself and not just a list without it.
    await openWin(other, 'wiki_detail_win', { id })
    return { other, entry: window(other, 'wiki_detail_win') }
  }
  const { entry } = await open('engineer')
  await expect(entry.getByText('低温启动 <i>对策</i>')).toBeVisible()
  await entry.getByRole('button', { name: '暂无讨论，快来参与讨论吧！' }).click()
  await entry.getByLabel('讨论内容').fill('已照做')
  await entry.getByRole('button', { name: '发送' }).click()
  // The new contribution must also have been scrolled into view, not only added.
  await expect(entry.getByRole('listitem').filter({ hasText: '已照做' })).toBeInViewport()
  await expect(entry.getByText('暂无讨论')).toHaveCount(0)

  const { other: sales } = await open('sales')
  await expect(sales.getByText('您没有查看此条数据的权限')).toBeVisible()
})
