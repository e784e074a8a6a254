import { tasks } from '../data/task'
import { readOnly } from '../records'

export const projectTask = readOnly('projectTask', tasks)
