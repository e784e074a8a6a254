/*
 * Fills in forms the way a phone user does and checks that input is neither lost nor stored twice.
 * A test types, then interrupts with the back key, a reload or a lost reply, reopens the same
 * window and looks at what the fields hold. Some tests also read or change the server's tables
 * directly, to obtain valid ids or to play a second user. Windows pile up on each other, so the
 * order in which they are opened and closed decides which button or field a locator finds.
 */
import { projects } from '../server/data/project'
import { tasks } from '../server/data/task'
import { choose, expect, openWin, rows, test, window } from './app.ts'
import { answerRepeat, loseReply, loseRequest, NO_REPLY } from './connection.ts'

const save = { name: '确定' }

test('a customer is added from the list with a company look-up, and missing fields show an error', async ({
  app: page,
  context,
}) => {
  // Quotes and an ampersand would come back altered if the name were escaped wrongly on its way
  // through the look-up window into the form.
  const found = `新桥 "A" & 'B' 电子`
  await context.route('**/findEnterpriseSim', (route) =>
    route.fulfill({ json: { code: 200, data: [{ id: 1, name: found }] } }),
  )
  await openWin(page, 'customer_list_win')
  const list = window(page, 'customer_list_win')
  await list.getByRole('button', { name: '新增' }).click()

  const form = window(page, 'common_add_win')
  await form.getByRole('button', { name: '公司名称' }).click()
  // The typing below goes to whatever has the focus, so it depends on this.
  await expect(page.getByPlaceholder('请输入公司名称')).toBeFocused()
  await page.keyboard.type('新桥')
  await page.getByRole('button', { name: found, exact: true }).click()
  await window(page, 'common_company_search_win').getByRole('button', { name: '提交' }).click()
  await expect(form.getByRole('button', { name: '公司名称' })).toContainText(found)

  // A typed name is accepted without tapping a row.
  const name = '新桥二厂'
  await form.getByRole('button', { name: '公司名称' }).click()
  await page.getByPlaceholder('请输入公司名称').fill(name)
  await window(page, 'common_company_search_win').getByRole('button', { name: '提交' }).click()
  await form.getByRole('button', { name: '提交' }).click()
  // Both messages must appear from a single attempt, in the order of the fields.
  await expect(form.getByRole('alert')).toHaveText(['请选择所属行业', '请选择合作状态'])

  await choose(form.getByRole('button', { name: '所属行业' }), '家电')
  await choose(form.getByRole('button', { name: '合作状态' }), '初访')
  await form.getByRole('button', { name: '提交' }).click()
  await expect(page.getByText('新增成功')).toBeVisible()
  await expect(form).toHaveCount(0)
  await expect(list.getByText(name)).toBeVisible()
})

test('input survives a cancelled picker, the back key, a reload and a lost connection', async ({
  app: page,
  context,
}) => {
  const open = () => openWin(page, 'common_add_new_win', { type: 'bugList', pageBusinessCode: '1005' })
  await open()
  const form = window(page, 'common_add_new_win')
  const title = form.getByRole('textbox', { name: '标题' })
  const typed = '低温启动失败'
  await title.fill(typed)
  await choose(form.getByRole('button', { name: '严重程度' }), '严重')
  await form.getByRole('button', { name: '严重程度' }).click()
  await page.goBack()
  // The first step back closes only the picker. The second one would leave the form, so it raises
  // a question, and 取消 keeps the input.
  await page.goBack()
  await page.getByRole('button', { name: '取消' }).click()

  // Phones with little memory reload the page after another app was open.
  await page.reload()
  // The reload has discarded the page's globals, and windows can be opened again only once the
  // host exists.
  await page.waitForFunction(() => globalThis.window.host)
  await open()
  await expect(title).toHaveValue(typed)

  await page.goBack()
  // The form's own save button has the same name, so the last match is the one in the question.
  // Confirming discards the input, and the title is therefore typed again below.
  await page.getByRole('button', { name: '确定' }).last().click()
  await openWin(page, 'bug_list_win')
  await open()
  await title.fill(typed)
  await choose(form.getByRole('button', { name: '严重程度' }), '严重')

  // The record is stored, but the reply is lost. The user looks at the list and finds it there.
  await loseReply(context, 'Api/bugList/save')
  // Registered before the click, so that the request cannot slip by.
  const saved = page.waitForRequest('**/Api/bugList/save')
  await form.getByRole('button', save).click()
  // The chosen severity travels as its code, not as the label, and a form without attachments
  // sends an empty list.
  expect((await saved).postDataJSON()).toEqual({ bugTitle: typed, severity: '100500020003', bizAttachmentVoList: [] })
  await expect(page.getByRole('status')).toHaveText(NO_REPLY)
  await page.goBack()
  await expect(form).toHaveCount(0)
  // Exactly one row proves that the server has stored the record although the form only saw a lost
  // connection.
  await expect(rows(page).filter({ hasText: typed })).toHaveCount(1)

  // The input is still there, and is not stored twice.
  await open()
  // Without a reload in between, the kept input comes back only after this button.
  await page.getByRole('button', { name: '恢复' }).click()
  await expect(title).toHaveValue(typed)
  // A correction cannot have been saved.
  await title.fill(`${typed}（更正）`)
  await form.getByRole('button', save).click()
  // The title now differs from what was sent, so the dialog offers no 已经保存, only to cancel or to
  // submit again.
  await expect(page.getByRole('alertdialog').getByRole('button')).toHaveText(['取消', '再次提交'])
  await answerRepeat(page, '取消')
  // With the original title the input equals the lost request again, and the dialog accepts the
  // answer that it has been saved.
  await title.fill(typed)
  await form.getByRole('button', save).click()
  await answerRepeat(page, '已经保存')
  await expect(form).toHaveCount(0)
  await expect(rows(page).filter({ hasText: typed })).toHaveCount(1)
  await open()
  // Once the user has confirmed the save, the kept input is gone too; otherwise the next record
  // would start with an old title.
  await expect(title).toHaveValue('')
})

