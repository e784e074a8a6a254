import { projects, type Project } from '../data/project'
import { tasks, type Task } from '../data/task'
import { EVENTS, trends, type Trend, type TrendEvent } from '../data/trend'
import { area, type Ask } from '../store/area'
import { paged } from '../store/paging'
import { recordsOf } from '../store/records'

/** Writes into a project's activity what the person has just done there. */
export function note(
  { world, user }: Ask,
  { id, accKey }: Project,
  event: TrendEvent,
  more: { task?: Task; pointName?: string; approvalOpinions?: string; detail?: string } = {},
) {
  const { task, ...told } = more
  world.table(trends).add({
    accKey,
    workflowId: id,
    event,
    createUser: user.id,
    createTime: world.now(),
    ...told,
    ...(task && { taskId: task.id, taskName: task.taskContent, ifHide: task.ifHide }),
  })
}

area('trends')
  /** The latest first. Nobody hears of tasks that are closed to them. */
  .post('queryPage', (ask) => {
    const { world, input } = ask
    const project = recordsOf<Project>(ask, projects.code).one(input.workflowId)
    const { sees } = recordsOf<Task>(ask, tasks.code)
    const isTold = ({ taskId, ifHide }: Trend) => {
      const task = taskId && world.table(tasks).find(taskId)
      return task ? sees(task) : !ifHide
    }
    const { list, total, totalPage } = paged(
      world.table(trends).below('workflowId', project.id).filter(isTold).reverse(),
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
