/*
 * Answers requests about projects: their members, followers, lists and drop-down choices.
 * Operations on a single project look it up by relId within the user's firm, and most go through
 * projectBy(), which also refuses users who cannot read it. Replies give relId as the project's id
 * and the record's own id as workflowId. Posting a whole member list and removing one member both
 * end in updateMembers(), which makes its checks before it edits the project, then logs the change
 * and notifies those who joined.
 */
import { same } from '@/shared/codes'
import { MESSAGE } from '@/shared/messages'
import { MEMBER_TYPE } from '@/shared/nodes'
import { isTask, nodesOf } from '../data/planNodes'
import { membersOf, memberTypeOf, projects, type Project } from '../data/project'
import { tasks } from '../data/task'
import { area, type Context } from '../store/area'
import { searchIn } from '../store/input'
import { done, refuse } from '../store/outcome'
import { moduleList, recordsOf } from '../store/records'
import { sendProjectMessage } from './planProgress'
import { leads } from './projectForms'
import { progressOf } from './projectPlans'
import { logEvent } from './trends'
import { follow, unfollow } from '../store/table'
import { edit } from '../store/transaction'

/** Returns the project with a project id (`relId`), and whether the user can read it. */
function findProject(ctx: Context, relId: unknown) {
  // The search covers only the user's own firm, so a project of another firm is reported as not
  // existing.
  const project =
    ctx.world
      .table(projects)
      .ofFirm(ctx.user.accKey)
      .find((each) => same(each.relId, relId)) ?? refuse('项目不存在或已被删除')
  // The right is returned instead of enforced, because queryParticipator answers with an empty
  // list where projectBy() refuses.
  return { project, isSeen: recordsOf<Project>(ctx, projects.code).canRead(project) }
}

/** Returns the project with a project id; refuses if the user cannot read it. */
export function projectBy(ctx: Context, relId: unknown) {
  const { project, isSeen } = findProject(ctx, relId)
  return isSeen ? project : refuse('您不在项目成员中，无查看权限')
}

/** Returns the users who take part in a project's plan; they cannot be removed from the project. */
const involvedUsers = ({ world }: Context, project: Project) =>
  new Set(
    nodesOf(world, project).flatMap((node) => [
      ...(isTask(node) ? [node.taskExecutor, ...node.participants] : [node.starterId]),
      ...node.points.flatMap(({ pointUsers }) => pointUsers.map(({ userId }) => userId)),
    ]),
  )

interface PostedMember {
  participator?: unknown
  participatorType?: unknown
}

/** Replaces the members of a project. Only its owner appoints and removes sub-owners. */
function updateMembers(ctx: Context, project: Project, posted: PostedMember[]) {
  const { world, user } = ctx
  if (!leads(project, ctx)) refuse('您没有管理项目成员的权限')
  // Users who do not lead the project have been refused above, so whoever is not a sub-owner here
  // has the owner's rights.
  const isOwner = memberTypeOf(project, user) !== MEMBER_TYPE.subOwner
  const before = new Map(project.participators.map((member) => [member.participator, member]))
  // Converting to numbers lets ids posted as text match the stored ones. A user posted twice is
  // kept once, with the last type given. Text that is no number becomes NaN, which matches no
  // colleague and is refused below.
  const wanted = new Map(posted.map(({ participator, participatorType }) => [Number(participator), participatorType]))
  // The owner is held in chargeUser and is not stored in this list as well, even if posted.
  wanted.delete(project.chargeUser)

  const involved = involvedUsers(ctx, project)
  // All refusals come before the edit, so a rejected request leaves the members as they were.
  for (const { participator, participatorType, fromConfig } of before.values()) {
    if (wanted.has(participator)) continue
    // Members from the template stay, as do users who execute or take part in a task, start an
    // approval or decide at a point; otherwise the plan would refer to users outside the project.
    if (fromConfig || involved.has(participator)) refuse('无法移除已参与到任务中或项目审批中的项目成员')
    if (!isOwner && participatorType === MEMBER_TYPE.subOwner) refuse('只有项目负责人可以移除子负责人')
  }
  const colleagues = world.colleagues(user)
  // Only new users are checked against the firm's colleagues, so a member who is no longer among
  // them does not block other changes.
  const joined = [...wanted.keys()].filter((id) => !before.has(id))
  if (joined.some((id) => !colleagues.some((colleague) => colleague.id === id))) refuse('请选择本公司的成员')

  edit(project).participators = [...wanted].map(([participator, type]) => {
    // For a sub-owner, the posted types have no effect: existing members keep their role, and new
    // ones join as plain members. The fromConfig mark is carried over, because it protects a
    // member from removal the next time.
    const old = before.get(participator)
    const wantedType = same(type, MEMBER_TYPE.subOwner) ? MEMBER_TYPE.subOwner : MEMBER_TYPE.member
    return {
      participator,
      participatorType: isOwner ? wantedType : (old?.participatorType ?? MEMBER_TYPE.member),
      fromConfig: old?.fromConfig ?? null,
    }
  })
  // The map was built before the edit, so it still holds the former members.
  const left = [...before.keys()].filter((id) => !wanted.has(id))
  const names = (ids: number[]) => ids.map((id) => world.nameOf(id)).join('、')
  // An empty list yields 0, which the filter removes. If A and B join and C leaves, the text is
  // 新增了A、B，移除了C; if nobody joins or leaves, it is empty and the log entry speaks of changed roles.
  const detail = [joined.length && `新增了${names(joined)}`, left.length && `移除了${names(left)}`]
    .filter(Boolean)
    .join('，')
  logEvent(ctx, project, 'regrouped', { detail: detail || '调整了成员的角色' })
  // Each new member gets a message of their own, as it contains their name.
  for (const id of joined) {
    sendProjectMessage(ctx, project, MESSAGE.joined, [id], '您已加入项目', {
      operatorName: user.nickname,
      userName: world.nameOf(id),
    })
  }
}

