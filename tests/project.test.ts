/*
 * Takes projects through their whole life, and then checks what happens when replies are lost or
 * late or when two users work at once. The long test uses the app for the engineer's part and
 * sends the colleagues' work straight to the server, each with a login of their own. Its helpers
 * look up the project and its plan anew at each use, because ids and states change with every
 * step. The other tests prepare or read the stored rows of the test server, and compare them with
 * what the page shows.
 */
import type { APIRequestContext, Locator, Page } from '@playwright/test'
import { PROJECT_STATE, TASK_STATE } from '@/shared/nodes'
import { projects, type Project } from '../server/data/project'
import { tasks } from '../server/data/task'
import { choose, expect, field, openWin, sample, test, window } from './app.ts'
import { answerRepeat, holdReply, loseReply, NO_REPLY } from './connection.ts'

const NAME = '批量不启动'
const COMPLAINTS = 5
const ENGINEER = 103
/**
 * Approvals and steps name people by user id, while signing in needs the account. An approver
 * whose id is absent here cannot be signed in.
 */
const ACCOUNTS: Record<number, string> = { 102: 'sales', 107: 'hanmo', 108: 'jizhou', 109: 'yelan', 111: 'suning' }

// The type depends on the operation.
// eslint-disable-next-line @typescript-eslint/no-explicit-any
type Reply = any

/**
 * Posts to the server and returns the `data` of the reply. `as` decides whether the body goes out
 * as JSON or as form fields, which depends on the operation.
 */
async function ask(
  request: APIRequestContext,
  path: string,
  body: object,
  as: 'data' | 'form' = 'data',
): Promise<Reply> {
  const reply = await (await request.post(`/Api/${path}`, { [as]: body })).json()
  // The result of an operation is in the `code` of the body, so a failure stops the test here,
  // with the path and the server's message.
  expect(reply.code, `${path}: ${reply.msg}`).toBe(200)
  return reply.data
}

/**
 * Presses a button in whichever alert dialog is open, so there must be just one. The exact name
 * keeps a longer label from matching.
 */
const answer = (page: Page, name: string) =>
  page.getByRole('alertdialog').getByRole('button', { name, exact: true }).click()

test.use({ account: 'engineer' })

