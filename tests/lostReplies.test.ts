import type { Locator, Page } from '@playwright/test'
import { OFFER_STATE } from '@/shared/dictionaries'
import { APPROVAL_LIST, APPROVAL_STATE, FLOW_NODE, DECISION, type ApprovalList } from '@/shared/approvals'
import { MESSAGE } from '@/shared/messages'
import { BUGS, TASKS } from '@/shared/modules'
import { MEMBER_TYPE } from '@/shared/nodes'
import { AUTHORITY } from '@/shared/resources'
import { approvals, currentNode, type Approval } from '../server/data/approval'
import { mustDecide } from '../server/data/approvalFlow'
import { bugs } from '../server/data/bugList'
import { orders, quotations } from '../server/data/orders'
import { customers } from '../server/data/customer'
import { demandSteps } from '../server/data/demandSteps'
import { demands } from '../server/data/demand'
import { followUps } from '../server/data/followUp'
import { relations } from '../server/data/relations'
import { tasks } from '../server/data/task'
import { visits } from '../server/data/visits'
import { workReports } from '../server/data/workReport'
import { resources } from '../server/data/resources'
import { comments } from '../server/store/comments'
import { messages } from '../server/store/messages'
import type { Stored } from '../server/store/table'
import type { TableDefinition, World } from '../server/store/world'
import type { ParamsOf } from '../src/kit/pages'
import { choose, expect, field, openWin, sample, test, window } from './app.ts'
import { answerRepeat, loseReply, loseRequest, NO_REPLY } from './connection.ts'
import { myTask, ongoingProject, openTask, TASK } from './tasks.ts'

/*
 * In a lift, either the request is lost or the reply to it. The user cannot tell, so the app must not say that a change
 * has succeeded or failed. These tables try both with each family of changes, and compare what the user reads with what
 * the server has stored.
 */

/** The signed-in user. */
const ADMIN = 101
/** Returns the approvals of a kind that wait for the user. */
const waitingApprovals = (world: World, name: string) =>
  world
    .table(approvals)
    .all()
    .filter((approval) => approval.approvalName === name && mustDecide(currentNode(approval), ADMIN))
/** Returns an approval that the user has launched and may revoke. */
const myLaunch = (world: World) =>
  sample(world, approvals, ({ createUser, status }) => createUser === ADMIN && status === APPROVAL_STATE.ongoing)
const openApproval = (page: Page, { id }: Approval, type: ApprovalList = APPROVAL_LIST.waiting) =>
  openWin(page, 'approval_detail_win', { id: String(id), pageTitle: '', type })
/** Taps 同意 and returns the tap that confirms it. */
async function agreeTo(page: Page, approval: Approval) {
  await openApproval(page, approval)
  await page.getByRole('button', { name: '同意' }).click()
  return () => page.getByRole('button', { name: '确认同意' }).click()
}

/** 乔忆, who has no tasks in projects. */
const NEWCOMER = 112
/** Makes the user the owner of an ongoing project. Its other members have no special roles. */
function myProject(world: World) {
  const project = ongoingProject(world)
  if (project.chargeUser === ADMIN) return project
  const members = [project.chargeUser, ...project.participators.map(({ participator }) => participator)]
  project.participators = members
    .filter((id) => id !== ADMIN)
    .map((participator) => ({ participator, participatorType: MEMBER_TYPE.member, fromConfig: null }))
  return Object.assign(project, { chargeUser: ADMIN })
}

const openPoints = (world: World) =>
  world
    .table(tasks)
    .all()
    .flatMap(({ workflowId, points }) => points.map((point) => ({ workflowId, point })))
    .filter(({ point }) => point.pointState === DECISION.open)
/** Lets the user alone decide on the result of a task, and returns the parameters of that approval point's window. */
function myPoint(world: World) {
  const [{ workflowId: id, point }] = openPoints(world)
  point.pointUsers = [{ userId: ADMIN, status: DECISION.open }]
  return { id, pid: point.id, data: '{}', pageTitle: '' }
}
/** Whether the user has decided, or handed the decision over. */
const hasDecided = (world: World) =>
  !openPoints(world).some(({ point }) =>
    point.pointUsers.some(({ userId, resultCode }) => userId === ADMIN && !resultCode),
  )

/** Returns the first record, which the tests change. */
const first = <R extends Stored>(world: World, table: TableDefinition<R>) => sample(world, table, () => true)
const myReport = (world: World) =>
  sample(world, workReports, ({ createUser, items }) => createUser === ADMIN && items.length)
/** Opens the user's own report, which they also review. */
async function openReport(page: Page, world: World) {
  const report = myReport(world)
  report.reviewUser = ADMIN
  report.reportState = '0'
  await openWin(page, 'report_detail_win', { id: report.id })
}
/** Opens the page for visits and chooses the first customer. */
async function openVisit(page: Page) {
  await openWin(page, 'sign_win')
  await page.getByRole('button', { name: '请选择客户' }).click()
  await window(page, 'sign_customer_select_mask').locator('.choice').first().click()
}

