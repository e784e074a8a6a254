/** What is told of projects and of the nodes in their plans. */
import dayjs from 'dayjs'
import { same } from '@/shared/codes'
import { PROJECT_STATE, TASK_ROLE, type NodeState } from '@/shared/nodes'
import { launches, type Launch } from '../data/plan'
import { isTask, nodeName, nodesOf, type PlanNode } from '../data/planNodes'
import { projects, type Project } from '../data/project'
import { inState, tasks, type Task } from '../data/task'
import type { Ask } from '../store/area'
import { commentsOn, discussionOf } from '../store/comments'
import { timeText } from '../store/dates'
import { recordsOf } from '../store/records'
import type { World } from '../store/world'

const isOpen = ({ nodeState }: PlanNode) => nodeState !== 'FINISH'
const linkNameOf = ({ links }: Project, node?: PlanNode) =>
  links.find(({ id }) => id === node?.workflowLinkId)?.linkName ?? ''

/** The node whose result a point is about. */
export const nodeOfPoint = ({ world, user }: Ask, pointId: unknown): PlanNode | undefined =>
  [...world.table(tasks).of(user.accKey), ...world.table(launches).of(user.accKey)].find(({ points }) =>
    points.some(({ id }) => same(id, pointId)),
  )

export const moveTo = (node: PlanNode, nodeState: NodeState) =>
  Object.assign(node, isTask(node) ? inState(nodeState) : { nodeState })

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

/** Only what is to be done now can be late. */
export function alarmOf({ nodeState, previewOvertimeDate }: PlanNode) {
  if (nodeState !== 'WAITING' && nodeState !== 'DOING') return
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
export function nodeAsTold(ask: Ask, project: Project, node: PlanNode) {
  const { nodeId, workflowLinkId } = node
  const place = {
    id: nodeId,
    workflowId: project.id,
    workflowRelId: project.relId,
    workflowLinkId,
    linkName: linkNameOf(project, node),
  }
  const { sees, stored } = recordsOf(ask, tasks.code)
  if (isTask(node) && !sees(node)) return { ...stored(node), ...place, nodeType: 'TASK', task: stored(node) }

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
    ...(isTask(node) ? taskOf(ask, project, node) : launchOf(node)),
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
      commentList: commentsOn(ask, projects.code, point.id),
    })),
  }
}

const launchOf = ({ nodeName, starterId, approvalConfig, approvalInfo }: Launch) => ({
  nodeType: 'COMPONENT',
  nodeName,
  starterId,
  approvalConfig,
  approvalInfo,
})

/** The task's values stand on its node as well. */
function taskOf(ask: Ask, { relId }: Project, task: Task) {
  const { id, taskExecutor, participants, ifHide, createTime, taskPictureType, taskAttachmentType, authorities } = task
  const values = recordsOf(ask, tasks.code).stored(task)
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
      ...discussionOf(ask, tasks.code, id),
    },
  }
}
