/*
 * Follows work reports through the app, signed in as `sales`. The long test writes a report, edits
 * it on two phones at once, marks it as reviewed, filters the list and deletes the report; the
 * stages build on what earlier ones saved, so their order matters. The short test submits a form
 * while its suggested recipients are still on their way. Both hold back replies to
 * `findBizWorkReport`, which fixes an order of events that would otherwise depend on timing.
 */
import { workReports } from '../server/data/workReport'
import { REPORT_TYPE } from '../src/shared/reports'
import { choose, expect, filterBy, openWin, test, window } from './app'
import { hold, holdReply } from './connection'

test.use({ account: 'sales' })

test('a report about several records is written, edited and reviewed', async ({ app, context, signedIn, server }) => {
  test.slow()
  for (const report of server.world.table(workReports).all()) if (report.createUser === 102) report.copyUsers = [103]
  await openWin(app, 'report_list_win')
  await app.getByRole('button', { name: '新增' }).click()
  const form = window(app, 'report_add_win')
  const submit = (win: string) => window(app, win).getByRole('button', { name: '提交', exact: true }).click()
  const pick = (label: string, option: string) => choose(form.getByRole('button', { name: label }), option)
  await expect(form.getByRole('button', { name: '报告类型' })).toBeVisible()
  await submit('report_add_win')
  await expect(app.getByText('请完善必填项')).toBeVisible()
  // Recipients that are suggested late do not replace the user's choice, nor does an unchanged choice replace them.
  const arrive = await hold(context, 'findBizWorkReport')
  // Choosing a type requests the suggestions, so the hold has to be in place by now.
  await pick('报告类型', '周报')
  await pick('批阅人', '韩墨')
  await form.getByRole('button', { name: '抄送人' }).click()
  await expect(window(app, 'report_member_add_win').locator('.choice').first()).toBeVisible()
  arrive()
  // The form lies beneath the member window at this point, hence `includeHidden`. The `s` flag
  // lets the pattern run across line breaks in the name.
  const suggested = form.getByRole('button', { name: /抄送人.*人/s, includeHidden: true })
  await expect(suggested).toHaveCount(1)
  await submit('report_member_add_win')
  await expect(suggested).toBeVisible()
  await expect(form.getByRole('button', { name: '批阅人 韩墨' })).toBeVisible()
  await pick('报告日期', '年')
  // Another type brings suggestions of its own, which do replace the reviewer picked for the
  // weekly report.
  await pick('报告类型', '月报')
  // The recipients of the last report are suggested; viewing them changes nothing.
  await expect(form.getByRole('button', { name: '批阅人 程越' })).toBeVisible()
  const copied = form.getByRole('button', { name: /抄送人.*销售部等1个部门/s })
  await copied.click()
  await submit('report_member_add_win')
  await expect(copied).toBeVisible()
  // The users name themselves as reviewer, so the same account can mark the report as reviewed
  // further down.
  await pick('批阅人', '陆知遥')
  await pick('报告日期', '年')

  await form.getByRole('button', { name: '添加细则' }).click()
  const picker = window(app, 'report_relate_add_win')
  await picker.getByRole('checkbox').first().click()
  await picker.getByRole('tab', { name: '项目' }).click()
  await expect(picker.getByRole('checkbox').filter({ visible: true }).first()).toBeVisible()
  await picker.getByRole('tab', { name: '客户' }).click()
  const customer = picker.getByRole('checkbox').filter({ visible: true }).first()
  // Read while the picker is still open, because the form labels the text box for this customer
  // with the same name.
  const name = (await customer.locator('b').textContent())!
  await customer.click()
  await submit('report_relate_add_win')
  await form.getByRole('textbox', { name }).fill('确认下季度用量')
  await submit('report_add_win')

  await expect(form).toHaveCount(0)
  // The new report is the last in the table only after saving, which the closed form indicates.
  const { reportStartDate, reportEndDate } = server.world.table(workReports).all().at(-1)!
  expect(reportEndDate > reportStartDate).toBe(true)

  const list = window(app, 'report_list_win')
  await list.getByRole('button', { name: '陆知遥的月报' }).first().click()
  const report = window(app, 'report_detail_win')
  await expect(report.getByText('确认下季度用量')).toBeVisible()
  // The name must be exact: '批阅' is also part of labels such as '未批阅' and '批阅人'.
  const act = async (name: string) => {
    await report.getByRole('button', { name: '更多' }).click()
    await app.getByRole('button', { name, exact: true }).click()
  }
  // Both phones have the same report open, and the changes of both are kept.
  const other = await signedIn('sales')
  await openWin(other, 'report_list_win')
  await other.getByRole('button', { name: '陆知遥的月报' }).first().click()
  await other.getByRole('button', { name: '更多' }).click()
  await other.getByRole('button', { name: '编辑', exact: true }).click()
  const otherSubmit = other.getByRole('button', { name: '提交', exact: true })
  // The second phone has to finish loading its form before the first one saves. Its later submit
  // then starts from the older report.
  await expect(other.getByRole('textbox', { name })).toBeVisible()

  await act('编辑')
  const edit = window(app, 'report_edit_win')
  await edit.getByRole('textbox', { name: '工作总结' }).fill('按期完成')
  await submit('report_edit_win')
  await expect(report.getByText('按期完成')).toBeVisible()

  // Opens the entry under its old text and leaves it open while the other phone rewords it and
  // adds a note.
  await report.getByRole('button', { name: '未完成 确认下季度用量' }).click()
  await other.getByRole('textbox', { name }).fill('下季度用量已确认')
  await otherSubmit.click()
  await other.getByRole('button', { name: '未完成 下季度用量已确认' }).click()
  await other.getByRole('textbox', { name: '报告说明' }).fill('客户来电')
  await otherSubmit.click()
  await expect(other.getByText('报告说明：客户来电')).toBeVisible()
  await report.getByRole('radio', { name: '已完成' }).click()
  await submit('report_detail_win')
  // The entry combines the state set here with the text from the other phone, and the next lines
  // look for that phone's note and the summary saved earlier. A submit that overwrote the whole
  // report would lose some of these.
  await expect(report.getByRole('button', { name: '已完成 下季度用量已确认' })).toBeVisible()
  await expect(report.getByText('报告说明：客户来电')).toBeVisible()
  await expect(report.getByText('按期完成')).toBeVisible()

  await act('批阅')
  await report.getByRole('button', { name: '返回' }).click()
  const reports = list.getByRole('button', { name: '陆知遥的月报' })
  const mine = reports.first()
  await expect(mine).toContainText('已批阅')
  await filterBy(list, '报告状态', '未批阅')
  await expect(list.getByRole('button', { name: '未批阅' }).first()).toBeVisible()
  await expect(list.getByRole('button', { name: '已批阅' })).toHaveCount(0)

  await list.getByRole('button', { name: '提交给我的报告' }).click()
  await app.getByRole('menuitemradio', { name: '我提交的报告' }).click()
  await expect(list.locator('.report').filter({ hasNotText: '陆知遥' })).toHaveCount(0)
  // `count()` does not wait, so the assertion before it must first see the list settle on the
  // user's own reports.
  const before = await reports.count()
  await mine.click()
  await act('删除')
  await app.getByRole('button', { name: '确定', exact: true }).click()
  await expect(report).toHaveCount(0)
  await expect(reports).toHaveCount(before - 1)
})