interface Change {
  /** The end of the operation's path. */
  operation: string
  /** Does everything up to the tap that sends the change, and returns that tap. */
  prepare: (page: Page, world: World) => Promise<() => Promise<unknown>>
}

const FILES = 'file_management_com_win'
const countFiles = (world: World) => world.table(resources).all().length
const fileNamed = (world: World, name: string) =>
  world
    .table(resources)
    .all()
    .find(({ showName }) => showName === name)
/** The right of a colleague to the folder 销售工具. */
const rightOf = (world: World, userId: number) =>
  fileNamed(world, '销售工具')!.permissions.find(({ subjectId }) => subjectId === userId)
/** Opens the menu of the first file whose name contains the text, and taps an action. */
async function fileMenu(page: Page, list: string, name: string, action: string) {
  await window(page, list)
    .getByRole('button', { name: `${name}：更多操作` })
    .first()
    .click()
  await page.getByRole('button', { name: action, exact: true }).click()
}

/** Something new, which could be stored twice. */
interface NewRecord extends Change {
  /** Returns how many there are on the server. */
  count: (world: World) => number
}
const newRecords: Record<string, NewRecord> = {
  'a record': {
    operation: 'Api/bugList/save',
    async prepare(page, world) {
      await openWin(page, 'common_add_new_win', { type: 'bugList', pageBusinessCode: '1005' })
      const form = window(page, 'common_add_new_win')
      await form.getByRole('textbox', { name: '标题' }).fill(`低温启动失败 ${world.table(bugs).all().length}`)
      await choose(form.getByRole('button', { name: '严重程度' }), '严重')
      return () => form.getByRole('button', { name: '确定' }).click()
    },
    count: (world) => world.table(bugs).all().length,
  },
  'a comment': {
    operation: 'Api/comment/save',
    async prepare(page) {
      await openWin(page, 'common_detail_win', { pageBusinessCode: '1005', row_from_list: { id: 7 } })
      const record = window(page, 'common_detail_win')
      await record.getByRole('tab', { name: '讨论' }).click()
      await record.getByLabel('讨论内容').fill('数据在这里')
      return () => record.getByRole('button', { name: '发送' }).click()
    },
    count: (world) => world.table(comments).all().length,
  },
  'a folder': {
    operation: 'Api/resourceInfo/insert',
    async prepare(page, world) {
      await openWin(page, FILES)
      await window(page, FILES).getByRole('button', { name: '上传或新建文件夹' }).click()
      await page.getByRole('button', { name: '新建文件夹', exact: true }).click()
      await page.getByPlaceholder('输入文件夹名称').fill(`样品照片 ${countFiles(world)}`)
      return () => page.getByRole('button', { name: '提交' }).click()
    },
    count: countFiles,
  },
  'a file in a folder': {
    operation: 'Api/resourceInfo/insert',
    async prepare(page) {
      await openWin(page, FILES)
      await window(page, FILES).getByRole('button', { name: '上传或新建文件夹' }).click()
      const again = page.getByRole('button', { name: '重新上传纹波.txt' })
      return async () => {
        if (await again.isVisible()) return again.click()
        const chooser = page.waitForEvent('filechooser')
        await page.getByRole('button', { name: '上传', exact: true }).click()
        await (await chooser).setFiles({ name: '纹波.txt', mimeType: 'text/plain', buffer: Buffer.from('12 mV') })
      }
    },
    count: countFiles,
  },
  "a public copy of a project's file": {
    operation: 'Api/resourceInfo/synchronization',
    async prepare(page) {
      await openWin(page, 'file_management_project_win')
      await fileMenu(page, 'file_management_project_win', '', '同步')
      await window(page, 'file_management_move_win').getByText('培训资料').click()
      return () => page.getByRole('button', { name: '同步到当前目录' }).click()
    },
    count: countFiles,
  },
  'a task': {
    operation: 'Api/workflow/link/node/newTaskNode',
    async prepare(page, world) {
      const { id: workflowId, relId: projectId, links } = ongoingProject(world)
      const stage = { projectId, workflowId, workflowLinkId: links[0].id, templateId: 1 }
      await openWin(page, 'task_add_win', stage as ParamsOf<'task_add_win'>)
      const form = window(page, 'task_add_win')
      await form.getByRole('textbox', { name: '任务内容' }).fill(TASK)
      return () => form.getByRole('button', { name: '创建' }).click()
    },
    count: (world) => world.table(tasks).all().length,
  },
  'an approval': {
    operation: 'Api/approval/saveApproval',
    async prepare(page) {
      await openWin(page, 'approval_add_win', { data: { id: 10023, approvalName: '需求立项评审' } })
      const form = window(page, 'approval_add_win')
      await choose(field(form, '需求').getByRole('button').first())
      await choose(field(form, '优先级').getByRole('button').first(), '紧急')
      return () => form.getByRole('button', { name: '提交' }).click()
    },
    count: (world) => world.table(approvals).all().length,
  },
  'the opinion before a decision': {
    operation: 'Api/comment/save',
    prepare: (page, world) =>
      agreeTo(page, [...waitingApprovals(world, '出差申请'), ...waitingApprovals(world, '请假申请')][0]),
    count: (world) => world.table(comments).all().length,
  },
  'an order': {
    operation: 'Api/ordermanagementInfo/insert',
    async prepare(page) {
      await openWin(page, 'common_order_add_win', {})
      const form = window(page, 'common_order_add_win')
      for (const label of ['供应商', '客户名称']) await choose(form.getByRole('button', { name: label }), '禾岫云')
      await choose(form.getByRole('button', { name: '产品型号' }), 'YLY62079')
      await form.getByRole('textbox', { name: '数量' }).fill('3')
      return () => form.getByRole('button', { name: '提交' }).click()
    },
    count: (world) => world.table(orders).all().length,
  },
  'a price': {
    operation: 'Api/ordermanagementPrice/insertDiscountPrice',
    async prepare(page) {
      await openWin(page, 'common_price_simp_add_win', {})
      const form = window(page, 'common_price_simp_add_win')
      await choose(form.getByRole('button', { name: '客户名称' }), '禾岫云')
      await choose(form.getByRole('button', { name: '产品型号' }), 'YLY62079')
      await form.getByRole('textbox', { name: '优惠价格' }).fill('0.0123')
      return () => form.getByRole('button', { name: '提交' }).click()
    },
    count: (world) =>
      world
        .table(quotations)
        .all()
        .flatMap(({ discountPriceList }) => discountPriceList).length,
  },
  'a stage of a project': {
    operation: 'Api/workflow/link/add',
    async prepare(page, world) {
      await openWin(page, 'project_detail_win', { workflowId: myProject(world).id })
      await window(page, 'project_detail_win').getByRole('button', { name: '新增', exact: true }).click()
      await page.getByRole('button', { name: '新增任务环节' }).click()
      const prompt = page.getByRole('alertdialog', { name: '请输入环节名称' })
      await prompt.getByRole('textbox').fill('回访')
      return () => prompt.getByRole('button', { name: '确定' }).click()
    },
    count: (world) => myProject(world).links.length,
  },
  'a step of a demand': {
    operation: 'Api/demand/addDemandFollowUpRecord',
    async prepare(page, world) {
      await openWin(page, 'need_step_add_win', { demandId: first(world, demands).id })
      const form = window(page, 'need_step_add_win')
      await form.getByRole('textbox').fill('首批已出货')
      return () => form.getByRole('button', { name: '提交' }).click()
    },
    count: (world) => world.table(demandSteps).all().length,
  },
  'a follow-up': {
    operation: 'Api/routineFollowUpRecord/save',
    async prepare(page, world) {
      const { id: customerId, customerName } = first(world, customers)
      await openWin(page, 'record_add_win', { customerId, customerName })
      const form = window(page, 'record_add_win')
      await form.getByRole('textbox', { name: '跟进内容' }).fill('电话未接')
      await choose(form.getByRole('button', { name: /^跟进方式/ }))
      return () => form.getByRole('button', { name: '提交' }).click()
    },
    count: (world) => world.table(followUps).all().length,
  },
  'a work report': {
    operation: 'Api/workReport/save',
    async prepare(page) {
      await openWin(page, 'report_add_win')
      const form = window(page, 'report_add_win')
      await choose(form.getByRole('button', { name: '报告类型' }), '周报')
      await choose(form.getByRole('button', { name: '报告日期' }))
      await choose(form.getByRole('button', { name: '批阅人' }))
      return () => form.getByRole('button', { name: '提交' }).click()
    },
    count: (world) => world.table(workReports).all().length,
  },
}