// Follows one project from the template to the archive. Each part leaves the plan in the state
// that the next one needs, so the order of the parts cannot be changed.
test('a project is created, started, worked on, approved and archived', async ({
  app: page,
  playwright,
  baseURL,
  signedIn,
}) => {
  // Allows five minutes for the whole flow.
  test.setTimeout(300_000)
  const detail = window(page, 'project_detail_win')
  const list = window(page, 'project_list_win')
  const tab = (name: string) => detail.getByRole('tab', { name }).click()

  /** Colleagues work on phones of their own. */
  async function as(account: string) {
    // A new request context has its own cookies, so signing in here does not replace the
    // engineer's login in the page.
    const request = await playwright.request.newContext({ baseURL })
    await request.post('/Api/login/login', { form: { account, password: 'velmor1', deviceId: '' } })
    return request
  }
  // Looks the project up by name at each call and takes the first match; before it is created, the
  // result is undefined.
  const found = async () =>
    (
      await ask(page.request, 'workflow/queryListByOptimize', {
        configId: COMPLAINTS,
        page: 1,
        rows: 10,
        type: 'all',
        workflowName: NAME,
      })
    ).data[0]
  // Reads the plan again at each call, so the returned step has its current ids, approval points
  // and state.
  async function step(name: string) {
    const { links } = await ask(page.request, 'workflow/get', { id: (await found()).id, taskParam: null })
    // Joins the nodes of all stages and returns the first whose name contains the text. Nodes
    // without a `nodeName` are compared by their `taskContent`.
    return links
      .flatMap(({ nodes }: Reply) => nodes)
      .find((node: Reply) => (node.nodeName ?? node.taskContent).includes(name))
  }
  // Starts, fills in and finishes a step, in this order. The plan's node and its task have
  // separate ids: starting and finishing take the node's, editing the task's.
  async function work(request: APIRequestContext, name: string) {
    const { id: nodeId, businessId: id } = await step(name)
    const files = ['taskImage', 'taskAttachment'].map((fieldCode) => ({
      fieldCode,
      dicKey: 'velmor_sample-board-1.svg',
      dicValue: '图片',
    }))
    await ask(request, 'workflow/link/node/start', { nodeId }, 'form')
    await ask(request, 'projectTask/edit', { id, taskRemark: '已处理', bizAttachmentVoList: files })
    await ask(request, 'workflow/link/node/finishTaskNode', { nodeId }, 'form')
  }
  // Agrees at the first approval point of the step.
  const agree = async (request: APIRequestContext, name: string) =>
    ask(request, 'workflow/link/node/point/approval', { pointId: (await step(name)).points[0].id }, 'form')
  /** Lets all approvers agree, one after the other. */
  async function agreeToAll(approvalId: string) {
    // Reads the approval again in each round, because one agreement can bring up the next flow.
    // With two flows of one approver each there are three rounds, the last of which finds no flow
    // with status '2' and ends.
    const { flows } = await ask(page.request, 'approval/getApprovalDetails', { id: approvalId }, 'form')
    const now = ({ status }: Reply) => status === '2'
    const flow = flows.find(now)
    if (!flow) return
    // Within the flow, the approver whose own entry has the status '2' is the one who agrees, with
    // a login of their own.
    await ask(await as(ACCOUNTS[flow.userAuthorityList.find(now).userId]), 'approval/flowAgree', {
      approvalId,
      flowId: flow.id,
    })
    await agreeToAll(approvalId)
  }
  // Signed in once and reused for the steps these two carry out; steps of the engineer use
  // `page.request`, which shares the login of the page.
  const [sales, planner] = await Promise.all([102, 111].map((id) => as(ACCOUNTS[id])))

  // ---- the project is created from its template and started
  await page.getByRole('button', { name: '项目', exact: true }).click()
  await page.getByRole('combobox', { name: '分类' }).selectOption({ index: 1 })
  await expect(page.getByRole('combobox', { name: '分组' })).toBeEnabled()
  // Clears the category again, which was chosen just to see that it enables the groups.
  await page.getByRole('combobox', { name: '分类' }).selectOption('')
  await page.getByRole('button', { name: /^客诉处理/ }).click()
  await list.getByRole('button', { name: '新增' }).click()
  const form = window(page, 'project_add_win')
  await form.getByRole('textbox', { name: '项目名称' }).fill(NAME)
  await form.getByRole('textbox', { name: '故障现象' }).fill('上电后无输出')
  // A return makes the quantity necessary; the test of the lost reply chooses '0' here and submits
  // without one.
  await form.getByRole('combobox', { name: '是否退货' }).selectOption('1')
  await form.getByRole('button', { name: '提交' }).click()
  await expect(page.getByText('请完善带*项')).toBeVisible()
  await form.getByRole('textbox', { name: '退货数量' }).fill('30')
  for (const label of ['涉及产品', '严重程度']) await choose(field(form, label).getByRole('button').first())
  await form.getByRole('button', { name: '提交' }).click()
  await list.getByRole('button', { name: NAME }).click()
  await answer(page, '立即开始')
  await expect(page.getByText('项目已开始')).toBeVisible()
  // Carried out through requests, so the app learns of this progress when it loads the project
  // again.
  for (const name of ['登记与初步答复', '不良品回收']) await work(sales, name)
  await list.getByRole('button', { name: /^筛选/ }).click()
  // Each round opens the picker of one condition, chooses in it and goes back to the filter, which
  // is applied once after both.
  for (const [label, choice] of [
    ['项目名称', NAME],
    ['负责人', '顾听澜'],
  ]) {
    await page.getByRole('button', { name: label, exact: true }).click()
    await page.getByRole('button', { name: choice, exact: true }).click()
    await page.goBack()
  }
  await page.getByRole('button', { name: '确定' }).click()
  await expect(list.locator('.project-card')).toHaveCount(1)
  await list.locator('.project-card').click()

  // ---- the next stage has a task that cannot be finished without its file
  await expect(detail.getByText('登记与初步答复')).toBeVisible()
  await tab('跟进记录')
  await expect(detail.getByText('没有相关内容')).toBeVisible()
  await tab('项目成员')
  const members = window(page, 'project_participator_win')
  // Takes the place to search in, because the same person is looked for both in the project and in
  // the window that manages its members.
  const newcomer = (place: Locator) => place.getByRole('listitem').filter({ hasText: '闻舒' })
  await detail.getByRole('button', { name: '成员管理' }).click()
  await members.getByRole('button', { name: '新增成员' }).click()
  const people = window(page, 'common_participator_win')
  await people.getByPlaceholder('搜索').fill('闻舒')
  await people.getByRole('button', { name: '闻舒' }).click()
  await people.getByRole('button', { name: '确定' }).click()
  await members.getByRole('button', { name: '保存' }).click()
  await expect(newcomer(detail)).toBeVisible()
  await detail.getByRole('button', { name: '成员管理' }).click()
  await newcomer(members).getByRole('button', { name: '移除' }).click()
  await members.getByRole('button', { name: '保存' }).click()
  await expect(members).toHaveCount(0)
  await expect(newcomer(detail)).toHaveCount(0)
  await tab('项目总览')
  await expect(detail.getByText('所有审批点:')).toBeVisible()
  // The first click follows the project and the second undoes it, so the project ends as it began.
  for (const isFollowed of [true, false]) {
    await detail.getByRole('button', { name: '关注' }).click()
    await expect(detail.getByRole('button', { name: '关注', pressed: isFollowed })).toBeVisible()
  }
  await tab('任务列表')
  await detail.getByRole('button', { name: '新增', exact: true }).click()
  await page.getByRole('button', { name: '新增任务环节' }).click()
  await page.getByRole('alertdialog').getByRole('textbox').fill('回访')
  await answer(page, '确定')

  // The total of five includes the stage 回访 that was just added.
  await expect(detail.getByLabel('第1个环节，共5个')).toBeVisible()
  // The swipe would land on the progress mask if that still covered the page.
  await expect(page.locator('[data-page=mask_progress]')).toHaveCount(0)
  // The swipe goes through the browser's debugging protocol, which produces a real touch gesture:
  // 250 pixels to the left lead to the next stage.
  const phone = await page.context().newCDPSession(page)
  await phone.send('Input.synthesizeScrollGesture', { x: 300, y: 700, xDistance: -250, yDistance: 0, speed: 2000 })
  await expect(detail.getByLabel('第2个环节，共5个')).toBeVisible()
  await detail.getByRole('button', { name: '开始任务' }).click()
  await answer(page, '确定')
  // The task has no file yet, so this attempt must be refused. The same button succeeds after the
  // upload.
  await detail.getByRole('button', { name: '完成任务' }).click()
  await expect(page.getByText('请上传附件后才能完成任务')).toBeVisible()
  await detail.getByRole('button', { name: /失效分析/ }).click()
  // Waiting starts before the click that opens the chooser. The promise is awaited afterwards,
  // since awaiting it here would block the click.
  const chooser = page.waitForEvent('filechooser')
  await window(page, 'task_detail_win').getByRole('button', { name: '上传附件' }).click()
  // The file exists in memory only, with just the start of a PDF as its content.
  await (await chooser).setFiles({ name: '切片报告.pdf', mimeType: 'application/pdf', buffer: Buffer.from('%PDF-1.4') })
  await expect(window(page, 'task_detail_win').getByText('切片报告.pdf')).toBeVisible()
  await window(page, 'task_detail_win').getByRole('button', { name: '返回' }).click()
  await detail.getByRole('button', { name: '完成任务' }).click()
  await answer(page, '确定')

  // ---- its result is discussed and decided, with the required fields of the project's form
  await detail.getByRole('button', { name: /原因确认/ }).click()
  const point = window(page, 'project_form_win')
  await point.getByRole('button', { name: '讨论' }).click()
  await page.getByRole('textbox', { name: '讨论' }).fill('软启动电容偏小')
  await window(page, 'approval_discuss_win').getByRole('button', { name: '讨论' }).click()
  await expect(point.getByText('软启动电容偏小')).toBeVisible()
  // The other approver opens the form before anything is filled in.
  const other = await signedIn(ACCOUNTS[109])
  const { id: pid, authorities } = (await step('失效分析')).points[0]
  // Turns the list of field rights into an object by field id, so entries for a and b become { a:
  // …, b: … }. The window takes it as JSON text.
  const rights = Object.fromEntries(authorities.map(({ fieldId, authority }: Reply) => [fieldId, authority]))
  await openWin(other, 'project_form_win', { id: (await found()).id, pid, data: JSON.stringify(rights), pageTitle: '' })
  // Once the field is visible, this form has loaded without the cause entered below, so its later
  // agreement is based on older content.
  await expect(other.getByRole('textbox', { name: '根本原因' })).toBeVisible()

  await point.getByRole('textbox', { name: '根本原因' }).fill('软启动电容批次不良')
  // Handing the point over would discard the input.
  await point.getByRole('button', { name: '转交' }).click()
  // Cancelling must keep the form as it is, because the cause typed above is submitted next.
  await answer(page, '取消')
  // Set up before the click, so that it applies to this very decision.
  await loseReply(page.context(), 'point/approvalWithFormData')
  await point.getByRole('button', { name: '同意' }).click()
  // Both messages appear in the same place one after the other, so they have to be expected in
  // this order.
  await expect(page.getByRole('status')).toHaveText(NO_REPLY)
  await expect(page.getByRole('status')).toHaveText('填写的内容已保存')
  await point.getByRole('button', { name: '返回' }).click()
  // The decision is stored, so that the point waits only for the other approver, who agrees without changes.
  await detail.getByRole('button', { name: /原因确认/ }).click()
  await expect(point.getByRole('button', { name: '讨论' })).toBeVisible()
  await expect(point.getByRole('button', { name: '同意' })).toHaveCount(0)
  await other.getByRole('button', { name: '同意' }).click()
  await expect(window(other, 'project_form_win')).toHaveCount(0)
  // The form of the other approver was opened before the cause was entered, and agreeing with it
  // must not overwrite the cause with an empty value.
  await expect(point.getByText('软启动电容批次不良')).toBeVisible()
  await point.getByRole('button', { name: '返回' }).click()

  // ---- the plan requires an approval
  await tab('我的待办')
  await detail.getByRole('button', { name: '去发起' }).click()
  const approval = window(page, 'approval_add_win')
  await choose(field(approval, '不良记录').getByRole('button').first())
  await approval.getByRole('textbox', { name: '返工数量' }).fill('300')
  await approval.getByRole('textbox', { name: '返工方案' }).fill('更换电容后全检')
  // The approval is launched, but linking it to the plan fails. Only the link is retried.
  await page.route('**/linkNodeWithApprovalInfo', (route) => route.abort(), { times: 1 })
  await approval.getByRole('button', { name: '提交' }).click()
  await expect(approval.getByText('审批已发起，但可能没有关联到项目')).toBeVisible()
  // The request was aborted a single time, so this one gets through and the window closes.
  await approval.getByRole('button', { name: '关联项目' }).click()
  await expect(approval).toHaveCount(0)

  // ---- the remaining steps
  await agreeToAll((await step('返工申请')).approvalInfo.id)
  // The step is read again after the agreements. The approval as a whole has its status as a
  // number here, unlike the text that `agreeToAll` compares.
  expect((await step('返工申请')).approvalInfo.status).toBe(3)
  await tab('项目动态')
  // Considers just the visible matches, and needs at least one of them.
  await expect(detail.getByText('返工申请').filter({ visible: true })).not.toHaveCount(0)
  await work(planner, '改善措施落实')
  await work(page.request, '提交8D报告')
  await agree(sales, '提交8D报告')
  // Tapping the selected tab reloads it.
  await tab('项目动态')
  await expect(detail.getByText('项目归档')).toBeVisible()
  await tab('项目信息')
  await expect(detail.getByText('软启动电容批次不良')).toBeVisible()
})

