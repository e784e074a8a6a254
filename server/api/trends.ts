/*
 * Writes and reads the activity log of projects. `logEvent` stores an event code with the user,
 * the time and a few details of the task, and `queryPage` turns each stored entry into text when
 * it is read, after leaving out entries about tasks closed to the user.
 */
import { projects, type Project } from '../data/project'
import { tasks, type Task } from '../data/task'
import { EVENTS, trends, type Trend, type TrendEvent } from '../data/trend'
import { area, type Context } from '../store/area'
import { paged } from '../store/paging'
import { recordsOf } from '../store/records'

/** Adds an action of the current user to a project's activity log. */
export function logEvent(
  { world, user }: Context,
  { id, accKey }: Project,
  event: TrendEvent,
  more: { task?: Task; pointName?: string; approvalOpinions?: string; detail?: string } = {},
) {
  // The task is split off so that only its id, name and `ifHide` are stored; the entry can then
  // still be shown or hidden after the task is gone.
  const { task, ...details } = more
  world.table(trends).add({
    accKey,
    workflowId: id,
    event,
    createUser: user.id,
    createTime: world.now(),
    ...details,
    ...(task && { taskId: task.id, taskName: task.taskContent, ifHide: task.ifHide }),
  })
}

area('trends')
  /** Returns a project's activity log, newest first, without tasks that the user cannot read. */
  .post('queryPage', (ctx) => {
    const { world, input } = ctx
    const project = recordsOf<Project>(ctx, projects.code).one(input.workflowId)
    const { canRead } = recordsOf<Task>(ctx, tasks.code)
    // While the task exists, the present right to read it decides. Otherwise the stored `ifHide`
    // does, and entries without that flag are shown.
    const isTold = ({ taskId, ifHide }: Trend) => {
      const task = taskId && world.table(tasks).find(taskId)
      return task ? canRead(task) : !ifHide
    }
    // Filtering comes before paging, so the totals count only what the user may see.
    const { list, total, totalPage } = paged(
      world.table(trends).where('workflowId', project.id).filter(isTold).reverse(),
      input,
      (trend) => {
        const { id, event, createUser, createTime, taskName, pointName, ifHide, approvalOpinions, detail = '' } = trend
        const [type, title, content] = EVENTS[event]
        return {
          id,
          type,
          title,
          content: world.nameOf(createUser) + content + detail,
          taskName,
          pointName,
          ifHide,
          approvalOpinions,
          createTime,
        }
      },
    )
    return { content: list, totalElements: total, totalPages: totalPage }
  })