for (const [name, { operation, prepare, count }] of Object.entries(newRecords))
  test(`${name} is stored once, whatever was lost`, async ({ app: page, context, server }) => {
    for (const [lose, answer] of [
      [loseRequest, '再次提交'],
      [loseReply, '已经保存'],
    ] as const) {
      const before = count(server.world)
      const send = await prepare(page, server.world)
      await lose(context, operation)
      await send()
      await expect(page.getByText(NO_REPLY)).toBeVisible()
      await send()
      await answerRepeat(page, answer)
      // Only the user knows.
      if (answer === '已经保存') await expect(page.getByRole('status').getByText(/成功$/)).toHaveCount(0)
      await expect(page.getByRole('progressbar')).toHaveCount(0)
      await expect.poll(() => count(server.world)).toBe(before + 1)
    }
  })

/** A change of something that exists. Sending it again does no harm. */
interface Edit extends Change {
  /** Returns whether the change is stored. */
  isStored: (world: World) => boolean
}
const bug = (world: World, id: number) =>
  world
    .table(bugs)
    .all()
    .find((each) => each.id === id)
const edits: Record<string, Edit> = {
  'a field of a record': {
    operation: 'Api/bugList/edit',
    async prepare(page) {
      await openWin(page, 'common_detail_win', { pageBusinessCode: '1005', row_from_list: { id: 5 } })
      const record = window(page, 'common_detail_win')
      await record.getByLabel('编辑').click()
      await record.getByRole('textbox', { name: '标题' }).fill('上电过冲')
      return () => record.getByRole('button', { name: '确定' }).click()
    },
    isStored: (world) => bug(world, 5)?.bugTitle === '上电过冲',
  },
  'the name of a file': {
    operation: 'Api/resourceInfo/update',
    async prepare(page) {
      await openWin(page, FILES)
      await fileMenu(page, FILES, '资料归档须知.txt', '重命名')
      await page.getByPlaceholder('输入文件名称').fill('归档须知.txt')
      return () => page.getByRole('button', { name: '提交' }).click()
    },
    isStored: (world) => !!fileNamed(world, '归档须知.txt'),
  },
  'the folder of a file': {
    operation: 'Api/resourceInfo/move',
    async prepare(page) {
      await openWin(page, FILES)
      await fileMenu(page, FILES, '资料归档须知.txt', '移动')
      await window(page, 'file_management_move_win').getByText('培训资料').click()
      return () => page.getByRole('button', { name: '移动到当前目录' }).click()
    },
    isStored: (world) => !!fileNamed(world, '资料归档须知.txt')!.parentId,
  },
  "a colleague's right to a file": {
    operation: 'Api/resourcePermission/update',
    async prepare(page) {
      await openWin(page, FILES)
      await fileMenu(page, FILES, '销售工具', '权限设置')
      return async () => {
        await page.getByRole('button', { name: /^陆知遥/ }).click()
        await page.getByRole('button', { name: '可查看' }).last().click()
      }
    },
    isStored: (world) => rightOf(world, 102)?.authority === AUTHORITY.view,
  },
  'a text of a task': {
    operation: 'Api/projectTask/edit',
    async prepare(page, world) {
      const remark = (await openTask(page, world)).getByRole('textbox', { name: '备注' })
      await remark.fill('结果合格')
      return async () => {
        await remark.fill(`${await remark.inputValue()}。`)
        await remark.blur()
      }
    },
    isStored: (world) => /^结果合格。+$/.test(myTask(world).taskRemark),
  },
  'the end of a task': {
    operation: 'Api/workflow/link/node/changeTaskNodeWithAdventure',
    async prepare(page, world) {
      const task = await openTask(page, world)
      return async () => {
        await task.getByRole('button', { name: '截止时间' }).click()
        await page.getByRole('button', { name: '2040', exact: true }).click()
        for (const name of ['选择日期', '选择时间'])
          await page.getByRole('dialog', { name }).getByRole('button', { name: '确认' }).click()
      }
    },
    isStored: (world) => myTask(world).previewOvertimeDate.startsWith('2040'),
  },
  'the executor of a task': {
    operation: 'Api/projectTask/addTaskParticipator',
    async prepare(page, world) {
      const task = await openTask(page, world)
      return () => choose(task.getByRole('button', { name: /^执行者/ }))
    },
    isStored: (world) => myTask(world).taskExecutor !== 101,
  },
  'what an approver fills in': {
    operation: 'Api/approval/updateApproval',
    async prepare(page, world) {
      const approval = sample(
        world,
        approvals,
        ({ approvalName, status }) => approvalName === '需求立项评审' && status === APPROVAL_STATE.ongoing,
      )
      currentNode(approval)!.users[0].userId = ADMIN
      await openApproval(page, approval)
      await field(window(page, 'approval_detail_win'), '技术评估').getByRole('textbox').fill(' 交期可以满足 ')
      return agreeTo(page, approval)
    },
    isStored: (world) =>
      world
        .table(approvals)
        .all()
        .some(({ answers }) => answers.some(({ value }) => value === '交期可以满足')),
  },
  'approvals marked as read': {
    operation: 'Api/approval/updateUserByIsRead',
    async prepare(page) {
      await openWin(page, 'approval_list_win', { type: APPROVAL_LIST.copied })
      await expect(page.locator('.approval').first()).toBeVisible()
      return () => page.getByRole('button', { name: '全部标记为已读' }).click()
    },
    isStored: (world) =>
      world
        .table(approvals)
        .all()
        .flatMap(({ nodes }) =>
          nodes.filter(({ step }) => step.type === FLOW_NODE.copied).flatMap(({ users }) => users),
        )
        .every(({ userId, isRead }) => userId !== ADMIN || isRead === '0'),
  },
  "the user's own name": {
    operation: 'Api/user/edit',
    async prepare(page) {
      await openWin(page, 'my_info_win')
      const form = window(page, 'my_info_win')
      await form.getByRole('textbox', { name: '姓名' }).fill('沈砚冬')
      return () => form.getByRole('button', { name: '提交' }).click()
    },
    isStored: (world) => world.user(101)!.nickname === '沈砚冬',
  },
  'messages marked as read': {
    operation: 'Api/workBench/updateIsRead',
    async prepare(page) {
      await openWin(page, 'get_message_win')
      await expect(page.locator('.message').first()).toBeVisible()
      return () => page.getByRole('button', { name: '全部标记已读' }).click()
    },
    isStored: (world) =>
      world
        .table(messages)
        .all()
        .every(({ userId, isRead }) => userId !== 101 || isRead === '1'),
  },
  'the form of a project': {
    operation: 'Api/workflow/update',
    async prepare(page, world) {
      await openWin(page, 'project_detail_win', { workflowId: myProject(world).id })
      const project = window(page, 'project_detail_win')
      await project.getByRole('tab', { name: '项目信息' }).click()
      await project.getByRole('button', { name: '编辑' }).click()
      await project.getByRole('textbox', { name: '项目名称' }).fill('改期导入')
      return () => project.getByRole('button', { name: '保存' }).click()
    },
    isStored: (world) => myProject(world).workflowName === '改期导入',
  },
  'the members of a project': {
    operation: 'Api/project/updateWorkflowParticipator',
    async prepare(page, world) {
      const { id, relId } = myProject(world)
      await openWin(page, 'project_participator_win', { id, relId })
      await page.getByRole('button', { name: '设为子负责人' }).last().click()
      return () => page.getByRole('button', { name: '保存' }).click()
    },
    isStored: (world) =>
      myProject(world).participators.some(({ participatorType }) => participatorType === MEMBER_TYPE.subOwner),
  },
  'the company data of a customer': {
    operation: 'Api/customer/edit',
    async prepare(page, world) {
      await openWin(page, 'customer_detail_win', { id: first(world, customers).id })
      const customer = window(page, 'customer_detail_win')
      await customer.getByRole('tab', { name: '公司信息' }).click()
      await customer.getByRole('button', { name: '编辑' }).click()
      await customer.getByRole('textbox', { name: '背景调查' }).fill('明年用量翻倍')
      return () => customer.getByRole('button', { name: '提交' }).click()
    },
    isStored: (world) => first(world, customers).backgroundSurvey === '明年用量翻倍',
  },
  'the state of an item in a report': {
    operation: 'Api/workReport/editWorkReportContent',
    async prepare(page, world) {
      await openReport(page, world)
      await page.locator('.done').first().click()
      await page.getByRole('textbox', { name: '报告说明' }).fill('客户来电')
      return () => page.getByRole('button', { name: '提交' }).click()
    },
    isStored: (world) => myReport(world).items[0].reportExplain === '客户来电',
  },
}

