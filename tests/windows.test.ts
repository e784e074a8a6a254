/*
 * Checks that a page notices changes made in windows opened on top of it. `changes` first prepares
 * records in the server's world, then returns scenarios that pair a page with a user action and a
 * locator for the outcome. The one test runs them in order on the same phone and world, so a later
 * scenario meets what earlier ones left behind. The outcome must be absent before the action and
 * visible after it, since a locator that matched from the start would prove nothing.
 */
import type { Locator, Page } from '@playwright/test'
import { DECISION, FLOW_NODE } from '@/shared/approvals'
import { approvals } from '../server/data/approval'
import { customers } from '../server/data/customer'
import { demandSteps } from '../server/data/demandSteps'
import { projects } from '../server/data/project'
import { resources } from '../server/data/resources'
import { statistics } from '../server/data/statistics'
import { tasks } from '../server/data/task'
import type { World } from '../server/store/world'
import type { PageName, ParamsOf } from '../src/kit/pages'
import { expect, openWin, sample, test, window } from './app.ts'

/**
 * A string name matches as a substring and `first()` takes the earliest match, so a label
 * contained in another one needs an anchored pattern.
 */
const tap = (place: Page | Locator, name: string | RegExp) => place.getByRole('button', { name }).first().click()
const confirm = (phone: Page) => tap(phone.getByRole('alertdialog'), '确定')

/**
 * A page, a change that the user makes in windows over it, and what the page shows only afterwards. `below` is the
 * window of the page.
 */
const change = <P extends PageName>(
  name: P,
  param: ParamsOf<P>,
  make: (phone: Page, below: Locator) => Promise<unknown>,
  shown: (below: Locator) => Locator,
) => ({ name, open: (phone: Page, as: string) => openWin(phone, name, param, as), make, shown })

