/** The contents of messages about projects and the nodes of their plans, and the sample messages. */
import { DECISION } from '@/shared/approvals'
import { same } from '@/shared/codes'
import { LINK_TYPE, MESSAGE } from '@/shared/messages'
import { PROJECT_STATE } from '@/shared/nodes'
import { timeText } from '../store/dates'
import { linkTo, type Link, type Message } from '../store/messages'
import type { New } from '../store/table'
import type { World } from '../store/world'
import { isTask, nodeName, nodesOf, type PlanNode } from './planNodes'
import { membersOf, projects, type Project } from './project'
import { templateOf } from './projectTemplates'

/**
 * `link` is not meant to be stored. `addMessage` takes it out of the card and turns it into a
 * `url` for each recipient.
 */
export const projectCard = (world: World, project: Project) => ({
  workflowId: project.id,
  workflowName: project.workflowName,
  workflowConfigId: project.configId,
  workflowConfigName: templateOf(project).workflowName,
  chargeUserName: world.nameOf(project.chargeUser),
  link: { type: LINK_TYPE.project, workflowId: project.id, relId: project.relId } as Link,
})

/**
 * The project's card is spread first, so that the node's own link replaces the project's. Tasks
 * and launches report their name and their person under different properties.
 */
export const nodeCard = (world: World, project: Project, node: PlanNode, pointId?: number) => ({
  ...projectCard(world, project),
  nodeId: node.nodeId,
  nodeType: isTask(node) ? 'TASK' : 'COMPONENT',
  ...(isTask(node)
    ? { taskContent: nodeName(node), taskExecutorName: world.nameOf(node.taskExecutor) }
    : { approvalConfigName: nodeName(node), starterName: world.nameOf(node.starterId) }),
  link: linkToNode(project, node, pointId),
})

/** Returns the content of a message about an approval point. Users who have transferred the decision are left out. */
export const pointCard = ({ id, pointState, approvalWay, pointUsers }: PlanNode['points'][number]) => ({
  pointId: id,
  pointState,
  approvalWay,
  pointUsers: pointUsers.filter(({ resultCode }) => resultCode !== DECISION.handedOn),
})

/**
 * Chooses among four targets by node type and by whether a point is given. A launch without a
 * point has no target of its own and leads to the project, just as `projectCard` does.
 */
export function linkToNode({ id: workflowId, relId }: Project, node: PlanNode, pointId?: number): Link {
  if (pointId)
    return isTask(node)
      ? { type: LINK_TYPE.taskPoint, taskId: node.nodeId, pointId }
      : { type: LINK_TYPE.launchPoint, workflowId, componentId: node.nodeId, pointId }
  return isTask(node) ? { type: LINK_TYPE.task, id: node.nodeId } : { type: LINK_TYPE.project, workflowId, relId }
}

const DAYS = 14
const DAYS_UNREAD = 2

/** Returns the messages that led to the current state of the sample projects. */
export function planMessages(world: World): New<Message>[] {
  // The 0 is falsy and therefore yields the world's exact start instead of a day counted back from
  // today. The three texts are compared with creation times as strings, so both sides need the
  // same format.
  const [since, unreadSince, now] = [DAYS, DAYS_UNREAD, 0].map((days) =>
    timeText(days ? world.today.subtract(days, 'day') : world.start),
  )
  const messages: New<Message>[] = []

  for (const project of world.table(projects).all()) {
    const { accKey, chargeUser, actualBeginDate, workflowState } = project
    // Adds one message per recipient, if the time lies within the period. `content` is a function
    // so that cards are built only for messages that are kept.
    function addMessage(
      type: number,
      createTime: string,
      by: number,
      userIds: number[],
      content: () => ReturnType<typeof projectCard> & Record<string, unknown>,
    ) {
      // Also drops events that have no date yet, since an empty text sorts before any time.
      // Callers rely on this and pass dates unchecked.
      if (createTime < since || createTime > now) return
      const { link, ...card } = content()
      // The same user can be listed twice, for example as the owner and as a participant of a
      // task, but should get one message.
      for (const userId of new Set(userIds)) {
        // Nobody is told of their own action: an owner who finishes a task themselves gets no
        // message about it.
        if (userId === by) continue
        messages.push({
          accKey,
          createUser: by,
          createTime,
          userId,
          type: String(type),
          isRead: createTime < unreadSince ? '1' : '0',
          card: { userName: world.nameOf(by), ...card, url: linkTo(userId, link) },
        })
      }
    }

    const members = membersOf(project).map(({ participator }) => participator)
    if (actualBeginDate)
      addMessage(MESSAGE.started, actualBeginDate, chargeUser, members, () => projectCard(world, project))
    const nodes = nodesOf(world, project)
    for (const [i, node] of nodes.entries()) {
      const content = () => nodeCard(world, project, node)
      const executor = isTask(node) ? node.taskExecutor : node.starterId
      // A node's turn comes when the one before it ends. The first node has no predecessor and,
      // like a node whose predecessor has no end date, takes the project's beginning.
      const before = nodes[i - 1]?.endDate || actualBeginDate
      // Finished and suspended nodes pass as well, because their turn has come at some time; the
      // period in `addMessage` then sorts out the old ones.
      if (node.nodeState !== 'NOTBEGIN')
        addMessage(isTask(node) ? MESSAGE.taskWaiting : MESSAGE.toLaunch, before, chargeUser, [executor], content)
      if (isTask(node) && node.endDate)
        addMessage(MESSAGE.taskFinished, node.endDate, executor, [chargeUser, ...node.participants], content)
      if (node.endDate && same(node.isMilestone, 1))
        addMessage(MESSAGE.milestone, node.endDate, executor, members, () => ({
          ...content(),
          milestopleName: nodeName(node),
        }))
      // The message is dated with the planned end, so `addMessage` discards it while that end is
      // still ahead. The sender 0 matches no sample user, so the executor is not skipped as the
      // sender.
      if (isTask(node) && ['WAITING', 'DOING'].includes(node.nodeState) && workflowState === PROJECT_STATE.ongoing)
        addMessage(MESSAGE.taskOverdue, node.previewOvertimeDate, 0, [executor], content)
      for (const point of node.points) {
        // Recipients come from the filtered card, so users who have handed the decision on are not
        // asked to decide.
        const details = pointCard(point)
        addMessage(
          isTask(node) ? MESSAGE.taskToDecide : MESSAGE.launchToDecide,
          point.startDate,
          executor,
          details.pointUsers.map(({ userId }) => userId),
          () => ({ ...nodeCard(world, project, node, point.id), ...details }),
        )
      }
    }
  }
  return messages
}
