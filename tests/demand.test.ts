/*
 * Takes a demand through its life: a step with a file, a comment, completed steps and a new state,
 * and then a step whose request gets lost. Both tests reach the demand through openDemand, which
 * picks one by its state and goes by way of its customer. Changes are then checked where they were
 * made, and the new state also in the list of demands.
 */
import type { Page } from '@playwright/test'
import { expect, openWin, test, window } from './app.ts'
import { answerRepeat, holdReload, loseRequest, NO_REPLY } from './connection.ts'

/** Opens a demand from its customer, and returns its title. */
async function openDemand(page: Page, state: string) {
  // Reads the title from the first cell and the customer from the third cell of the first row in
  // that state. Some demand must be in it, or the test stops here.
  await openWin(page, 'need_list_win')
  const cells = window(page, 'need_list_win').getByRole('row').filter({ hasText: state }).first().getByRole('cell')
  const title = (await cells.nth(0).textContent())!.trim()
  const customer = (await cells.nth(2).textContent())!.trim()
  await openWin(page, 'customer_list_win')
  await page.getByRole('search').getByRole('textbox').fill(customer)
  await window(page, 'customer_list_win').getByRole('cell', { name: customer }).click()
  await page.getByRole('tab', { name: '客户需求' }).click()
  // Filters by state as well, since the title alone may fit several demands.
  await page.getByRole('button', { name: title }).filter({ hasText: state }).first().click()
  return title
}

test('a demand gets a new step with a file, comments and a new state, which the list shows', async ({
  app: page,
  context,
}) => {
  const title = await openDemand(page, '送样')
  const demand = window(page, 'need_detail_win')
  await expect(demand.getByRole('heading')).toHaveText(title)

  await demand.getByRole('button', { name: '新增进度' }).click()
  const form = window(page, 'need_step_add_win')
  await expect(form.getByRole('textbox', { name: '进度' })).toBeFocused()
  await expect(form.getByRole('textbox')).toBeVisible()
  // Submits the empty form first: it must be refused with a hint and stay open for the input.
  await form.getByRole('button', { name: '提交' }).click()
  await expect(page.getByRole('status')).toHaveText('填写新增进度')
  await form.getByRole('textbox').fill('客户已签收样品 <b>二十颗</b>')
  const chooser = page.waitForEvent('filechooser')
  await form.getByRole('button', { name: '上传附件' }).click()
  // The file has 2048 bytes, which the step must show as 2.0Kb, as 2048 / 1024 = 2.
  await (await chooser).setFiles({ name: '签收单.pdf', mimeType: 'application/pdf', buffer: Buffer.alloc(2048, 'x') })
  await expect(form.getByRole('button', { name: '删除签收单.pdf' })).toBeVisible()
  await form.getByRole('button', { name: '提交' }).click()

  // Looks for the tags as literal text, so a step that rendered them as markup would not be found.
  const step = demand.getByRole('listitem').filter({ hasText: '客户已签收样品 <b>二十颗</b>' })
  await expect(step.getByRole('button', { name: '签收单.pdf(2.0Kb)' })).toBeVisible()

  await step.getByRole('button', { name: '讨论' }).click()
  await demand.getByLabel('讨论内容').fill('下周一开始测试')
  await demand.getByRole('button', { name: '发送' }).click()
  await expect(step.getByText('下周一开始测试')).toBeInViewport()
  await expect(step.getByRole('button', { name: '讨论' })).toHaveText('(1)')
  // Going back must close the comment field and leave the demand open.
  await page.goBack()
  await expect(demand.getByLabel('讨论内容')).toHaveCount(0)

  // The next step can be marked before the list has loaded again.
  const arrive = await holdReload(context, 'editDemandFollowUpRecord', 'queryDemandFollowUpRecord')
  await step.getByRole('checkbox').click()
  // A locator is resolved at each use, so this one also serves the question about the second step.
  const question = page.getByRole('alertdialog', { name: '确定修改成 "完成" 状态吗？' })
  await question.getByRole('button', { name: '确定' }).click()
  await expect(step.getByRole('checkbox')).toBeChecked()
  // Picks the first step that is still unchecked. The one just completed already counts as
  // checked, although the reload is still held.
  await demand.getByRole('checkbox', { checked: false }).first().click()
  await question.getByRole('button', { name: '确定' }).click()
  arrive()
  // Looks the step up by position, because a search for unchecked boxes would move on to another
  // one once it is checked.
  await expect(demand.getByRole('checkbox').nth(1)).toBeChecked()

  await demand.getByRole('button', { name: '状态：送样' }).click()
  await page.getByRole('button', { name: '小批量', exact: true }).click()
  await page.getByRole('button', { name: '确认' }).click()
  await page.getByRole('button', { name: '确定' }).click()
  await expect(demand.getByRole('button', { name: '状态：小批量' })).toBeVisible()
  await openWin(page, 'need_list_win')
  await expect(window(page, 'need_list_win').getByRole('row').filter({ hasText: title }).first()).toContainText(
    '小批量',
  )
})

test('a step that failed to save keeps its input, and is not closed by mistake', async ({ app: page, context }) => {
  await openDemand(page, '量产')
  await window(page, 'need_detail_win').getByRole('button', { name: '新增进度' }).click()
  const form = window(page, 'need_step_add_win')
  await form.getByRole('textbox').fill('首批已出货')
  // Text has been typed, so going back must ask, and cancelling must keep the form for the submit
  // below.
  await page.goBack()
  await page.getByRole('alertdialog', { name: '确认离开吗？' }).getByRole('button', { name: '取消' }).click()
  await loseRequest(context, 'addDemandFollowUpRecord')
  await form.getByRole('button', { name: '提交' }).click()
  await expect(page.getByRole('status')).toHaveText(NO_REPLY)
  await expect(form.getByRole('textbox')).toHaveValue('首批已出货')
  // The form still holds the text, so a second submit is possible. The app asks first, because the
  // step might have been saved already.
  await form.getByRole('button', { name: '提交' }).click()
  await answerRepeat(page, '再次提交')
  // The text must match a single element, so a step that appeared twice would fail here too.
  await expect(window(page, 'need_detail_win').getByText('首批已出货')).toBeVisible()
})