test('a new project whose reply was lost stays one project, also after a reload of the app', async ({
  app: page,
  context,
  server,
}) => {
  // Builds a new array from the stored projects at each call, so `before` stays as it was when
  // projects are added.
  const names = () =>
    server.world
      .table(projects)
      .all()
      .map(({ workflowName }) => workflowName)
  const before = names()
  const form = window(page, 'project_add_win')
  const name = form.getByRole('textbox', { name: '项目名称' })
  const open = () => openWin(page, 'project_add_win', { currentWorkflowTempleId: COMPLAINTS })
  await open()
  await name.fill(NAME)
  await form.getByRole('textbox', { name: '故障现象' }).fill('上电后无输出')
  await form.getByRole('combobox', { name: '是否退货' }).selectOption('0')
  for (const label of ['涉及产品', '严重程度']) await choose(field(form, label).getByRole('button').first())
  await loseReply(context, 'Api/workflow/save')
  await form.getByRole('button', { name: '提交' }).click()
  await expect(page.getByRole('status')).toHaveText(NO_REPLY)
  // The server has stored the project although the app was told nothing, which is what makes a
  // second submission risky.
  expect(names()).toEqual([...before, NAME])

  await page.reload()
  await open()
  // The input has survived the reload, and the app offers to restore it.
  await answer(page, '恢复')
  await name.fill(`${NAME}（更正）`)
  await form.getByRole('button', { name: '提交' }).click()
  await expect(form).toHaveCount(0)
  // The corrected name stands in place of the first one. A second project would show up here as an
  // additional name.
  expect(names()).toEqual([...before, `${NAME}（更正）`])
  // The next project starts empty.
  await open()
  await expect(name).toHaveValue('')
})