/** These operations identify projects by `relId`, as the records that belong to a project do. */
area('project')
  /** Returns the members of a project. The list is empty for users who are not members, which the app checks. */
  .get('queryParticipator', (ctx) => {
    const { world, user, fileUrl, input } = ctx
    const { project: found, isSeen } = findProject(ctx, input.id)
    if (!isSeen) return []
    // Tasks refer to the project by its own id, not by relId. The list keeps one entry per task,
    // so counting a user's entries gives their number of tasks, 0 included.
    const executors = world
      .table(tasks)
      .ofFirm(user.accKey)
      .filter(({ workflowId }) => workflowId === found.id)
      .map(({ taskExecutor }) => taskExecutor)
    return membersOf(found).map((member) => {
      const { id, nickname, portraitUrl } = world.user(member.participator)!
      return {
        ...member,
        projectId: found.relId,
        participatorName: nickname,
        authUserList: [{ id, nickname, portraitUrl: fileUrl(portraitUrl) }],
        taskCount: executors.filter((executor) => executor === id).length,
      }
    })
  })
  .get('queryPage', (ctx) =>
    moduleList<Project>(ctx, projects.code, (record, shown) => ({
      ...shown,
      id: record.relId,
      projectName: record.workflowName,
      projectStage: progressOf(ctx, record).linkName,
    })),
  )
  .get(':id/findProject', (ctx) => {
    const { relId, id, workflowName, chargeUser, workflowState } = projectBy(ctx, ctx.input.id)
    return { id: relId, workflowId: id, projectName: workflowName, chargeUser, workflowState }
  })
  .postForm('addProjectFollow', (ctx) => follow(projectBy(ctx, ctx.input.projectId), ctx.user.id))
  .postForm('removeProjectFollow', (ctx) => unfollow(projectBy(ctx, ctx.input.projectId), ctx.user.id))
  /** Replaces the whole list of members. */
  .post('updateWorkflowParticipator', (ctx) => {
    // Anything but an array is refused, not read as an empty list, which would stand for removing
    // all members.
    const { id, workflowProjectParticipatorList: posted } = ctx.input
    updateMembers(ctx, projectBy(ctx, id), Array.isArray(posted) ? posted : refuse('成员列表有误'))
    return done('保存成功')
  })
  .postForm('removeParticipator', (ctx) => {
    const project = projectBy(ctx, ctx.input.id)
    // Passes on the list without this user, so a removal obeys the same rules as a full update:
    // members from the template or involved in the plan cannot be removed.
    updateMembers(
      ctx,
      project,
      project.participators.filter(({ participator }) => !same(participator, ctx.input.projectParticipator)),
    )
    return done('移除成功')
  })
  /** Returns the projects in which a user takes part, as far as the current user can see them. */
  .get('queryParticipateList', (ctx) => {
    // Starts from the projects the current user can read, so asking about another user reveals no
    // further projects.
    const list = recordsOf<Project>(ctx, projects.code)
      .all()
      .filter((project) =>
        membersOf(project).some(({ participator }) => same(participator, ctx.input.projectParticipator)),
      )
    return {
      list: list.map(({ relId, id, workflowName }) => ({ id: relId, workflowId: id, projectName: workflowName })),
    }
  })
  .get('queryDropDownList', (ctx) => {
    const { projectName, customerId } = ctx.input
    const isFound = searchIn(projectName)
    // Without a customerId, projects of all customers are offered. The key is relId, the id that
    // the operations above expect.
    return recordsOf<Project>(ctx, projects.code)
      .all()
      .filter((record) => isFound(record.workflowName) && (!customerId || same(record.customerId, customerId)))
      .map(({ relId, workflowName }) => ({ key: relId, value: workflowName }))
  })
