/** Projects and the approval points in their plans. */
import type { Page } from '@playwright/test'
import { DECISION } from '@/shared/approvals'
import { MEMBER_TYPE } from '@/shared/nodes'
import type { Project } from '../../server/data/project'
import { tasks } from '../../server/data/task'
import type { World } from '../../server/store/world'
import { expect, openWin, window } from '../app.ts'
import { ongoingProject } from '../tasks.ts'
import { ADMIN, countWith, enter, type Changes } from './change.ts'

/** 乔忆, who has no tasks in projects. */
const NEWCOMER = 112

/** Makes the user the owner of an ongoing project. Its other members have no special roles. */
function myProject(world: World) {
  // Called while preparing and again by the checks. Once the user owns the project, the next call
  // returns it unchanged, so reading a result does not undo what a test did to the members. This
  // needs `ongoingProject` to keep finding the same project.
  const project = ongoingProject(world)
  if (project.chargeUser === ADMIN) return project
  // The former owner is put among the members, or they would drop out of the project when the user
  // takes their place.
  const members = [project.chargeUser, ...project.participators.map(({ participator }) => participator)]
  // The user is left out because the owner is kept in `chargeUser`. With owner 5 and members ADMIN
  // and 8, the new members are 5 and 8, both with the plain member type.
  project.participators = members
    .filter((id) => id !== ADMIN)
    .map((participator) => ({ participator, participatorType: MEMBER_TYPE.member, fromConfig: null }))
  // Writes to the project object itself and returns that same object, so the change is not
  // confined to a copy.
  return Object.assign(project, { chargeUser: ADMIN })
}

/** Opens the members of the user's project, or returns to them, and returns their rows. */
async function openMembers(page: Page, world: World) {
  // `myProject` has to run before the window opens, so that the page loads a project the user
  // owns.
  const { id, relId } = myProject(world)
  await openWin(page, 'project_participator_win', { id, relId })
  const members = window(page, 'project_participator_win').locator('.member-row')
  // Callers go on to use `count`, which does not wait. Without this line they could count zero
  // rows while the list is still loading and take a member for absent.
  await members.first().waitFor()
  return members
}

/** Returns the names of the members of the user's project for which the test holds. */
const namesOf = (isWanted: (member: Project['participators'][number]) => boolean) => (world: World) =>
  myProject(world)
    .participators.filter(isWanted)
    .map(({ participator }) => world.user(participator)?.nickname)
    .join()

/**
 * Pairs each open point with the workflow it belongs to, because a point alone does not tell the
 * id that its window needs. The pairs hold the point objects themselves, and `myPoint` changes
 * them through this list.
 */
const openPoints = (world: World) =>
  world
    .table(tasks)
    .all()
    .flatMap(({ workflowId, points }) => points.map((point) => ({ workflowId, point })))
    .filter(({ point }) => point.pointState === DECISION.open)

/**
 * Lets the user alone decide on the result of a single task, and returns the parameters of that approval point's window.
 */
