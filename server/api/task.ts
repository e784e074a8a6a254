import { tasks } from '../data/task'
import { readOnly } from '../store/records'

readOnly('projectTask', tasks)
