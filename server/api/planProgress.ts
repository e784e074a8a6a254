/** How a project's plan proceeds from node to node, and which users are notified. */
import { DECISION } from '@/shared/approvals'
import { same } from '@/shared/codes'
import { MESSAGE, type MessageType } from '@/shared/messages'
import { PROJECT_STATE } from '@/shared/nodes'
import { nodeCard, pointCard, projectCard } from '../data/planMessages'
import { isTask, nodeName, nodesOf, type PlanNode } from '../data/planNodes'
import { membersOf, type Project } from '../data/project'
import type { Context } from '../store/area'
import { sendMessage } from '../store/messages'
import { edit } from '../store/transaction'
import { isPrivate, moveTo } from './projectPlans'
import { logEvent } from './trends'

/** Whether a node comes from the template. These follow each other; tasks that users have added are independent. */
const isPlanned = ({ fromConfig }: PlanNode) => same(fromConfig, 1)

/** Notifies users about a node of a project's plan; the current user is left out. */
export function sendNodeMessage(
  ctx: Context,
  project: Project,
  node: PlanNode,
  type: MessageType,
  userIds: number[],
  notice: string,
  more: { pointId?: number; [detail: string]: unknown } = {},
) {
  sendMessage(
    ctx,
    userIds.filter((id) => id && id !== ctx.user.id),
    { type, notice, content: nodeName(node), ...nodeCard(ctx.world, project, node, more.pointId), ...more },
  )
}

/** Notifies users about a project. */
export function sendProjectMessage(
  ctx: Context,
  project: Project,
  type: MessageType,
  userIds: number[],
  notice: string,
  more: object = {},
) {
  sendMessage(ctx, userIds, {
    type,
    notice,
    content: project.workflowName,
    ...projectCard(ctx.world, project),
    ...more,
  })
}

/** Notifies users that a point waits for their decision; by default, all users who decide there. */
export function sendPointMessage(
  ctx: Context,
  project: Project,
  node: PlanNode,
  point: PlanNode['points'][number],
  userIds = pointCard(point).pointUsers.map(({ userId }) => userId),
) {
  const type = isTask(node) ? MESSAGE.taskToDecide : MESSAGE.launchToDecide
  sendNodeMessage(ctx, project, node, type, userIds, `待审批：${point.pointName}`, pointCard(point))
}

/** Finishes a node. If it has points, users now decide about its result; otherwise, the next node can start. */
export function finish(ctx: Context, project: Project, node: PlanNode) {
  const now = ctx.world.now()
  Object.assign(moveTo(node, 'FINISH'), { endDate: now })
  for (const point of node.points) {
    // After a refusal, all users decide again.
    Object.assign(edit(point), {
      pointState: DECISION.open,
      startDate: now,
      pointUsers: point.pointUsers.map((each) => ({ ...each, status: DECISION.open })),
    })
    sendPointMessage(ctx, project, node, point)
  }
  if (same(node.isMilestone, 1)) {
    sendNodeMessage(
      ctx,
      project,
      node,
      MESSAGE.milestone,
      membersOf(project)
        .map(({ participator }) => participator)
        .filter((id) => !isPrivate({ ...ctx, user: ctx.world.user(id)! }, node)),
      '里程碑已完成',
      { milestopleName: nodeName(node) },
    )
  }
  continuePlan(ctx, project)
}

/**
 * Starts all nodes that can start: the next one from the template, if all results before it are approved, and the tasks
 * that users have added. Archives the project after its last node.
 */
export function continuePlan(ctx: Context, project: Project) {
  if (project.workflowState !== PROJECT_STATE.ongoing) return
  const nodes = nodesOf(ctx.world, project)
  const planned = nodes.filter(isPlanned)
  const isUndecided = planned.some(({ points }) => points.some(({ pointState }) => pointState === DECISION.open))
  const next = isUndecided ? undefined : planned.find(({ nodeState }) => nodeState !== 'FINISH')
  if (!isUndecided && nodes.every(({ nodeState }) => nodeState === 'FINISH')) return archive(ctx, project)
  for (const node of nodes.filter((each) => each.nodeState === 'NOTBEGIN' && (each === next || !isPlanned(each)))) {
    moveTo(node, 'WAITING')
    if (isTask(node)) sendNodeMessage(ctx, project, node, MESSAGE.taskWaiting, [node.taskExecutor], '任务待开始')
    else sendNodeMessage(ctx, project, node, MESSAGE.toLaunch, [node.starterId], '待发起审批')
  }
}

/** Archives a project whose nodes are all finished. */
function archive(ctx: Context, project: Project) {
  Object.assign(edit(project), { workflowState: PROJECT_STATE.archived, fileTime: ctx.world.now() })
  logEvent(ctx, project, 'archived')
  sendProjectMessage(
    ctx,
    project,
    MESSAGE.archived,
    membersOf(project).map(({ participator }) => participator),
    '项目已归档',
  )
}