test('a stage that may have been stored keeps its name while the user looks at the plan', async ({
  app: page,
  context,
  server,
}) => {
  const isMine = ({ workflowState, chargeUser }: Project) =>
    workflowState === PROJECT_STATE.ongoing && chargeUser === ENGINEER
  // The number of stages before the addition is needed below, so this relies on `links` not
  // growing when the server adds one.
  const { id, links } = sample(server.world, projects, isMine)
  await openWin(page, 'project_detail_win', { workflowId: id })
  // Identified by its title, because the question about repeating is not the prompt for the name.
  const prompt = page.getByRole('alertdialog', { name: '请输入环节名称' })
  const open = async () => {
    await page.getByRole('button', { name: '新增', exact: true }).click()
    await page.getByRole('button', { name: '新增任务环节' }).click()
  }
  await open()
  await prompt.getByRole('textbox').fill('回访')
  await loseReply(context, 'Api/workflow/link/add')
  await answer(page, '确定')
  await expect(page.getByRole('status')).toHaveText(NO_REPLY)
  await answer(page, '取消')
  // The stage was stored despite the lost reply, and the plan shows it after the prompt is
  // cancelled.
  await expect(page.getByLabel(`第1个环节，共${links.length + 1}个`)).toBeVisible()
  await open()
  await expect(prompt.getByRole('textbox')).toHaveValue('回访')
  await answer(page, '确定')
  // Sending the same name again is not done silently: the app asks first, and here the user
  // declines.
  await answerRepeat(page, '取消')

  // The user looks for it after restarting the app.
  await page.reload()
  await openWin(page, 'project_detail_win', { workflowId: id })
  await open()
  // Typed anew this time, and the app still has to recognise the name from before the restart.
  await prompt.getByRole('textbox').fill('回访')
  await answer(page, '确定')
  await answerRepeat(page, '已经保存')
  await expect(prompt).toHaveCount(0)
  // The name was confirmed three times, yet just one stage was added.
  expect(server.world.table(projects).find(id)!.links).toHaveLength(links.length + 1)
})