test('a report that is submitted at once waits for the usual recipients of its type', async ({
  app,
  context,
  server: { world },
}) => {
  // Makes the reviewer reveal which reply was used: 104 comes from weekly reports, 103 from the
  // other types.
  for (const report of world.table(workReports).all())
    Object.assign(report, {
      reviewUser: report.reportType === REPORT_TYPE.weekly ? 104 : 103,
      copyUsers: [105, 106],
    })
  await openWin(app, 'report_add_win')
  const form = window(app, 'report_add_win')
  const ofDaily = await holdReply(context, 'findBizWorkReport')
  await choose(form.getByRole('button', { name: '报告类型' }), '日报')
  // The daily request must be caught by the first hold before the second is set up for the weekly
  // one.
  await ofDaily.asked
  const recipients = await holdReply(context, 'findBizWorkReport')
  await choose(form.getByRole('button', { name: '报告类型' }), '周报')
  await choose(form.getByRole('button', { name: '报告日期' }))
  // Starts listening before the click, so that the request cannot slip by unnoticed.
  const saved = app.waitForRequest('**/Api/workReport/save')
  await form.getByRole('button', { name: '提交' }).click()
  await expect(app.getByRole('progressbar')).toBeVisible()
  const late = app.waitForResponse('**/findBizWorkReport')
  // Lets the outdated daily reply in first, with the weekly one still held. If the waiting submit
  // accepted it, the saved reviewer would be 103 instead of 104.
  ofDaily.arrive()
  await late
  recipients.arrive()
  const { reviewUser, workReportUserList } = (await saved).postDataJSON()
  expect([reviewUser, workReportUserList.length]).toEqual([104, 2])
})
