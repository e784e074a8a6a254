import { area } from '../area'
import { tasks } from '../data/task'
import { listOf, records, recordsOf } from '../records'

export const projectTask = records('projectTask', tasks)

/** Tasks as nodes of their projects' plans. */
export const workflow = area('workflow')
  .post('link/node/', (ask) => listOf(ask, tasks.code))
  .post('link/node/get', (ask) => {
    const { one, stored } = recordsOf(ask, tasks.code)
    const task = one(ask.input.nodeId)
    return { ...stored(task), businessId: task.id, task: stored(task) }
  })