function changes(world: World) {
  const me = world.users.find(({ account }) => account === 'admin')!
  const task = sample(world, tasks, ({ nodeState }) => nodeState === 'DOING')
  Object.assign(task, { createUser: me.id, participants: [] })
  const project = world.table(projects).find(task.workflowId)!
  // Leaves out the user and the executor, whose names could be on the task page for other reasons
  // than being a participant.
  const participant = world.nameOf(
    project.participators.find(({ participator }) => ![me.id, task.taskExecutor].includes(participator))!.participator,
  )

  // One approval is unread.
  const copies = world
    .table(approvals)
    .all()
    .flatMap(({ nodes }) => nodes)
    .filter(({ step, status }) => step.type === FLOW_NODE.copied && status !== DECISION.ahead)
  // The reset has to come first: afterwards the last copy alone gets '1', for the current user, so
  // the approval row finds exactly one unread entry.
  for (const user of copies.flatMap(({ users }) => users)) user.isRead = '0'
  Object.assign(copies.at(-1)!.users[0], { userId: me.id, isRead: '1' })

  const statistic = sample(world, statistics, ({ followers }) => followers.includes(me.id))
  const folder = sample(world, resources, ({ parentId, allcan }) => !parentId && allcan)
  const step = sample(world, demandSteps, ({ followUpState }) => !followUpState)
  // Needs two customers in the firm: the visit uses the first, and the second arrives late from
  // the host.
  const [customer, other] = world.table(customers).ofFirm(me.accKey).slice(-2)

  return [
    change(
      'task_detail_win',
      { id: task.id, projectId: project.relId },
      async (phone, task) => {
        await tap(task, /^参与者/)
        const member = window(phone, 'task_member_win').getByRole('button', { name: participant })
        await member.click()
        await expect(member).toHaveAttribute('aria-pressed', 'true')
        await phone.goBack()
      },
      (task) => task.getByLabel(participant),
    ),
    change(
      'chart_list_win',
      {},
      async (phone, list) => {
        await tap(list, statistic.title)
        const star = window(phone, 'chart_detail_win').getByRole('button', { name: '关注' })
        await star.click()
        await expect(star).toHaveAttribute('aria-pressed', 'false')
        await phone.goBack()
        // Opens the chart again from the same list, so a list that still held the old state would
        // show the star as pressed.
        await tap(list, statistic.title)
      },
      (list) => window(list.page(), 'chart_detail_win').getByRole('button', { name: '关注', pressed: false }),
    ),
    change(
      'file_management_com_win',
      {},
      async (phone, list) => {
        const open = async () => {
          await tap(list, `${folder.showName}：更多操作`)
          await tap(phone, '权限设置')
        }
        await open()
        await phone.getByRole('switch', { name: '全员可见', checked: true }).click()
        await expect(phone.getByRole('switch', { checked: false })).toBeVisible()
        await phone.goBack()
        await open()
      },
      (list) => list.page().getByRole('switch', { name: '全员可见', checked: false }),
    ),
    change(
      'file_management_com_win',
      {},
      async (phone, list) => {
        for (const opened of ['应用工程', '参考设计', '上传或新建文件夹']) await tap(list, opened)
        // Anchored, because the plain text is also part of '上传或新建文件夹', the button tapped just
        // before.
        await tap(phone, /^新建文件夹$/)
        await phone.getByPlaceholder('输入文件夹名称').fill('第三版')
        await tap(phone, '提交')
      },
      (list) => list.getByRole('button', { name: '第三版' }).first(),
    ),
    change(
      'approval_index_win',
      {},
      async (phone, index) => {
        await tap(index, '抄送我的')
        const list = window(phone, 'approval_list_win')
        const unread = list.getByRole('button').filter({ has: phone.getByLabel('未读') })
        // Without `first()`, this click fails if more than one entry is unread.
        await unread.click()
        await expect(window(phone, 'approval_detail_win').getByText('审批编号')).toBeVisible()
        await phone.goBack()
        // Hidden buttons don't match by role, so a count of zero means something only once the
        // list is back in view.
        await expect(list).toBeVisible()
        await expect(unread).toHaveCount(0)
        await phone.goBack()
      },
      (index) => index.getByRole('button', { name: '抄送我的', exact: true }),
    ),
    change(
      'need_detail_win',
      { id: step.demandId },
      async (phone, demand) => {
        const mark = demand.getByRole('listitem').filter({ hasText: step.followUpContent }).getByRole('checkbox')
        // Makes sure the page has loaded the open state before the colleague's request changes it
        // on the server. The user then acts on outdated data.
        await expect(mark).not.toBeChecked()
        // A colleague was faster.
        await phone.request.get(`/Api/demand/${step.demandId}/${step.id}/editDemandFollowUpRecord`)
        await mark.click()
        await confirm(phone)
        await expect(mark).toBeChecked()
      },
      (demand) => demand.page().getByText('状态已更新'),
    ),
    change(
      'sign_win',
      {},
      async (phone, visit) => {
        await tap(visit, '请选择客户')
        await tap(window(phone, 'sign_customer_select_mask'), customer.customerName)
        await tap(visit, /^到达/)
        await expect(visit.getByRole('button', { name: /^离开/ })).toBeVisible()
        // `window` is the imported helper here, so the browser's own object is reached through
        // `globalThis`. The callback runs in the page and gets the customer as an argument, as it
        // cannot see the test's variables.
        await phone.evaluate((late) => globalThis.window.host.sendEvent('selectSignCustomer', late), {
          id: other.id,
          name: other.customerName,
        })
      },
      (visit) => visit.getByRole('button', { name: customer.customerName, disabled: true }),
    ),
  ]
}

test('a page shows what has changed in the windows over it', async ({ app: phone, server: { world } }) => {
  for (const [row, { name, open, make, shown }] of changes(world).entries())
    await test.step(name, async () => {
      // The row number keeps two windows of the same page apart: 'file_management_com_win' opens
      // as both row 2 and row 3.
      await open(phone, `${name} ${row}`)
      const below = window(phone, `${name} ${row}`)
      await expect(shown(below)).toHaveCount(0)
      await make(phone, below)
      await expect(shown(below)).toBeVisible()
    })
})
