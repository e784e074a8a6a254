/*
 * Checks that three users with different rights find the right buttons, tabs and menu items on the
 * same pages. `places` rewrites the sample world so that the users own, help to run or merely read
 * its records, and returns a table of pages with the expected counts. The first test signs all
 * three in on phones of their own and goes through the table row by row, with the phones working
 * side by side. The rights must be set before the sign-in, which waits until the phone has stored
 * them. The second test withholds one module and expects its tab to refuse.
 */
import type { Page } from '@playwright/test'
import { MESSAGE } from '@/shared/messages'
import { CONTACTS, DEMANDS } from '@/shared/modules'
import { MEMBER_TYPE, PROJECT_STATE, type ProjectState } from '@/shared/nodes'
import { AUTHORITY } from '@/shared/resources'
import { RIGHT } from '@/shared/rights'
import { priceField } from '../server/api/trade'
import { demandSteps } from '../server/data/demandSteps'
import { restrictedTo } from '../server/data/people'
import { projectCard } from '../server/data/planMessages'
import { projects } from '../server/data/project'
import { tasks } from '../server/data/task'
import { resources } from '../server/data/resources'
import { workReports } from '../server/data/workReport'
import { messages } from '../server/store/messages'
import type { World } from '../server/store/world'
import type { PageName, ParamsOf } from '../src/kit/pages'
import { expect, openWin, sample, test } from './app.ts'

/**
 * The owner of the projects has all rights, a sub-owner all but those to delete; the ordinary member may only read.
 */
const USERS = ['engineer', 'hanmo', 'jizhou']

/** How often each of them sees an action. Without a role before its name, it is a button. */
type Actions = Record<string, [owner: number, subOwner: number, member: number]>
const NOT_MEMBER: Actions[string] = [1, 1, 0]
const ONLY_OWNER: Actions[string] = [1, 0, 0]

/**
 * A page with a text that is there once it has loaded, its actions, and the controls to tap first, unless the user lacks
 * them.
 */
const place = <P extends PageName>(
  name: P,
  param: ParamsOf<P>,
  content: string | RegExp,
  actions: Actions,
  ...taps: string[]
) => ({ name, open: (phone: Page, as: string) => openWin(phone, name, param, as), content, actions, taps })

