import { expect, test } from 'vitest'
import { taskRights, type TaskFacts, type TaskRights, type TaskRoles } from './taskRights'

const NOBODY: TaskRoles = { leads: false, executes: false, created: false, takesPart: false }
const leader = { leads: true }
const executor = { executes: true }
const creator = { created: true }
const participant = { takesPart: true }

const own: TaskFacts = { nodeState: 'DOING', workflowState: '05', fromConfig: '0', taskExecutor: 103 }
const planned: TaskFacts = { ...own, fromConfig: 1 }
const free = { taskExecutor: '' }

/** The rights that the person holds, in the order of `taskRights`. */
const cases: [who: Partial<TaskRoles>, task: TaskFacts, held: string][] = [
  [{}, own, ''],
  [participant, own, 'fields'],
  [leader, planned, 'title start end choosesExecutor participants fields manages'],
  [executor, own, 'title start end choosesExecutor participants fields'],
  [executor, planned, 'title choosesExecutor participants fields'],
  [creator, own, 'title start end choosesExecutor participants manages'],
  [creator, planned, 'title participants manages'],

  [leader, { ...own, nodeState: 'FINISH' }, 'choosesExecutor participants fields manages'],
  [leader, { ...own, workflowState: '01' }, 'start end choosesExecutor participants fields manages'],
  [leader, { ...own, isInRela: '1', isFirstNode: '0' }, 'title end choosesExecutor participants fields manages'],
  [leader, { ...own, isInRela: '1', isFirstNode: 1 }, 'title start end choosesExecutor participants fields manages'],

  [{}, { ...own, ...free }, 'claims'],
  [creator, { ...own, ...free }, 'title start end choosesExecutor participants manages'],
  [creator, { ...planned, ...free }, 'title claims participants manages'],
  [leader, { ...planned, ...free }, 'title start end choosesExecutor participants fields manages'],
]

test.each(cases)('%o with %o: %s', (who, task, held) => {
  const rights = taskRights({ ...NOBODY, ...who }, task)
  expect(
    Object.keys(rights)
      .filter((right) => rights[right as keyof TaskRights])
      .join(' '),
  ).toBe(held)
})
