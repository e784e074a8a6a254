/** How a project's plan goes on, step by step, and who hears of it. */
import { same } from '@/shared/codes'
import { getLine } from '@/shared/text'
import type { Launch } from '../data/plan'
import { ARCHIVED, GOING_ON, membersOf, type Project } from '../data/project'
import { templateOf } from '../data/projectTemplates'
import type { Task } from '../data/task'
import type { Ask } from '../store/area'
import { remind, type Link } from '../store/messages'
import { moveTo, nodesOf } from './projectPlans'
import { note } from './trends'

type Step = Task | Launch
export const isTask = (step: Step): step is Task => 'taskContent' in step
/** In one line. */
const nameOf = (step: Step) => (isTask(step) ? getLine(step.taskContent) : step.nodeName)
/** Laid down by the template: these steps follow each other. People add tasks that stand for themselves. */
const isPlanned = ({ fromConfig }: Step) => same(fromConfig, 1)

/** The kinds of messages about a plan. */
export const TOLD = { milestone: 2, archived: 6, started: 9, finished: 10, toLaunch: 13, launchToDecide: 14, urged: 23, waiting: 19, taskToDecide: 22 }

/** Tells people of a step in a project's plan, in the message centre and on their phones. */
export function tellOf(ask: Ask, project: Project, step: Step, type: number, userIds: number[], notice: string, more: { pointId?: number; [detail: string]: unknown } = {}) {
  const { world, user } = ask
  const content = nameOf(step)
  const about = isTask(step)
    ? { taskContent: content, taskExecutorName: world.nameOf(step.taskExecutor) }
    : { approvalConfigName: content, starterName: world.nameOf(step.starterId) }
  remind(ask, userIds.filter((id) => id && id !== user.id), {
    type, notice, content, nodeId: step.nodeId, nodeType: isTask(step) ? 'TASK' : 'COMPONENT', ...about,
    workflowId: project.id, workflowName: project.workflowName, workflowConfigId: project.configId, workflowConfigName: templateOf(project).workflowName,
    link: linkTo(project, step, more.pointId), ...more,
  })
}

function linkTo({ id: workflowId, relId }: Project, step: Step, pointId?: number): Link {
  if (pointId) return isTask(step) ? { type: 3, taskId: step.nodeId, pointId } : { type: 4, workflowId, componentId: step.nodeId, pointId }
  return isTask(step) ? { type: 0, id: step.nodeId } : { type: 6, workflowId, relId }
}

/** A step has come to its end: those concerned decide about its result, or the next one can begin. */
export function finish(ask: Ask, project: Project, step: Step) {
  const now = ask.world.now()
  Object.assign(moveTo(step, 'FINISH'), { endDate: now })
  for (const point of step.points) {
    // What was sent back is decided anew.
    Object.assign(point, { pointState: '2', startDate: now, pointUsers: point.pointUsers.map((each) => ({ ...each, status: 2 })) })
    tellOf(ask, project, step, isTask(step) ? TOLD.taskToDecide : TOLD.launchToDecide, point.pointUsers.map(({ userId }) => userId), `待审批：${point.pointName}`, {
      pointId: point.id, pointState: '2', approvalWay: point.approvalWay, pointUsers: point.pointUsers,
    })
  }
  if (same(step.isMilestone, 1)) {
    tellOf(ask, project, step, TOLD.milestone, membersOf(project).map(({ participator }) => participator), '里程碑已完成', {
      milestopleName: nameOf(step), chargeUserName: ask.world.nameOf(project.chargeUser),
    })
  }
  goOn(ask, project)
}

/** Lets begin what can: the first planned step that is open, once all results before it are agreed to, and whatever people have added. */
export function goOn(ask: Ask, project: Project) {
  if (project.workflowState !== GOING_ON) return
  const steps = nodesOf(ask.world, project)
  const planned = steps.filter(isPlanned)
  const isUndecided = planned.some(({ points }) => points.some(({ pointState }) => same(pointState, 2)))
  const next = isUndecided ? undefined : planned.find(({ nodeState }) => nodeState !== 'FINISH')
  if (!isUndecided && steps.every(({ nodeState }) => nodeState === 'FINISH')) return archive(ask, project)
  for (const step of steps.filter((each) => each.nodeState === 'NOTBEGIN' && (each === next || !isPlanned(each)))) {
    moveTo(step, 'WAITING')
    if (isTask(step)) tellOf(ask, project, step, TOLD.waiting, [step.taskExecutor], '任务待开始')
    else tellOf(ask, project, step, TOLD.toLaunch, [step.starterId], '待发起审批')
  }
}

/** Nothing is left to be done. */
function archive(ask: Ask, project: Project) {
  const { world } = ask
  Object.assign(project, { workflowState: ARCHIVED, fileTime: world.now() })
  note(ask, project, 'archived')
  remind(ask, membersOf(project).map(({ participator }) => participator), {
    type: TOLD.archived, notice: '项目已归档', content: project.workflowName, workflowId: project.id, workflowName: project.workflowName,
    workflowConfigId: project.configId, workflowConfigName: templateOf(project).workflowName, chargeUserName: world.nameOf(project.chargeUser),
    link: { type: 6, workflowId: project.id, relId: project.relId },
  })
}
