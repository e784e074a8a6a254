/** The progress of projects, and the nodes of their plans as they are sent to the app. */
import dayjs from 'dayjs'
import { same } from '@/shared/codes'
import { LINK_TYPE } from '@/shared/messages'
import { PROJECT_STATE, TASK_ROLE, type NodeState } from '@/shared/nodes'
import { MASK } from '@/shared/masks'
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
import { edit } from '../store/transaction'
import type { World } from '../store/world'

const isOpen = ({ nodeState }: PlanNode) => nodeState !== 'FINISH'
const linkNameOf = ({ links }: Project, node?: PlanNode) =>
  links.find(({ id }) => id === node?.workflowLinkId)?.linkName ?? ''

const findNode = ({ world, user }: Context, isWanted: (node: PlanNode) => boolean): PlanNode | undefined =>
  [...world.table(tasks).ofFirm(user.accKey), ...world.table(launches).ofFirm(user.accKey)].find(isWanted)

/** Returns the node that an approval point belongs to. */
export const nodeOfPoint = (ctx: Context, pointId: unknown) =>
  findNode(ctx, ({ points }) => points.some(({ id }) => same(id, pointId)))

/**
 * Returns the node of a discussion. Comments are stored under the id of the point, but mentions contain that of the
 * node.
 */
export const discussedNode = (ctx: Context, id: unknown) =>
  nodeOfPoint(ctx, id) ?? findNode(ctx, ({ nodeId }) => same(nodeId, id))

/**
 * Returns the link for users who are mentioned in a project. It opens the point on which the current user last
 * commented.
 */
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
  Object.assign(edit(node), isTask(node) ? statesFor(nodeState) : { nodeState })

/** Whether a node is a private task of other users. */
export const isPrivate = (ctx: Context, node: PlanNode) => isTask(node) && tasks.isPrivate!(node, ctx)

/** Returns how far a project has progressed. */
export function progressOf(ctx: Context, project: Project) {
  const nodes = nodesOf(ctx.world, project)
  const open = nodes.filter(isOpen)
  const isMilestoneNode = ({ isMilestone }: PlanNode) => same(isMilestone, 1)
  const next = open.find(isMilestoneNode)
  // Work on a milestone begins when the previous one is reached.
  const since = nodes.findLast((node) => isMilestoneNode(node) && !isOpen(node))?.endDate || project.actualBeginDate
  return {
    /** From 0 to 1. */
    workflowProgressBar: Math.round(((nodes.length - open.length) / (nodes.length || 1)) * 100) / 100,
    linkName: linkNameOf(project, open[0] ?? nodes.at(-1)),
    lastMilestoneId: next?.nodeId,
    lastMilestone: next ? (isPrivate(ctx, next) ? MASK : nodeName(next)) : '',
    lastMilestoneContinuousTime: since ? Math.max(0, dayjs().diff(since, 'day')) : 0,
  }
}

/** Returns the alarm state of a node that is waiting or in progress; other nodes have none. */
export function alarmOf({ nodeState, previewOvertimeDate }: PlanNode) {
  if (nodeState !== 'WAITING' && nodeState !== 'DOING') return
  if (!previewOvertimeDate) return 'NORMAL'
  if (previewOvertimeDate < timeText()) return 'OVERTIME'
  return previewOvertimeDate < timeText(dayjs().add(1, 'day')) ? 'ALARM' : 'NORMAL'
}

/** Returns the state of a project. If it is in progress, the state also shows whether any node is late. */
export function projectState(world: World, project: Project) {
  if (project.workflowState !== PROJECT_STATE.ongoing) return project.workflowState
  const alarms = nodesOf(world, project).map(alarmOf)
  return alarms.includes('OVERTIME')
    ? PROJECT_STATE.overdue
    : alarms.includes('ALARM')
      ? PROJECT_STATE.warned
      : PROJECT_STATE.ongoing
}

function timeTaken({ startDate, endDate }: PlanNode) {
  if (!startDate) return ''
  const hours = Math.max(0, dayjs(endDate || undefined).diff(startDate, 'hour'))
  return `${Math.floor(hours / 24)}天${hours % 24}小时`
}

const SENT_UNCHANGED = [
  'nodeState',
  'isMilestone',
  'fromConfig',
  'createUser',
  'previewStartDate',
  'previewOvertimeDate',
  'startDate',
  'endDate',
] as const

/** Returns a node of a project's plan. Tasks that the user cannot read are masked. */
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
  return {
    ...(isTask(node) ? taskReply(ctx, project, node) : launchReply(ctx, node)),
    ...place,
    ...Object.fromEntries(SENT_UNCHANGED.map((key) => [key, node[key]])),
    alarmState: alarmOf(node),
    timeConsumingStr: timeTaken(node),
    points: node.points.map((point) => ({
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

/** Returns a task as a node. Pages read its values from the node or from `task`. */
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
