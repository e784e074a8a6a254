/** What is told of projects and of the nodes in their plans. */
import dayjs from 'dayjs'
import { same } from '@/shared/codes'
import { LINK_TYPE } from '@/shared/messages'
import { PROJECT_STATE, TASK_ROLE, type NodeState } from '@/shared/nodes'
import { approvalInfoReply, approvals } from '../data/approval'
import { launches, type Launch } from '../data/plan'
import { linkToNode } from '../data/planMessages'
import { isTask, nodeName, nodesOf, type PlanNode } from '../data/planNodes'
import { projects, type Project } from '../data/project'
import { statesFor, tasks, type Task } from '../data/task'
import type { Context } from '../store/area'
import { comments, commentsOn, discussionOf } from '../store/comments'
import { timeText } from '../store/dates'
import type { Link } from '../store/messages'
import { recordsOf } from '../store/records'
import type { World } from '../store/world'

const isOpen = ({ nodeState }: PlanNode) => nodeState !== 'FINISH'
const linkNameOf = ({ links }: Project, node?: PlanNode) =>
  links.find(({ id }) => id === node?.workflowLinkId)?.linkName ?? ''

const findNode = ({ world, user }: Context, fits: (node: PlanNode) => boolean): PlanNode | undefined =>
  [...world.table(tasks).ofFirm(user.accKey), ...world.table(launches).ofFirm(user.accKey)].find(fits)

/** The node whose result a point is about. */
export const nodeOfPoint = (ctx: Context, pointId: unknown) =>
  findNode(ctx, ({ points }) => points.some(({ id }) => same(id, pointId)))

/** The same, also for the node's own id: the discussion is filed under the point, and its mentions name the node. */
export const discussedNode = (ctx: Context, id: unknown) =>
  nodeOfPoint(ctx, id) ?? findNode(ctx, ({ nodeId }) => same(nodeId, id))

/** Leads users who are mentioned in a project to the point that the current user has last spoken about. */
export function linkToDiscussion(ctx: Context, id: unknown): Link {
  const node = discussedNode(ctx, id)
  const project = ctx.world.table(projects).find(node?.workflowId ?? id)!
  if (!node) return { type: LINK_TYPE.project, workflowId: project.id, relId: project.relId }
  const last = ctx.world
    .table(comments)
    .ofFirm(ctx.user.accKey)
    .findLast(({ createUser, businessCode }) => createUser === ctx.user.id && businessCode === projects.code)
  const point = node.points.find((each) => same(each.id, last?.businessIdStr)) ?? node.points[0]
  return linkToNode(project, node, point?.id)
}

export const moveTo = (node: PlanNode, nodeState: NodeState) =>
  Object.assign(node, isTask(node) ? statesFor(nodeState) : { nodeState })

/** How far a project has come. */
export function progressOf(world: World, project: Project) {
  const nodes = nodesOf(world, project)
  const open = nodes.filter(isOpen)
  const isNext = ({ isMilestone }: PlanNode) => same(isMilestone, 1)
  const next = open.find(isNext)
  // Work on a milestone begins when the one before is reached.
  const since = nodes.findLast((node) => isNext(node) && !isOpen(node))?.endDate || project.actualBeginDate
  return {
    /** From 0 to 1. */
    workflowProgressBar: Math.round(((nodes.length - open.length) / (nodes.length || 1)) * 100) / 100,
    linkName: linkNameOf(project, open[0] ?? nodes.at(-1)),
    lastMilestoneId: next?.nodeId,
    lastMilestone: next ? nodeName(next) : '',
    lastMilestoneContinuousTime: since ? Math.max(0, dayjs().diff(since, 'day')) : 0,
  }
}

/** Only what is to be done now can be late, and only if it has a deadline. */
export function alarmOf({ nodeState, previewOvertimeDate }: PlanNode) {
  if (nodeState !== 'WAITING' && nodeState !== 'DOING') return
  if (!previewOvertimeDate) return 'NORMAL'
  if (previewOvertimeDate < timeText()) return 'OVERTIME'
  return previewOvertimeDate < timeText(dayjs().add(1, 'day')) ? 'ALARM' : 'NORMAL'
}

/** A project that goes on tells by its state whether anything in it is late. */
export function projectState(world: World, project: Project) {
  if (project.workflowState !== PROJECT_STATE.goingOn) return project.workflowState
  const alarms = nodesOf(world, project).map(alarmOf)
  return alarms.includes('OVERTIME')
    ? PROJECT_STATE.overdue
    : alarms.includes('ALARM')
      ? PROJECT_STATE.warned
      : PROJECT_STATE.goingOn
}

function timeTaken({ startDate, endDate }: PlanNode) {
  if (!startDate) return ''
  const hours = Math.max(0, dayjs(endDate || undefined).diff(startDate, 'hour'))
  return `${Math.floor(hours / 24)}天${hours % 24}小时`
}

/** A node as it stands in the plan. A task that is closed to the person comes masked. */
export function nodeReply(ctx: Context, project: Project, node: PlanNode) {
  const { nodeId, workflowLinkId } = node
  const place = {
    id: nodeId,
    workflowId: project.id,
    workflowRelId: project.relId,
    workflowLinkId,
    linkName: linkNameOf(project, node),
  }
  const { canRead, formReply } = recordsOf(ctx, tasks.code)
  if (isTask(node) && !canRead(node)) return { ...formReply(node), ...place, nodeType: 'TASK', task: formReply(node) }

  const {
    nodeState,
    isMilestone,
    fromConfig,
    createUser,
    previewStartDate,
    previewOvertimeDate,
    startDate,
    endDate,
    points,
  } = node
  return {
    ...(isTask(node) ? taskReply(ctx, project, node) : launchReply(ctx, node)),
    ...place,
    nodeState,
    isMilestone,
    fromConfig,
    createUser,
    previewStartDate,
    previewOvertimeDate,
    startDate,
    endDate,
    alarmState: alarmOf(node),
    timeConsumingStr: timeTaken(node),
    points: points.map((point) => ({
      ...point,
      businessId: point.id,
      workflowLinkNodeId: nodeId,
      commentList: commentsOn(ctx, projects.code, point.id),
    })),
  }
}

function launchReply({ world }: Context, { nodeName, starterId, approvalConfig, approvalId }: Launch) {
  const approval = approvalId && world.table(approvals).find(approvalId)
  return {
    nodeType: 'COMPONENT',
    nodeName,
    starterId,
    approvalConfig,
    approvalInfo: approval ? approvalInfoReply(approval) : undefined,
  }
}

/** The task's values stand on its node as well. */
function taskReply(ctx: Context, { relId }: Project, task: Task) {
  const { id, taskExecutor, participants, ifHide, createTime, taskPictureType, taskAttachmentType, authorities } = task
  const values = recordsOf(ctx, tasks.code).formReply(task)
  return {
    ...values,
    nodeType: 'TASK',
    businessId: id,
    taskPictureType,
    taskAttachmentType,
    authorities,
    task: {
      ...values,
      projectId: relId,
      ifHide,
      createTime,
      projectTaskParticipators: [
        { participator: taskExecutor, participatorRole: TASK_ROLE.executor },
        ...participants.map((participator) => ({ participator, participatorRole: TASK_ROLE.participant })),
      ],
      ...discussionOf(ctx, tasks.code, id),
    },
  }
}