/** Gives the users their rights and roles, and returns the pages to compare. */
function places(world: World) {
  const [owner, subOwner, member] = USERS.map((name) => world.users.find(({ account }) => account === name)!)
  const everything = Object.values(RIGHT)
  const given = [everything, everything.filter((right) => right !== RIGHT.delete), [RIGHT.view]]
  for (const [i, user] of [owner, subOwner, member].entries()) {
    // The roles become 91, 92 and 93, one for each user, so that the rights and scope set for one
    // do not replace those of another.
    user.roleId = 91 + i
    for (const { rights } of world.menus) rights[user.roleId] = given[i]
    world.scopes[user.roleId] = 'all'
  }
  // `priceField` belongs to an imported module and not to this world, so the change outlives the
  // test unless it is undone. It is why the owner alone is expected to see the 价格 and 金额 columns.
  Object.assign(priceField[0], restrictedTo({ editors: [owner.id] }))

  // User 101 is an extra sub-owner. Of these three participators the owner can remove all and the
  // sub-owner just the one ordinary member, which gives the `[3, 1, 0]` expected for 移除.
  const members = (
    [
      [subOwner, MEMBER_TYPE.subOwner],
      [world.user(101)!, MEMBER_TYPE.subOwner],
      [member, MEMBER_TYPE.member],
    ] as const
  ).map(([{ id, nickname }, participatorType]) => ({ participator: id, participatorName: nickname, participatorType }))
  // Changes the stored project itself, as `Object.assign` returns its first argument. The spread
  // gives each project its own member objects, so that the three projects do not share them.
  const projectIn = (state: ProjectState) =>
    Object.assign(
      sample(world, projects, ({ workflowState }) => workflowState === state),
      { chargeUser: owner.id, participators: members.map((each) => ({ ...each, fromConfig: null })) },
    )
  const [project, notBegun, archived] = [PROJECT_STATE.ongoing, PROJECT_STATE.notStarted, PROJECT_STATE.archived].map(
    projectIn,
  )
  // The last row of the table taps this message, so all three users need one. The card is made
  // after `projectIn` has set the owner and members of the project.
  for (const { id: userId, accKey } of [owner, subOwner, member])
    world.table(messages).add({
      accKey,
      createUser: 101,
      createTime: world.now(),
      userId,
      type: String(MESSAGE.joined),
      isRead: '0',
      card: projectCard(world, notBegun),
    })

  const folder = sample(world, resources, ({ parentId, allcan }) => !parentId && allcan)
  folder.createUser = owner.id
  folder.permissions = [{ id: 1, subjectId: subOwner.id, subjectType: '', authority: AUTHORITY.manage }]

  // Author, reviewer and copy recipient are three different users, so 批阅 is expected for the
  // second alone, and 编辑 and 删除 for the first alone.
  const report = sample(world, workReports, ({ reportState }) => reportState === '0')
  Object.assign(report, { createUser: owner.id, reviewUser: subOwner.id, copyUsers: [member.id] })

  // None of the three created the task, so 删除 for the owner and sub-owner has to come from their
  // part in the project.
  const task = sample(world, tasks, ({ workflowId }) => workflowId === project.id)
  Object.assign(task, { createUser: 101, taskExecutor: member.id })

  const steps = world.table(demandSteps)
  // The demand must have a single step, because the table expects one checkbox; with two steps the
  // page could show two.
  const step = sample(world, demandSteps, ({ demandId }) => steps.where('demandId', demandId).length === 1)
  const demand = { id: step.demandId }
  const order = { id: 1, orderDetailed: [{ productModel: 'YLY1', number: 3, price: 2 }] }
  return [
    place('need_detail_win', demand, step.followUpContent, {
      'checkbox 完成': NOT_MEMBER,
      新增进度: NOT_MEMBER,
      '状态：': NOT_MEMBER,
    }),
    place(
      'common_detail_win',
      { pageBusinessCode: DEMANDS, row_from_list: demand },
      '创建人',
      {
        编辑: NOT_MEMBER,
        'menuitem 删除': ONLY_OWNER,
        'menuitem 转移负责人': NOT_MEMBER,
        // Only products can be copied.
        'menuitem 复制': [0, 0, 0],
      },
      'button 更多',
    ),
    place('customer_detail_win', { id: 1 }, /142\d{8}/, { 添加联系人: NOT_MEMBER }, 'tab 联系人'),
    place('customer_detail_win', { id: 1 }, '所属行业', { 编辑: NOT_MEMBER }, 'tab 公司信息'),
    place('partner_detail_win', { id: 100_001 }, /142\d{8}/, { 添加联系人: NOT_MEMBER }, 'tab 联系人'),
    place('record_list_win', {}, '来自客户', { 新增: NOT_MEMBER }),
    place(
      'report_detail_win',
      { id: report.id },
      '批阅人',
      { 更多: NOT_MEMBER, 批阅: [0, 1, 0], 编辑: ONLY_OWNER, 删除: ONLY_OWNER },
      '更多',
    ),
    place('order_list_win', {}, '%', { 新增: NOT_MEMBER }),
    place('order_list_receive_win', {}, '已撤销', {
      'tab 已撤销': [1, 1, 1],
      'tab 未发送': [0, 0, 0],
      新增: [0, 0, 0],
    }),
    place('order_price_list_win', {}, 'YLY', { 新增: NOT_MEMBER }),
    place('order_detail_win', { data: order }, 'YLY1', {
      'columnheader 价格': ONLY_OWNER,
      'columnheader 金额': ONLY_OWNER,
    }),
    place(
      'file_management_com_win',
      {},
      folder.showName,
      { 移动: NOT_MEMBER, 重命名: NOT_MEMBER, 权限设置: ONLY_OWNER, 删除: ONLY_OWNER },
      `button ${folder.showName}：更多操作`,
    ),
    place('project_detail_win', { workflowId: project.id }, project.links[0].linkName, { '^新增$': NOT_MEMBER }),
    place('project_detail_win', { workflowId: project.id }, '子负责人', { 成员管理: NOT_MEMBER }, 'tab 项目成员'),
    place(
      'project_detail_win',
      { workflowId: project.id },
      /来自客户|没有相关内容/,
      { 新增跟进记录: NOT_MEMBER },
      'tab 跟进记录',
    ),
    place('project_detail_win', { workflowId: archived.id }, archived.links[0].linkName, { 新增: [0, 0, 0] }),
    place('project_detail_win', { workflowId: archived.id }, '项目名称', { 编辑: [0, 0, 0] }, 'tab 项目信息'),
    place(
      'task_detail_win',
      { id: task.id, projectId: project.relId, newId: task.nodeId },
      '备注',
      { 更多: [1, 1, 1], 分享: [1, 1, 1], '^删除$': NOT_MEMBER },
      '更多',
    ),
    place('project_detail_member_frm', { relId: project.relId }, '子负责人', { 移除: [3, 1, 0] }),
    place('project_participator_win', { id: project.id, relId: project.relId }, '子负责人', {
      新增成员: NOT_MEMBER,
      设为子负责人: ONLY_OWNER,
      移除: [3, 1, 0],
    }),
    // Ordinary members cannot open a project that has not begun from its message.
    place(
      'get_message_win',
      {},
      /任务列表|项目暂未开始/,
      { 'tab 任务列表': NOT_MEMBER },
      `link ${notBegun.workflowName}`,
    ),
  ]
}

