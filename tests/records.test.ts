/*
 * Takes the sales account through a customer visit and the follow-up written about it, then
 * through a second visit that ends early. The browser works the app while the tests read, and once
 * change, the tables in `server.world` directly. In the first test the customer picked at the
 * start is looked for again in the visit list, the form and the filter of the follow-up list, so
 * later steps rest on what earlier ones stored. Replies are held, lost or aborted on purpose, and
 * each of these has to be arranged before the click that sends the request.
 */
import { projects } from '../server/data/project'
import { visits } from '../server/data/visits'
import { choose, expect, filterBy, openWin, rows, sample, test, window } from './app.ts'
import { answerRepeat, hold, holdReload, loseReply, NO_REPLY } from './connection.ts'

test.use({ account: 'sales' })

test('a user visits a customer and writes a follow-up', async ({ app: page, context, server }) => {
  // Triples the time limit, since the whole scenario is one test and waits for a recording to
  // play.
  test.slow()
  await openWin(page, 'sign_win')
  const visit = window(page, 'sign_win')
  await visit.getByRole('button', { name: '请选择客户' }).click()
  const customers = window(page, 'sign_customer_select_mask').locator('.choice')
  // Read before the click: a locator is looked up anew at each use, and the choice may close the
  // list.
  const customer = (await customers.nth(2).textContent())!.trim()
  await customers.nth(2).click()

  // The arrival is saved, but its reply is lost. The app finds the visit while it asks whether to send another one.
  const before = server.world.table(visits).all().length
  // Released by `load()` only once the dialog is open, so the stored visit turns up while the
  // question is still unanswered.
  const load = await hold(context, 'findNewFinishSignIn')
  await loseReply(context, 'Api/signIn/save')
  await visit.getByRole('button', { name: /^到达/ }).click()
  await expect(page.getByRole('status')).toHaveText(NO_REPLY)
  await visit.getByRole('button', { name: /^到达/ }).click()
  await expect(page.getByRole('alertdialog')).toBeVisible()
  load()
  await expect(visit.getByText('更新打卡')).toBeVisible()
  await answerRepeat(page, '再次提交')
  await expect(page.getByRole('status')).toHaveText('状态已更新')
  // Counted against `before`, because the table may hold visits already. Two clicks and a
  // confirmed repeat must add exactly one row.
  expect(server.world.table(visits).all()).toHaveLength(before + 1)
  await visit.getByRole('button', { name: '更新打卡' }).click()
  await page.getByRole('button', { name: '确定' }).click()
  await expect(page.getByText('更新成功')).toBeVisible()
  await visit.getByRole('button', { name: /^离开/ }).click()
  await expect(visit.getByText('广东省深圳市福田区')).toHaveCount(2)
  await visit.getByRole('tab').last().click()
  await filterBy(visit, '客户名称', customer)
  // An empty list passes this check too, so the next line also asks for a visible row.
  await expect(rows(visit).filter({ hasNotText: customer })).toHaveCount(0)
  await expect(rows(visit).first()).toBeVisible()
  await page.goBack()

  await openWin(page, 'record_add_win')
  const form = window(page, 'record_add_win')
  const content = form.getByRole('textbox', { name: '跟进内容' })
  // The tags and the line break must come back unchanged after the reload below.
  await content.fill('看了样机 <b>温升</b>\n余量不足')
  await form.getByRole('button', { name: '按此录音' }).click()
  await form.getByRole('button', { name: '开始录音' }).click()
  await expect(form.getByRole('timer')).toContainText('58秒')
  // The voice note survives a failed upload.
  await context.route('**/Api/resourceInfo/upload', (route) => route.abort(), { times: 1 })
  // With `times: 1` the route is used up by this upload, so the retry gets past it.
  await form.getByRole('button', { name: '结束录音' }).click()
  await form.getByRole('button', { name: '重新上传' }).click()
  await expect(form.getByRole('button', { name: '播放语音' })).toBeVisible()
  // So does a picture.
  await context.route('**/Api/resourceInfo/upload', (route) => route.abort(), { times: 1 })
  // The listener has to exist before the click that opens the chooser, or the event is missed.
  page.once('filechooser', (chooser) => chooser.setFiles('docs/velmor.png'))
  await form.getByRole('button', { name: '上传图片' }).click()
  await page.getByRole('button', { name: '从相册获取' }).click()
  await form.getByRole('button', { name: '重新上传图片' }).click()
  await expect(form.getByRole('button', { name: '查看图片' })).toBeVisible()
  await form.getByRole('button', { name: /^客户/ }).click()
  const search = window(page, 'common_bussiness_search_win')
  await search.getByRole('textbox').fill(customer)
  await search.getByRole('button', { name: customer }).click()
  await search.getByRole('button', { name: '提交' }).click()
  await expect(form.getByText(customer)).toBeVisible()

  // Nothing has been submitted yet, so the text must come back from a draft. `form` and `content`
  // are locators and find the new elements after the reload.
  await page.reload()
  await expect(window(page, 'root')).toBeVisible()
  await openWin(page, 'record_add_win')
  await expect(content).toHaveValue('看了样机 <b>温升</b>\n余量不足')
  await form.getByRole('button', { name: '定位打卡' }).click()
  const arrivals = window(page, 'record_sign_list_win')
  await arrivals.locator('.choice').first().click()
  await arrivals.getByRole('button', { name: '确定' }).click()
  await choose(form.getByRole('button', { name: /^跟进方式/ }), '上门拜访')
  // The second click must not store a second follow-up; the count of one card below proves it.
  await form.getByRole('button', { name: '提交' }).dblclick()
  await expect(form).toHaveCount(0)

  await openWin(page, 'record_list_win')
  const list = window(page, 'record_list_win')
  const card = list.locator('.follow-up', { hasText: '看了样机' })
  await expect(card).toHaveCount(1)
  const project = list.locator('.follow-up p', { hasText: '关联项目' }).getByRole('button').first()
  const name = (await project.innerText()).trim()
  // The user is no longer one of its members.
  Object.assign(
    sample(server.world, projects, ({ workflowName }) => workflowName === name),
    { chargeUser: 104, participators: [] },
  )
  // The list was loaded before the table changed, so the link is still there. The click must end
  // in the message.
  await project.click()
  await expect(page.getByRole('status')).toHaveText('项目已删除')

  await context.route('**/queryDropDownList?fieldCode=customerId', (route) => route.abort(), { times: 1 })
  await list.getByRole('button', { name: '筛选' }).click()
  await list.getByRole('button', { name: '涉及客户' }).click()
  await list.getByRole('button', { name: '加载失败，点按重试' }).click()
  await list.locator('.filter-panel').getByRole('button', { name: customer }).click()
  await list.getByRole('button', { name: '提交' }).click()
  // An empty list would pass here as well, but the click on `card` that follows fails if the
  // filter dropped it.
  await expect(list.locator('.follow-up').filter({ hasNotText: customer })).toHaveCount(0)
  await card.getByRole('button', { name: '看了样机' }).click()
  const record = window(page, 'record_detail_win')
  await expect(record.getByText('广东省深圳市福田区')).toHaveCount(2)
  // The label must give a length from 0:00 to 0:09, so the 20 seconds below leave room to play to
  // the end.
  await record.getByRole('button', { name: /播放语音 0:0\d/ }).click()
  await expect(page.getByText('播放结束')).toBeVisible({ timeout: 20_000 })
  await record.getByRole('button', { name: '讨论' }).click()
  const editor = window(page, 'chat_comment_win')
  await editor.getByRole('textbox').fill('下次一起去')
  await editor.getByRole('button', { name: '发送' }).click()
  await expect(record.getByText('下次一起去')).toBeVisible()
  await page.goBack()
  await expect(card.getByLabel('1条讨论')).toBeVisible()

  // The next follow-up can be written offline.
  await context.setOffline(true)
  await openWin(page, 'record_add_win')
  // A draft came back after the reload above, so an empty box shows that submitting cleared it.
  await expect(content).toHaveValue('')
})