test('tasks are started one after the other, although the plan still loads after the first', async ({
  app: page,
  context,
  server,
}) => {
  const { workflowId } = sample(server.world, tasks, ({ nodeState }) => nodeState === 'WAITING')
  // Takes the first two tasks of a project that has a waiting one. These are the stored rows, so
  // changes to them reach the server and its changes show up in them.
  const mine = server.world
    .table(tasks)
    .all()
    .filter((task) => task.workflowId === workflowId)
    .slice(0, 2)
  // Gives both tasks to the signed-in user and puts them in the same unstarted state, so that each
  // offers its start button.
  for (const task of mine)
    Object.assign(task, { taskExecutor: ENGINEER, nodeState: 'WAITING', taskState: TASK_STATE.open })
  server.world.table(projects).find(workflowId)!.chargeUser = ENGINEER
  await openWin(page, 'project_detail_win', { workflowId })
  // Finds a task by its text, so the two texts must differ.
  const start = ({ taskContent }: (typeof mine)[number]) =>
    page.locator('.plan-task').filter({ hasText: taskContent }).getByRole('button', { name: '开始任务' })

  await start(mine[0]).click()
  // Set up between the question and its confirmation, so the held reply is the one for the plan
  // that loads after the first start.
  const late = await holdReply(context, 'Api/workflow/get')
  await answer(page, '确定')
  await late.asked
  // Asks about the second task while the plan is still loading. The reply released next must not
  // close that question or redirect it to another task.
  await start(mine[1]).click()
  late.arrive()
  await answer(page, '确定')
  // Polls the stored rows, since the server may handle the second start a moment after the click.
  await expect.poll(() => mine.map(({ nodeState }) => nodeState)).toEqual(['DOING', 'DOING'])
  for (const task of mine) await expect(start(task)).toHaveCount(0)
})