function myPoint(world: World) {
  // Takes the first open point and fails if there is none. The rest are kept to remove the user
  // from them.
  const [{ workflowId: id, point }, ...others] = openPoints(world)
  // `hasDecided` looks through the open points of the whole world. If the user were still awaited
  // at another one, it would stay false even after the decision under test.
  for (const other of others) other.point.pointUsers = other.point.pointUsers.filter(({ userId }) => userId !== ADMIN)
  // The new entry has no `resultCode`, which is what `hasDecided` reads as not yet decided.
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
        // The call also makes the user the owner, and it is evaluated before the window opens.
        await openWin(page, 'project_detail_win', { workflowId: myProject(world).id })
        await window(page, 'project_detail_win').getByRole('button', { name: '新增', exact: true }).click()
        await page.getByRole('button', { name: '新增任务环节' }).click()
        const prompt = page.getByRole('alertdialog', { name: '请输入环节名称' })
        await prompt.getByRole('textbox').fill('回访')
        return () => prompt.getByRole('button', { name: '确定' }).click()
      },
      // Counts among the stages of this one project, so those of other projects do not affect the
      // result.
      count: (world, text) => countWith(myProject(world).links, text),
      text: (page) => page.getByRole('alertdialog').getByRole('textbox'),
    },
  },
  edits: {
    'the form of a project': {
      operation: 'Api/workflow/update',
      async prepare(page, world) {
        await openWin(page, 'project_detail_win', { workflowId: myProject(world).id })
        const project = window(page, 'project_detail_win')
        await project.getByRole('tab', { name: '项目信息' }).click()
        return async (name) => {
          // Handed to `enter` as the way to reach the text field when the form is not being
          // edited.
          const edit = () => project.getByRole('button', { name: '编辑' }).click()
          await enter(project.getByRole('textbox', { name: '项目名称' }), name, edit)
          await project.getByRole('button', { name: '保存' }).click()
        }
      },
      values: ['改期导入', '提前导入'],
      stored: (world) => myProject(world).workflowName,
    },
    'the members of a project': {
      operation: 'Api/project/updateWorkflowParticipator',
      // Nothing is prepared in advance: the members are opened anew on each run. The first value
      // adds the newcomer and the empty one removes them. `stored` matches this, since joining an
      // empty list of names gives an empty string.
      prepare: async (page, world) => async (name) => {
        const newcomer = (await openMembers(page, world)).filter({ hasText: '乔忆' })
        // Decides from what the page shows. If the newcomer is listed and wanted, or neither, both
        // branches are skipped and the list is merely saved again.
        const isMember = !!(await newcomer.count())
        if (isMember && !name) await newcomer.getByRole('button', { name: '移除' }).click()
        if (!isMember && name) {
          await page.getByRole('button', { name: '新增成员' }).click()
          const people = window(page, 'common_participator_win')
          await people.getByPlaceholder('搜索').fill(name)
          await people.getByRole('button', { name }).click()
          await people.getByRole('button', { name: '确定' }).click()
        }
        // Runs in each case, as adding or removing a row must still be saved.
        await page.getByRole('button', { name: '保存' }).click()
      },
      values: ['乔忆', ''],
      stored: namesOf(({ participator }) => participator === NEWCOMER),
    },
    'the roles in a project': {
      operation: 'Api/project/updateWorkflowParticipator',
      prepare: async (page, world) => async (name) => {
        const members = await openMembers(page, world)
        // A "取消" button among the rows marks the present sub-owner.
        const subOwner = members.getByRole('button', { name: '取消' })
        // The old sub-owner is cleared before the new one is set, so that the role does not end up
        // with two members. It also covers a repeat for the same member, whose row offers the role
        // again once it is cancelled.
        if (await subOwner.count()) await subOwner.click()
        await members.filter({ hasText: name }).getByRole('button', { name: '设为子负责人' }).click()
        await page.getByRole('button', { name: '保存' }).click()
      },
      values: ['苏柠', '季舟'],
      stored: namesOf(({ participatorType }) => participatorType === MEMBER_TYPE.subOwner),
    },
  },
  finals: {
    'removing a member from a project': {
      operation: 'Api/project/removeParticipator',
      async prepare(page, world) {
        const project = myProject(world)
        const newcomer = { participator: NEWCOMER, participatorType: MEMBER_TYPE.member, fromConfig: null }
        // The newcomer goes at the end of the list, which the action relies on when it takes the
        // last remove button. This has to be done before the page loads the members.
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
        // The project must be followed before following can end, so the first click belongs to the
        // preparation.
        await star.click()
        // Waits until the page shows the star as pressed. Otherwise the second click could come
        // before the first has taken effect.
        await expect(star).toHaveAttribute('aria-pressed', 'true')
        return () => star.click()
      },
      isDone: (world) => !myProject(world).followers.includes(ADMIN),
      showsEnd: (page) => expect(page.getByRole('button', { name: '关注', pressed: false })).toBeVisible(),
    },
    'deciding on the result of a task': {
      operation: 'Api/workflow/link/node/point/approvalWithFormData',
      async prepare(page, world) {
        // `myPoint` is evaluated before `openWin` starts, so the points are already rearranged
        // when the form loads.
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
        // Selects the last person offered, which leaves just the submission to the action.
        await picker.locator('.choice').last().click()
        return () => picker.getByRole('button', { name: '提交' }).click()
      },
      isDone: hasDecided,
      async showsEnd(page) {
        // The picker is still in front after the handover and has to be left before the form
        // beneath can be checked.
        await window(page, 'project_member_win').getByRole('button', { name: '返回' }).click()
        // `myPoint` left one person at the point, so a second entry shows that the handover
        // reached the page.
        await expect(page.locator('.point-people').getByRole('listitem')).toHaveCount(2)
        await expect(page.getByRole('button', { name: '转交' })).toHaveCount(0)
      },
    },
  },
} satisfies Changes