test('a visit cannot change its customer once the arrival is stored, and can end before it has loaded', async ({
  app: page,
  context,
  server,
}) => {
  await openWin(page, 'sign_win')
  const visit = window(page, 'sign_win')
  await visit.getByRole('button', { name: '请选择客户' }).click()
  const customer = window(page, 'sign_customer_select_mask').locator('.choice').first()
  const name = (await customer.textContent())!.trim()
  await customer.click()
  // Keeps the reload waiting until `arrive()`, so the checks in between see a visit that is saved
  // but not yet loaded again.
  const arrive = await holdReload(context, 'Api/signIn/save', 'findSignIn')
  await visit.getByRole('button', { name: /^到达/ }).click()
  await expect(visit.getByRole('button', { name: '更新打卡' })).toBeVisible()
  await expect(visit.getByRole('button', { name })).toBeDisabled()
  await visit.getByRole('button', { name: /^离开/ }).click()
  await expect(visit.getByText('离开打卡')).toBeVisible()
  await expect(visit.getByRole('button', { name: /^离开/ })).toHaveCount(0)
  arrive()
  // This reads the table once, without retrying, so the waits for the departure above must come
  // first. The last row is taken to be this visit.
  expect(server.world.table(visits).all().at(-1)!.leaveTime).not.toBe('')
})
