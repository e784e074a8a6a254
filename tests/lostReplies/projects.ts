/** Projects and the approval points in their plans. */
import { DECISION } from '@/shared/approvals'
import { MEMBER_TYPE } from '@/shared/nodes'
import { tasks } from '../../server/data/task'
import type { World } from '../../server/store/world'
import { expect, openWin, window } from '../app.ts'
import { ongoingProject } from '../tasks.ts'
import { ADMIN, type Changes } from './change.ts'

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

export default {
  newRecords: {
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
  },
  edits: {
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
  },
  finals: {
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
  },
} satisfies Changes