for (const [name, { operation, prepare, isStored }] of Object.entries(edits))
  for (const lose of [loseRequest, loseReply])
    test(`${name} can be sent again after ${lose.name}`, async ({ app: page, context, server }) => {
      const send = await prepare(page, server.world)
      await lose(context, operation)
      await send()
      // A form that loads again soon finds that its input is stored.
      await expect(page.getByRole('status')).toHaveText(new RegExp(`${NO_REPLY}|填写的内容已保存`))
      expect(isStored(server.world)).toBe(lose === loseReply)
      await send()
      await expect.poll(() => isStored(server.world)).toBe(true)
      await expect(page.getByRole('alertdialog')).toHaveCount(0)
    })

/** Something that can happen only once. */
interface Final extends Change {
  isDone: (world: World) => boolean
  /** Checks that the page shows what the server has: the user can go on, or reads what has become of the record. */
  showsEnd: (page: Page) => Promise<unknown>
}
const quotation = (world: World) => world.table(quotations).all()[0]
const finals: Record<string, Final> = {
  'deleting a record': {
    operation: 'Api/bugList/delete',
    async prepare(page) {
      await openWin(page, 'common_detail_win', { pageBusinessCode: '1005', row_from_list: { id: 6 } })
      const record = window(page, 'common_detail_win')
      await expect(record.getByText('创建人')).toBeVisible()
      return async () => {
        if (!(await record.getByRole('menuitem', { name: '删除' }).isVisible())) await record.getByLabel('更多').click()
        await record.getByRole('menuitem', { name: '删除' }).click()
        await page.getByRole('alertdialog').getByRole('button', { name: '确定' }).click()
      }
    },
    isDone: (world) => !bug(world, 6),
    showsEnd: (page) => expect(window(page, 'common_detail_win').getByText('数据不存在或已被删除')).toBeVisible(),
  },
  'deleting a file': {
    operation: 'Api/resourceInfo/delete',
    async prepare(page) {
      await openWin(page, FILES)
      return async () => {
        await fileMenu(page, FILES, '资料归档须知.txt', '删除')
        await page.getByRole('button', { name: '确定' }).click()
      }
    },
    isDone: (world) => !fileNamed(world, '资料归档须知.txt'),
    showsEnd: (page) => expect(window(page, FILES).getByText('资料归档须知.txt')).toHaveCount(0),
  },
  'closing a file to colleagues': {
    operation: 'Api/resourceInfo/update',
    async prepare(page) {
      await openWin(page, FILES)
      await fileMenu(page, FILES, '销售工具', '权限设置')
      return () => page.getByRole('switch', { name: '全员可见' }).click()
    },
    isDone: (world) => !fileNamed(world, '销售工具')!.allcan,
    showsEnd: (page) => expect(page.getByRole('switch', { name: '全员可见' })).not.toBeChecked(),
  },
  'granting a colleague a right to a file': {
    operation: 'Api/resourcePermission/insert',
    async prepare(page) {
      await openWin(page, FILES)
      await fileMenu(page, FILES, '销售工具', '权限设置')
      return () => choose(page.getByRole('button', { name: '添加管理员' }), '顾听澜')
    },
    isDone: (world) => !!rightOf(world, 103),
    showsEnd: (page) => expect(page.getByRole('button', { name: /^顾听澜/ })).toBeVisible(),
  },
  "taking a colleague's right to a file away": {
    operation: 'Api/resourcePermission/delete',
    async prepare(page) {
      await openWin(page, FILES)
      await fileMenu(page, FILES, '销售工具', '权限设置')
      return async () => {
        await page.getByRole('button', { name: /^陆知遥/ }).click()
        await page.getByRole('button', { name: '删除' }).last().click()
        await page.getByRole('button', { name: '确定' }).click()
      }
    },
    isDone: (world) => !rightOf(world, 102),
    showsEnd: (page) => expect(page.getByRole('button', { name: /^陆知遥/ })).toHaveCount(0),
  },
  'finishing a task': {
    operation: 'Api/workflow/link/node/finishTaskNode',
    async prepare(page, world) {
      const task = await openTask(page, world)
      return async () => {
        await task.getByRole('checkbox', { name: '进行中' }).click()
        await page.getByRole('alertdialog').getByRole('button', { name: '确定' }).click()
      }
    },
    isDone: (world) => myTask(world).nodeState === 'FINISH',
    showsEnd: (page) => expect(page.getByRole('checkbox', { name: '已完成' })).toBeChecked(),
  },
  'deleting a task': {
    operation: 'Api/workflow/link/node/deleteTaskNode',
    async prepare(page, world) {
      const task = await openTask(page, world)
      return async () => {
        await task.getByLabel('更多').click()
        await page.getByRole('button', { name: '删除' }).click()
        await page.getByRole('alertdialog').getByRole('button', { name: '确定' }).click()
      }
    },
    isDone: (world) => !myTask(world),
    showsEnd: (page) => expect(window(page, 'task_detail_win').getByText('任务不存在或已被删除')).toBeVisible(),
  },
  'removing a relation of a task': {
    operation: 'Api/bizRelative/delete',
    async prepare(page, world) {
      await openTask(page, world)
      const { id, nodeId, accKey, createUser, createTime } = myTask(world)
      const about = { mainBusinessCode: TASKS, mainBusinessId: id, relativeBusinessCode: BUGS, relativeBusinessId: 3 }
      world.table(relations).add({ accKey, createUser, createTime, ...about })
      await openWin(page, 'task_relation_list_win', { nodeId } as ParamsOf<'task_relation_list_win'>)
      await expect(page.getByRole('heading', { name: 'BUG' })).toBeVisible()
      return async () => {
        // A swipe reveals the button.
        await page.getByRole('button', { name: '删除' }).last().dispatchEvent('click')
        await page.getByRole('alertdialog').getByRole('button', { name: '删除' }).click()
      }
    },
    isDone: (world) =>
      !world
        .table(relations)
        .all()
        .some(
          ({ mainBusinessId, relativeBusinessCode }) =>
            mainBusinessId === myTask(world).id && relativeBusinessCode === BUGS,
        ),
    showsEnd: (page) => expect(page.getByRole('heading', { name: 'BUG' })).toHaveCount(0),
  },
  'removing a participant of a task': {
    operation: 'Api/projectTask/removeTaskParticipator',
    async prepare(page, world) {
      const task = await openTask(page, world, { participants: [102] })
      await task.getByRole('button', { name: /^参与者/ }).click()
      return () => window(page, 'task_member_win').getByRole('button', { pressed: true }).click()
    },
    isDone: (world) => !myTask(world).participants.length,
    showsEnd: (page) => expect(window(page, 'task_member_win').getByRole('button', { pressed: true })).toHaveCount(0),
  },
  'agreeing to an approval': {
    operation: 'Api/approval/flowAgree',
    prepare: (page, world) => agreeTo(page, waitingApprovals(world, '出差申请')[0]),
    isDone: (world) => !waitingApprovals(world, '出差申请').length,
    async showsEnd(page) {
      await page.getByRole('button', { name: '确认同意' }).click()
      await expect(page.getByText('该审批已被处理')).toBeVisible()
      await expect(window(page, 'approval_detail_win')).toHaveCount(0)
    },
  },
  'handing an approval on': {
    operation: 'Api/approval/approvalOperation',
    async prepare(page, world) {
      await openApproval(page, waitingApprovals(world, '出差申请')[0])
      return async () => {
        await page.getByRole('button', { name: '转交' }).click()
        await page.locator('.choice').first().click()
        await page.getByRole('button', { name: '提交' }).click()
      }
    },
    isDone: (world) => !waitingApprovals(world, '出差申请').length,
    showsEnd: (page) => expect(page.getByRole('button', { name: '转交' })).toHaveCount(0),
  },
  'revoking an approval': {
    operation: 'Api/approval/approvalOperation',
    async prepare(page, world) {
      await openApproval(page, myLaunch(world), APPROVAL_LIST.launched)
      return async () => {
        await page.getByRole('button', { name: '撤销审批' }).click()
        await page.getByRole('alertdialog').getByRole('button', { name: '确定' }).click()
      }
    },
    isDone: (world) => !myLaunch(world),
    showsEnd: (page) => expect(page.getByText('审批撤销')).toBeVisible(),
  },
  'sending a quotation': {
    operation: 'Api/ordermanagementShowPrice/send',
    async prepare(page, world) {
      Object.assign(quotation(world), { offerState: OFFER_STATE.unsent, updateTime: '2099-01-01 09:00:00' })
      await openWin(page, 'order_price_list_win')
      return async () => {
        await page.locator('.quotation').first().getByRole('button', { name: '发送' }).click()
        await page.getByRole('dialog').getByRole('button', { name: '确认' }).click()
      }
    },
    isDone: (world) => quotation(world).offerState === OFFER_STATE.sent,
    showsEnd: (page) => expect(page.locator('.quotation').first().getByRole('button', { name: '发送' })).toHaveCount(0),
  },
  'starting a task on the to-do board': {
    operation: 'Api/workflow/link/node/start',
    async prepare(page, world) {
      await openTask(page, world, { nodeState: 'WAITING' })
      await page.reload()
      return async () => {
        await page.locator('.todo', { hasText: TASK }).getByText('开始', { exact: true }).click()
        await page.getByRole('alertdialog').getByRole('button', { name: '确定' }).click()
      }
    },
    isDone: (world) => myTask(world).nodeState === 'DOING',
    showsEnd: (page) => expect(page.locator('.todo', { hasText: TASK }).getByText('完成')).toBeVisible(),
  },
  'removing a member from a project': {
    operation: 'Api/project/removeParticipator',
    async prepare(page, world) {
      const project = myProject(world)
      const newcomer = { participator: NEWCOMER, participatorType: MEMBER_TYPE.member, fromConfig: null }
      project.participators = [...project.participators, newcomer]
      await openWin(page, 'project_detail_member_frm', { relId: project.relId })
      return async () => {
        await page.getByRole('button', { name: '移除' }).last().click()
        await page.getByRole('alertdialog').getByRole('button', { name: '确定' }).click()
      }
    },
    isDone: (world) => !myProject(world).participators.some(({ participator }) => participator === NEWCOMER),
    showsEnd: (page) => expect(page.locator('.member-row').filter({ hasText: '乔忆' })).toHaveCount(0),
  },
  'no longer following a project': {
    operation: 'Api/project/removeProjectFollow',
    async prepare(page, world) {
      await openWin(page, 'project_detail_win', { workflowId: myProject(world).id })
      const star = page.getByRole('button', { name: '关注', exact: true })
      await star.click()
      await expect(star).toHaveAttribute('aria-pressed', 'true')
      return () => star.click()
    },
    isDone: (world) => !myProject(world).followers.includes(ADMIN),
    showsEnd: (page) => expect(page.getByRole('button', { name: '关注', pressed: false })).toBeVisible(),
  },
  'deciding on the result of a task': {
    operation: 'Api/workflow/link/node/point/approvalWithFormData',
    async prepare(page, world) {
      await openWin(page, 'project_form_win', myPoint(world))
      return () => page.getByRole('button', { name: '同意' }).click()
    },
    isDone: hasDecided,
    showsEnd: (page) => expect(page.getByRole('button', { name: '同意' })).toHaveCount(0),
  },
  'handing a decision over': {
    operation: 'Api/workflow/link/node/point/turn',
    async prepare(page, world) {
      await openWin(page, 'project_form_win', myPoint(world))
      await page.getByRole('button', { name: '转交' }).click()
      const picker = window(page, 'project_member_win')
      await picker.locator('.choice').last().click()
      return () => picker.getByRole('button', { name: '提交' }).click()
    },
    isDone: hasDecided,
    async showsEnd(page) {
      await window(page, 'project_member_win').getByRole('button', { name: '返回' }).click()
      await expect(page.locator('.point-people').getByRole('listitem')).toHaveCount(2)
    },
  },
  'marking a step of a demand as done': {
    operation: 'editDemandFollowUpRecord',
    async prepare(page, world) {
      const step = first(world, demandSteps)
      step.followUpState = 0
      await openWin(page, 'need_detail_win', { id: step.demandId })
      return async () => {
        await page.getByRole('listitem').filter({ hasText: step.followUpContent }).getByRole('checkbox').click()
        await page.getByRole('alertdialog').getByRole('button', { name: '确定' }).click()
      }
    },
    isDone: (world) => first(world, demandSteps).followUpState === 1,
    showsEnd: (page) => expect(page.getByRole('checkbox').last()).toBeChecked(),
  },
  'reviewing a report': {
    operation: 'Api/workReport/reviewWorkReport',
    async prepare(page, world) {
      await openReport(page, world)
      return async () => {
        await page.getByRole('button', { name: '更多' }).click()
        await page.getByRole('button', { name: '批阅', exact: true }).click()
      }
    },
    isDone: (world) => myReport(world).reportState === '1',
    async showsEnd(page) {
      await page.getByRole('button', { name: '更多' }).click()
      await page.getByRole('button', { name: '批阅' }).click()
      await expect(page.getByRole('status')).toContainText('该报告已批阅')
    },
  },
  'deleting a report': {
    operation: 'Api/workReport/delete',
    async prepare(page, world) {
      await openReport(page, world)
      return async () => {
        await page.getByRole('button', { name: '更多' }).click()
        await page.getByRole('button', { name: '删除' }).click()
        await page.getByRole('alertdialog').getByRole('button', { name: '确定' }).click()
      }
    },
    isDone: (world) => !sample(world, workReports, ({ reviewUser, createUser }) => reviewUser === createUser),
    showsEnd: (page) => expect(page.getByText('数据不存在或已被删除')).toBeVisible(),
  },
  'arriving at a customer': {
    operation: 'Api/signIn/save',
    async prepare(page) {
      await openVisit(page)
      let isRepeated = false
      return async () => {
        await page.getByRole('button', { name: /^到达/ }).click()
        if (isRepeated) await answerRepeat(page, '再次提交')
        isRepeated = true
      }
    },
    isDone: (world) => !!sample(world, visits, ({ leaveTime }) => !leaveTime),
    showsEnd: (page) => expect(page.getByRole('button', { name: /^离开/ })).toBeVisible(),
  },
  'leaving a customer': {
    operation: 'Api/signIn/operateLeave',
    async prepare(page) {
      await openVisit(page)
      await page.getByRole('button', { name: /^到达/ }).click()
      return () => page.getByRole('button', { name: /^离开/ }).click()
    },
    isDone: (world) => !!sample(world, visits, ({ createUser, leaveTime }) => createUser === ADMIN && leaveTime),
    showsEnd: (page) => expect(page.getByRole('button', { name: /^离开/ })).toHaveCount(0),
  },
}

