import { same } from '@/shared/codes'
import { MESSAGE } from '@/shared/messages'
import { MEMBER_TYPE } from '@/shared/nodes'
import { isTask, nodesOf } from '../data/planNodes'
import { membersOf, powerOf, projects, type Project } from '../data/project'
import { tasks } from '../data/task'
import { area, type Ask } from '../store/area'
import { searchIn } from '../store/input'
import { done, refuse } from '../store/outcome'
import { moduleList, recordsOf } from '../store/records'
import { tellOfProject } from './planProgress'
import { leads } from './projectForms'
import { progressOf } from './projectPlans'
import { note } from './trends'
import { follow, unfollow } from '../store/table'

/** The project that goes by a project id, and whether the user may see it. */
function projectNamed(ask: Ask, relId: unknown) {
  const project =
    ask.world
      .table(projects)
      .of(ask.user.accKey)
      .find((each) => same(each.relId, relId)) ?? refuse('项目不存在或已被删除')
  return { project, isSeen: recordsOf<Project>(ask, projects.code).sees(project) }
}

/** The same for a user who must see it. */
export function projectBy(ask: Ask, relId: unknown) {
  const { project, isSeen } = projectNamed(ask, relId)
  return isSeen ? project : refuse('您不在项目成员中，无查看权限')
}

/** Who has a part in a project's plan cannot leave the project. */
const engagedIn = ({ world }: Ask, project: Project) =>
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

/** Gives a project the members that were posted. Only its owner gives and takes away the part in leading it. */
function regroup(ask: Ask, project: Project, posted: PostedMember[]) {
  const { world, user } = ask
  if (!leads(project, ask)) refuse('您没有管理项目成员的权限')
  const owns = powerOf(project, user) !== MEMBER_TYPE.subOwner
  const before = new Map(project.participators.map((member) => [member.participator, member]))
  const wanted = new Map(posted.map(({ participator, participatorType }) => [Number(participator), participatorType]))
  wanted.delete(project.chargeUser)

  const engaged = engagedIn(ask, project)
  for (const { participator, participatorType, fromConfig } of before.values()) {
    if (wanted.has(participator)) continue
    if (fromConfig || engaged.has(participator)) refuse('无法移除已参与到任务中或项目审批中的项目成员')
    if (!owns && participatorType === MEMBER_TYPE.subOwner) refuse('只有项目负责人可以移除子负责人')
  }
  const people = world.colleagues(user)
  const joined = [...wanted.keys()].filter((id) => !before.has(id))
  if (joined.some((id) => !people.some((person) => person.id === id))) refuse('请选择本公司的成员')

  project.participators = [...wanted].map(([participator, type]) => {
    const old = before.get(participator)
    const wantedType = same(type, MEMBER_TYPE.subOwner) ? MEMBER_TYPE.subOwner : MEMBER_TYPE.member
    return {
      participator,
      participatorType: owns ? wantedType : (old?.participatorType ?? MEMBER_TYPE.member),
      fromConfig: old?.fromConfig ?? null,
    }
  })
  const left = [...before.keys()].filter((id) => !wanted.has(id))
  const names = (ids: number[]) => ids.map((id) => world.nameOf(id)).join('、')
  const detail = [joined.length && `新增了${names(joined)}`, left.length && `移除了${names(left)}`]
    .filter(Boolean)
    .join('，')
  note(ask, project, 'regrouped', { detail: detail || '调整了成员的角色' })
  for (const id of joined) {
    tellOfProject(ask, project, MESSAGE.joined, [id], '您已加入项目', {
      operatorName: user.nickname,
      userName: world.nameOf(id),
    })
  }
}

/** Projects by their project ids, as everything that belongs to one knows it. */
area('project')
  /** Who is in a project. Whoever is not is told nobody, and so that they are not. */
  .get('queryParticipator', (ask) => {
    const { world, user, address, input } = ask
    const { project: found, isSeen } = projectNamed(ask, input.id)
    if (!isSeen) return []
    const executors = world
      .table(tasks)
      .of(user.accKey)
      .filter(({ workflowId }) => workflowId === found.id)
      .map(({ taskExecutor }) => taskExecutor)
    return membersOf(found).map((member) => {
      const { id, nickname, portraitUrl } = world.person(member.participator)!
      return {
        ...member,
        projectId: found.relId,
        participatorName: nickname,
        authUserList: [{ id, nickname, portraitUrl: address(portraitUrl) }],
        taskCount: executors.filter((executor) => executor === id).length,
      }
    })
  })
  .get('queryPage', (ask) =>
    moduleList<Project>(ask, projects.code, (record, shown) => ({
      ...shown,
      id: record.relId,
      projectName: record.workflowName,
      projectStage: progressOf(ask.world, record).linkName,
    })),
  )
  .get(':id/findProject', (ask) => {
    const { relId, id, workflowName, chargeUser, workflowState } = projectBy(ask, ask.input.id)
    return { id: relId, workflowId: id, projectName: workflowName, chargeUser, workflowState }
  })
  .postForm('addProjectFollow', (ask) => follow(projectBy(ask, ask.input.projectId), ask.user.id))
  .postForm('removeProjectFollow', (ask) => unfollow(projectBy(ask, ask.input.projectId), ask.user.id))
  /** The whole list of members, as somebody has edited it. */
  .post('updateWorkflowParticipator', (ask) => {
    const { id, workflowProjectParticipatorList: posted } = ask.input
    regroup(ask, projectBy(ask, id), Array.isArray(posted) ? posted : refuse('成员列表有误'))
    return done('保存成功')
  })
  .postForm('removeParticipator', (ask) => {
    const project = projectBy(ask, ask.input.id)
    regroup(
      ask,
      project,
      project.participators.filter(({ participator }) => !same(participator, ask.input.projectParticipator)),
    )
    return done('移除成功')
  })
  /** The projects in which somebody takes part, as far as the person who asks may see them. */
  .get('queryParticipateList', (ask) => {
    const list = recordsOf<Project>(ask, projects.code)
      .all()
      .filter((project) =>
        membersOf(project).some(({ participator }) => same(participator, ask.input.projectParticipator)),
      )
    return {
      list: list.map(({ relId, id, workflowName }) => ({ id: relId, workflowId: id, projectName: workflowName })),
    }
  })
  .get('queryDropDownList', (ask) => {
    const { projectName, customerId } = ask.input
    const isFound = searchIn(projectName)
    return recordsOf<Project>(ask, projects.code)
      .all()
      .filter((record) => isFound(record.workflowName) && (!customerId || same(record.customerId, customerId)))
      .map(({ relId, workflowName }) => ({ key: relId, value: workflowName }))
  })
