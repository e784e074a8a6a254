/** What messages say of projects and of the steps in their plans, and those that people have got by the start. */
import { same } from '@/shared/codes'
import { getLine } from '@/shared/text'
import { timeText } from '../store/dates'
import { linkTo, type Link, type Message } from '../store/messages'
import type { New } from '../store/table'
import type { World } from '../store/world'
import { launches, type Launch } from './plan'
import { GOING_ON, membersOf, projects, type Project } from './project'
import { templateOf } from './projectTemplates'
import { tasks, type Task } from './task'

export type Step = Task | Launch
/**
 * The presence of `taskContent` alone tells the two types apart, so a launch must not get a
 * property of that name.
 */
export const isTask = (step: Step): step is Task => 'taskContent' in step
/** In one line. */
export const nameOf = (step: Step) => (isTask(step) ? getLine(step.taskContent) : step.nodeName)

/** The kinds of messages about projects. */
export const TOLD = {
  joined: 1,
  milestone: 2,
  begun: 3,
  archived: 6,
  started: 9,
  finished: 10,
  toLaunch: 13,
  launchToDecide: 14,
  urged: 23,
  waiting: 19,
  overdue: 20,
  taskToDecide: 22,
}

/**
 * Serves as the base of each card in this module. The link stays an object here, because the final
 * address depends on the recipient, whom only `tell` knows.
 */
export const aboutProject = (world: World, project: Project) => ({
  workflowId: project.id,
  workflowName: project.workflowName,
  workflowConfigId: project.configId,
  workflowConfigName: templateOf(project).workflowName,
  chargeUserName: world.nameOf(project.chargeUser),
  link: { type: 6, workflowId: project.id, relId: project.relId } as Link,
})

/**
 * Extends the project's card, whose link is overwritten by the last property. With `pointId` the
 * link leads to that approval, without it to the step.
 */
export const aboutStep = (world: World, project: Project, step: Step, pointId?: number) => ({
  ...aboutProject(world, project),
  nodeId: step.nodeId,
  nodeType: isTask(step) ? 'TASK' : 'COMPONENT',
  ...(isTask(step)
    ? { taskContent: nameOf(step), taskExecutorName: world.nameOf(step.taskExecutor) }
    : { approvalConfigName: nameOf(step), starterName: world.nameOf(step.starterId) }),
  link: linkToStep(project, step, pointId),
})

/**
 * A point needs different ids by step type: a task's point is found by the task alone, a launch's
 * point also needs the project.
 */
function linkToStep({ id: workflowId, relId }: Project, step: Step, pointId?: number): Link {
  if (pointId)
    return isTask(step)
      ? { type: 3, taskId: step.nodeId, pointId }
      : { type: 4, workflowId, componentId: step.nodeId, pointId }
  return isTask(step) ? { type: 0, id: step.nodeId } : { type: 6, workflowId, relId }
}

const DAYS = 14
const DAYS_UNREAD = 2

/** What must have been told for the projects to stand as they do. */
export function planMessages(world: World): New<Message>[] {
  // With the 20th as today, the period begins on the 6th and unread messages on the 18th: one from
  // the 10th counts as read, one from the 19th as unread, and one from the 5th is left out.
  const [since, unreadSince, now] = [DAYS, DAYS_UNREAD, 0].map((days) =>
    timeText(days ? world.today.subtract(days, 'day') : world.start),
  )
  const told: New<Message>[] = []

  for (const project of world.table(projects).all()) {
    const { id, accKey, chargeUser, actualBeginDate, workflowState } = project
    // Turns one event into messages for its recipients. Taking `link` out of the card here keeps
    // it from being stored; each message gets a `url` made for its own user instead.
    function tell(
      type: number,
      createTime: string,
      by: number,
      userIds: number[],
      { link, ...card }: ReturnType<typeof aboutProject> & Record<string, unknown>,
    ) {
      // Both limits are needed: the lower one keeps old history out, the upper one holds back
      // events that are dated ahead, such as a planned end that has not been reached.
      if (createTime < since || createTime > now) return
      for (const userId of new Set(userIds)) {
        if (userId === by) continue
        told.push({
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
    if (actualBeginDate) tell(TOLD.begun, actualBeginDate, chargeUser, members, aboutProject(world, project))
    // Tasks and launches lie in separate tables but share one sequence of positions. Without the
    // merge and the sort, `steps[i - 1]` below would not be the preceding step.
    const steps: Step[] = [
      ...world.table(tasks).below('workflowId', id),
      ...world.table(launches).below('workflowId', id),
    ].sort((a, b) => a.sort - b.sort)
    for (const [i, step] of steps.entries()) {
      const about = aboutStep(world, project, step)
      const worker = isTask(step) ? step.taskExecutor : step.starterId
      // If step 0 ended on Monday at 17:20, the worker of step 1 is told at that time. Step 0
      // itself falls back to the beginning of the project.
      const before = steps[i - 1]?.endDate || actualBeginDate
      if (step.nodeState !== 'NOTBEGIN')
        tell(isTask(step) ? TOLD.waiting : TOLD.toLaunch, before, chargeUser, [worker], about)
      // Only finished tasks are reported to the owner and the participants; the end of a launch is
      // told only if it is a milestone.
      if (isTask(step) && step.endDate)
        tell(TOLD.finished, step.endDate, worker, [chargeUser, ...step.participants], about)
      if (step.endDate && same(step.isMilestone, 1))
        tell(TOLD.milestone, step.endDate, worker, members, { ...about, milestopleName: nameOf(step) })
      // Paused and archived projects are left out, so that nobody is pressed about work that does
      // not go on. The sender is 0 rather than a user.
      if (isTask(step) && ['WAITING', 'DOING'].includes(step.nodeState) && workflowState === GOING_ON)
        tell(TOLD.overdue, step.previewOvertimeDate, 0, [worker], about)
      // `plannedNodes` dates a point with the end of its step. Points of unfinished steps thus
      // have an empty date, which `tell` rejects, and approvers hear of a point only once there is
      // a result to judge.
      for (const { id: pointId, pointState, startDate, approvalWay, pointUsers } of step.points) {
        tell(
          isTask(step) ? TOLD.taskToDecide : TOLD.launchToDecide,
          startDate,
          worker,
          pointUsers.map(({ userId }) => userId),
          { ...aboutStep(world, project, step, pointId), pointId, pointState, approvalWay, pointUsers },
        )
      }
    }
  }
  return told
}