for (const [name, { operation, prepare, isDone, showsEnd }] of Object.entries(finals))
  test(`${name}: the page shows what the server has, whatever was lost`, async ({ app: page, context, server }) => {
    const send = await prepare(page, server.world)
    await loseRequest(context, operation)
    await send()
    await expect(page.getByRole('status')).toHaveText(NO_REPLY)
    expect(isDone(server.world)).toBe(false)
    await loseReply(context, operation)
    await send()
    await expect.poll(() => isDone(server.world)).toBe(true)
    await expect(page.getByRole('status')).toHaveText(NO_REPLY)
    await showsEnd(page)
  })

test('a reminder that may have arrived is only repeated on purpose, also after the task was closed', async ({
  app: page,
  context,
  server: { world },
}) => {
  const count = () =>
    world
      .table(messages)
      .all()
      .filter(({ type, userId }) => type === String(MESSAGE.urge) && userId === 102).length
  const urge = async (task: Locator) => task.getByRole('button', { name: '催办', exact: true }).click()
  const task = await openTask(page, world, { taskExecutor: 102 })
  const before = count()
  await loseReply(context, 'Api/projectTask/sendUrge')
  await urge(task)
  await expect(page.getByRole('status')).toHaveText(NO_REPLY)
  await page.goBack()
  await expect(task).toHaveCount(0)

  const question = page.getByRole('alertdialog', { name: '上次催办没有收到回复，可能已经送达' })
  await openTask(page, world, { taskExecutor: 102 })
  await urge(task)
  await question.getByRole('button', { name: '取消' }).click()
  expect(count()).toBe(before + 1)
  await urge(task)
  await question.getByRole('button', { name: '再次提交' }).click()
  await expect(page.getByRole('status')).toHaveText('您已发送催办')
  expect(count()).toBe(before + 2)
  await urge(task)
  await expect.poll(count).toBe(before + 3)
})