test('two users fill in the same project form, and both inputs are kept', async ({ signedIn, server }) => {
  // The window takes both ids of the project, with `relId` passed as `id`.
  const { id: workflowId, relId: id } = server.world.table(projects).find(2)!
  // The same account on two phones with separate pages, so neither sees the unsaved input of the
  // other.
  const phones = [await signedIn('admin'), await signedIn('admin')]
  // Both forms are filled in before either is saved, so the second one is saved from a state that
  // lacks the first one's changes. The index keeps the entries apart: 第0项 and 第1项.
  for (const [i, page] of phones.entries()) {
    await openWin(page, 'project_detail_win', { id, workflowId })
    const detail = window(page, 'project_detail_win')
    await detail.getByRole('tab', { name: '项目信息' }).click()
    await detail.getByRole('button', { name: '编辑' }).click()
    await detail.getByRole('button', { name: '新增' }).click()
    // The row just added is the last one, so the existing rows stay unchanged.
    await detail.getByRole('textbox', { name: /项目$/ }).last().fill(`第${i}项`)
    // Selecting the tab again reloads it.
    await detail.getByRole('tab', { name: '项目成员' }).click()
    await detail.getByRole('tab', { name: '项目信息' }).click()
    const chooser = page.waitForEvent('filechooser')
    await field(detail, '产品规格书').getByRole('button', { name: '上传附件' }).click()
    await (
      await chooser
    ).setFiles({ name: `规格${i}.pdf`, mimeType: 'application/pdf', buffer: Buffer.from('%PDF-1.4') })
    await expect(detail.getByText(`规格${i}.pdf`)).toBeVisible()
  }
  for (const page of phones) {
    await page.getByRole('button', { name: '保存' }).click()
    // The button disappears once saving is done, so the second phone saves after the first has
    // finished.
    await expect(page.getByRole('button', { name: '保存' })).toHaveCount(0)
  }
  // The second phone saved last and must show the entries of both. A count of one rules out a lost
  // entry as well as a doubled one.
  for (const entered of ['第0项', '第1项', '规格0.pdf', '规格1.pdf'])
    await expect(phones[1].getByText(entered)).toHaveCount(1)
})