test('unsaved input of every kind survives a reload, and stays with its record', async ({ app: page, server }) => {
  // Two ids come from one row: its own id names the workflow, relId the project.
  const [{ id: workflowId, relId: projectId }] = server.world.table(projects).all()
  const template = { currentWorkflowTempleId: 5, currentWorkflowTempleName: '客诉处理' }
  // The order must match the labels below, as both are addressed by the same index. Openers with
  // an id parameter belong to a record and default to record 1; the first and the last have none.
  const forms = [
    () => openWin(page, 'project_add_win', template),
    (id = 1) => openWin(page, 'task_add_win', { projectId, workflowId, workflowLinkId: id, templateId: 5 }),
    (id = 1) => openWin(page, 'need_step_add_win', { demandId: id }),
    (id = 1) => openWin(page, 'common_add_win', { type: 'linkman', businessCode: '1003', businessId: id }),
    (id = 1) => openWin(page, 'chat_comment_win', { param: { businessCode: '1002', businessId: id } }),
    (id = 1) => openWin(page, 'approval_discuss_win', { type: '1', id, approvalId: id }),
    (id = 1) => openWin(page, 'record_add_win', { customerId: id }),
    () => openWin(page, 'approval_add_win', { data: { id: 10021 } }),
  ]
  const labels = ['故障现象', '任务内容', '进度', '姓名', '讨论内容', '确认同意', '跟进内容', '用途说明']
  // A locator is evaluated anew at each use, so this means the topmost window at that moment and
  // follows every newly opened form.
  const last = page.locator('[data-window]').last()
  const input = (i: number) => last.getByRole('textbox', { name: labels[i] })
  // Nothing is closed in between, so eight forms with input lie on top of each other when the page
  // reloads.
  for (const [i, open] of forms.entries()) {
    await open()
    await input(i).fill(`未完成 ${i}`)
  }
  // An added row has fields of its own.
  await last.getByRole('button', { name: '新增' }).click()
  await expect(last.getByRole('textbox', { name: '数量' })).toHaveCount(2)
  await last.getByRole('textbox', { name: '数量' }).last().fill('30')
  await choose(last.getByRole('button', { name: '添加抄送人' }), '乔忆')
  // The text contains the number of people copied in, so finding the same text after the reload
  // shows that none was lost.
  const copied = await last.getByText(/^\d+个抄送人$/).innerText()

  await page.reload()
  await page.waitForFunction(() => globalThis.window.host)
  for (const [i, open] of forms.entries()) {
    await open()
    await expect(input(i)).toHaveValue(`未完成 ${i}`)
  }
  await expect(last.getByRole('textbox', { name: '数量' }).last()).toHaveValue('30')
  await expect(last.getByText(copied)).toBeVisible()
  // The restored row must be more than a display: its picker still has to work.
  await choose(last.getByRole('button', { name: '样品型号' }).last())
  await expect(last.getByRole('button', { name: '样品型号' }).last()).toContainText('YLY')

  // Indexes 1 to 6 are the forms that take an id. Record 1 still has its input, for example 未完成 3
  // for the contact form, while the same form for record 2 must be empty.
  for (const i of [1, 2, 3, 4, 5, 6]) {
    await forms[i](2)
    await expect(input(i)).toHaveValue('')
  }
})