test('a comment that was saved without a reply still notifies the colleagues it mentions, and only once', async ({
  app: page,
  context,
  server,
}) => {
  await openWin(page, 'chat_comment_frm', { param: { businessCode: '1005', businessId: 7, chatId: 7 } })
  const editor = window(page, 'chat_comment_frm')
  await editor.getByLabel('讨论内容').pressSequentially('@')
  await window(page, 'common_at_user_win').getByText('陆知遥').click()
  await expect(editor.getByLabel('讨论内容')).toHaveValue('@陆知遥 ')
  const send = editor.getByRole('button', { name: '发送' })
  await loseReply(context, 'Api/comment/save')
  await send.click()
  await expect(page.getByRole('status')).toHaveText(NO_REPLY)
  await loseReply(context, 'Api/comment/sendMessage')
  await send.click()
  await answerRepeat(page, '已经保存')
  const question = page.getByRole('alertdialog', { name: '讨论已发送，但提到的人可能没有收到通知' })
  await question.getByRole('button', { name: '关闭' }).click()
  await expect(editor).toHaveCount(0)
  const mentions = server.world
    .table(messages)
    .all()
    .filter(({ card }) => card.content === '@陆知遥 ')
  expect(mentions.map(({ userId }) => userId)).toEqual([102])
})
