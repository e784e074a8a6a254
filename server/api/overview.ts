/*
 * Answers one form request with the key figures of a single project, counted from the nodes of its
 * plan. Figures about tasks and members use only the nodes that are tasks, while approval points
 * are gathered from all nodes. Small counting helpers close over these lists, and the reply calls
 * them once for each figure.
 */
import dayjs, { type Dayjs } from 'dayjs'
import { isTask, nodesOf } from '../data/planNodes'
import { membersOf, projects, type Project } from '../data/project'
import type { Task } from '../data/task'
import { area } from '../store/area'
import { recordsOf } from '../store/records'
import { alarmOf } from './projectPlans'
import { workflowOf } from './workflow'

/** Returns the number of working days from one date to another, including both. */
function workdays(from: string, to: string | Dayjs) {
  if (!from || !to) return 0
  const first = dayjs(from).startOf('day')
  // Both ends count, hence the + 1: Monday to Tuesday of the next week gives 9 days. An end before
  // the start gives 0.
  const days = Math.max(0, dayjs(to).startOf('day').diff(first, 'day') + 1)
  // Seven days in a row hold five weekdays, so only the remainder is checked day by day. Nine days
  // from a Monday give 5, plus Monday and Tuesday, so 7. `day % 6` is 0 for Sunday (0) and
  // Saturday (6); public holidays are not taken off.
  return (
    Math.floor(days / 7) * 5 +
    Array.from({ length: days % 7 }, (_, i) => first.add(i, 'day').day()).filter((day) => day % 6).length
  )
}

area('overview')
  /** Returns the key figures of a project. */
  .postForm('findOverview', (ctx) => {
    const { world, input } = ctx
    const project = recordsOf<Project>(ctx, projects.code).one(input.workflowId)
    const nodes = nodesOf(world, project)
    const tasks = nodes.filter(isTask)
    const count = (...states: string[]) => tasks.filter(({ nodeState }) => states.includes(nodeState)).length
    // Suspended tasks are left out here but counted in `taskDoingNumber`, so the three alarm
    // figures may add up to less.
    const running = (alarm: string) =>
      tasks.filter((task) => task.nodeState === 'DOING' && alarmOf(task) === alarm).length
    const points = nodes.flatMap((node) => node.points.map(({ pointState }) => pointState))
    const decided = (...states: string[]) => points.filter((state) => states.includes(state)).length
    const sum = (list: Task[], days: (task: Task) => number) => list.reduce((all, task) => all + days(task), 0)
    const workflow = workflowOf(ctx, project)
    const waiting = new Set(tasks.filter(({ nodeState }) => nodeState === 'WAITING').map(({ nodeId }) => nodeId))
    return {
      workflow,
      allMember: membersOf(project).map(({ participator }) => {
        // The share is rounded, so three members with one task each show 33%. Without tasks the
        // divisor becomes 1, which gives 0% instead of NaN. A started task without an end date
        // counts up to today.
        const memberTasks = tasks.filter(({ taskExecutor }) => taskExecutor === participator)
        return {
          userName: world.nameOf(participator),
          participation: `${Math.round((memberTasks.length / (tasks.length || 1)) * 100)}%`,
          taskNumber: memberTasks.length,
          allTaskNumber: tasks.length,
          estimateDays: sum(memberTasks, (task) => workdays(task.previewStartDate, task.previewOvertimeDate)),
          actualDays: sum(memberTasks, (task) => workdays(task.startDate, task.startDate && (task.endDate || dayjs()))),
        }
      }),
      taskWaitingList: workflow.links.flatMap(({ nodes }) => nodes).filter(({ id }) => waiting.has(id)),
      taskNormalNumber: running('NORMAL'),
      taskAlarmNumber: running('ALARM'),
      taskOvertimeNumber: running('OVERTIME'),
      taskToBeginNumber: count('WAITING'),
      taskNotBeginNumber: count('NOTBEGIN'),
      taskDoingNumber: count('DOING', 'SUSPEND'),
      taskDoneNumber: count('FINISH'),
      pointNoneNumber: decided('1'),
      pointApprovineNumber: decided('2'),
      pointApprovedNumber: decided('3', '4', '5'),
    }
  })