test('a remark that was being typed when the app was reloaded does not replace a newer one without a question', async ({
  app: page,
  server,
}) => {
  // This is the server's own object, not a copy: the test changes it to act as another user and
  // reads it to see what was stored.
  const task = server.world
    .table(tasks)
    .all()
    .find(({ nodeState }) => nodeState === 'DOING')!
  const { relId: projectId } = server.world.table(projects).find(task.workflowId)!
  const open = () => openWin(page, 'task_detail_win', { id: task.id, projectId, newId: task.nodeId })
  const remark = page.getByRole('textbox', { name: '备注' })
  await open()
  await remark.fill('写到一半')
  await page.reload()
  await page.waitForFunction(() => globalThis.window.host)
  // The newer remark must be set after the typing and before the window opens again, or there
  // would be no conflict to ask about.
  task.taskRemark = '已复测'
  await open()
  await expect(remark).toHaveValue('写到一半')
  await expect(page.getByRole('alert')).toHaveText('尚未保存')
  await page.getByRole('button', { name: '保存' }).click()
  await expect(page.getByRole('alertdialog')).toContainText('备注：已复测')
  // As long as the question is open, the newer remark stays untouched.
  expect(task.taskRemark).toBe('已复测')
  await page.getByRole('button', { name: '确定' }).click()
  // The save is still under way after the click, hence the polling.
  await expect.poll(() => task.taskRemark).toBe('写到一半')
})

test('a copied product keeps values and pictures but needs a new title', async ({ app: page, context }) => {
  await openWin(page, 'common_detail_win', { pageBusinessCode: '1007', row_from_list: { id: 3 } })
  const product = window(page, 'common_detail_win')
  await product.getByRole('tab', { name: '关联' }).click()
  await product.getByRole('button', { name: '上电瞬间输出过冲' }).click()
  await expect(window(page, 'common_detail_winNew').getByRole('heading')).toContainText('上电瞬间输出过冲')
  await page.goBack()
  await product.getByLabel('更多').click()
  // Without the original there is nothing to copy.
  await loseRequest(context, 'Api/product/3/findProduct')
  await product.getByRole('menuitem', { name: '复制' }).click()
  const form = window(page, 'common_add_new_win')
  await form.getByRole('button', { name: '重新加载' }).click()
  await expect(form.getByRole('button', { name: '查看图片 1' })).toBeVisible()
  await form.getByRole('button', save).click()
  // The copy still has the title of its original, and the save is refused as a duplicate.
  await expect(form.getByRole('alert')).toHaveText('数据已存在, 请重新填写')

  const model = form.getByRole('textbox', { name: '产品型号' })
  // Appends to the copied title, so a product X is saved as X-B and no longer clashes.
  await model.fill(`${await model.inputValue()}-B`)
  await form.getByRole('button', save).click()
  await expect(form).toHaveCount(0)
})

test('adding a contact by quick access returns to the home window', async ({ app: page }) => {
  await page.evaluate(() => globalThis.window.host.preferences.set('fastAdd', 'true'))
  await openWin(page, 'customer_list_win')
  await openWin(page, 'common_add_win', { type: 'linkman', businessCode: '1003', businessId: 5 })
  const form = window(page, 'common_add_win')
  await form.getByRole('textbox', { name: '姓名' }).fill('林知远')
  await form.getByRole('textbox', { name: '手机' }).fill('13800001234')
  await form.getByRole('button', { name: '提交' }).click()
  await expect(form).toHaveCount(0)
  // The list was opened before the form and has to close along with it, which an ordinary save
  // does not cause.
  await expect(window(page, 'customer_list_win')).toHaveCount(0)
  // The mark works once: left in place, it would also send the next saved contact to the home
  // window.
  expect(await page.evaluate(() => globalThis.window.host.preferences.get('fastAdd'))).toBe('')
})