test('users see only the actions that they may take', async ({ server: { world }, signedIn }) => {
  // Triples the time limit: 21 rows on three phones make 63 page visits.
  test.slow()
  const [price] = priceField
  // Has to be read before `places` replaces the list on this same object, or `finally` would put
  // the restricted list back.
  const before = price.confAccountFieldAuthorityList
  try {
    const table = places(world)
    const phones = await Promise.all(USERS.map(signedIn))
    for (const [row, { name, open, taps, content, actions }] of table.entries())
      await test.step([name, ...taps].join(', '), () =>
        Promise.all(
          phones.map(async (phone, user) => {
            const control = (name: string) => {
              // Splits off an optional role: `menuitem 删除` gives `menuitem` and 删除, while 新增进度
              // stays a button. The label is a pattern that matches anywhere in a name, hence
              // `^新增$` where longer names could match too. Disabled controls do not count.
              const [, role = 'button', label] = name.match(/^(?:([a-z]+) )?(.*)/)!
              return phone.getByRole(role as 'button', { name: new RegExp(label), disabled: false })
            }
            // The row number keeps the window names apart when a page occurs twice, as in
            // `customer_detail_win 2` and `customer_detail_win 3`.
            await open(phone, `${name} ${row}`)
            // A tap is skipped just where the table expects none of that control. The member does
            // not tap 更多 on the report, which is `[1, 1, 0]`, but does tap `tab 联系人`, which is not
            // among the actions.
            for (const tapped of taps) if (actions[tapped]?.[user] !== 0) await control(tapped).first().click()
            // Without this wait, an expected count of 0 would pass on a page that is still
            // loading.
            await expect(phone.getByText(content).filter({ visible: true }).first()).toBeVisible()
            // Soft checks let the test go on after a wrong count, so one run reports them all.
            for (const [action, times] of Object.entries(actions))
              await expect.soft(control(action), `${action} for ${USERS[user]}`).toHaveCount(times[user])
          }),
        ),
      )
  } finally {
    // The fields are shared by all servers.
    price.confAccountFieldAuthorityList = before
  }
})

test('the tab of a module without rights stays closed', async ({ server: { world }, signedIn }) => {
  const role = 93
  // The role may view all modules but the contacts, and its scope is `all`, so the missing right
  // is what keeps the tab closed.
  for (const { code, rights } of world.menus) Object.assign(rights, { [role]: code === CONTACTS ? [] : [RIGHT.view] })
  Object.assign(world.scopes, { [role]: 'all' })
  world.users.find(({ account }) => account === 'jizhou')!.roleId = role
  const phone = await signedIn('jizhou')
  await openWin(phone, 'customer_detail_win', { id: 1 })
  await phone.getByRole('tab', { name: '联系人' }).click()
  await expect(phone.getByText('您无查看权限，请联系贵司的管理员')).toBeVisible()
  // The message could also appear inside an opened tab, so the selection is checked as well.
  await expect(phone.getByRole('tab', { name: '联系人' })).not.toHaveAttribute('aria-selected', 'true')
})
