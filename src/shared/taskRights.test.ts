/*
 * Runs `taskRights` over a table of roles and tasks and compares the granted rights as one string
 * of names. Each row states only what differs from `NO_ROLES` and a base task. The first rows vary
 * the role, the next ones the task's state and its place in a chain for a leader, and the last
 * ones concern tasks without an executor.
 */
import { expect, test } from 'vitest'
import { taskRights, type TaskFacts, type TaskRights, type TaskRoles } from './taskRights'

const NO_ROLES: TaskRoles = { isLeader: false, isExecutor: false, isCreator: false, isParticipant: false }
const leader = { isLeader: true }
const executor = { isExecutor: true }
const creator = { isCreator: true }
const participant = { isParticipant: true }

/**
 * The rows use codes both as text and as numbers, such as '1' and 1, because the rights must not
 * depend on which of them arrives.
 */
const unplanned: TaskFacts = { nodeState: 'DOING', workflowState: '05', fromConfig: '0', taskExecutor: 103 }
const planned: TaskFacts = { ...unplanned, fromConfig: 1 }
/**
 * Without an executor, `claim` opens to users who do not own the task. The creator of a planned
 * task is one of them, as `fromConfig` 1 takes that ownership away.
 */
const free = { taskExecutor: '' }

/** Roles, task, and the resulting rights in the order of `taskRights`. */
const cases: [roles: Partial<TaskRoles>, task: TaskFacts, expected: string][] = [
  [{}, unplanned, ''],
  [participant, unplanned, 'fields'],
  [leader, planned, 'title start end executor participants fields manage'],
  [executor, unplanned, 'title start end executor participants fields'],
  [executor, planned, 'title executor participants fields'],
  [creator, unplanned, 'title start end executor participants manage'],
  [creator, planned, 'title participants manage'],

  [leader, { ...unplanned, nodeState: 'FINISH' }, 'executor participants fields manage'],
  [leader, { ...unplanned, workflowState: '01' }, 'start end executor participants fields manage'],
  [leader, { ...unplanned, isInRela: '1', isFirstNode: '0' }, 'title end executor participants fields manage'],
  [leader, { ...unplanned, isInRela: '1', isFirstNode: 1 }, 'title start end executor participants fields manage'],

  [{}, { ...unplanned, ...free }, 'claim'],
  [creator, { ...unplanned, ...free }, 'title start end executor participants manage'],
  [creator, { ...planned, ...free }, 'title claim participants manage'],
  [leader, { ...planned, ...free }, 'title start end executor participants fields manage'],
]

test.each(cases)('%o with %o: %s', (roles, task, expected) => {
  const rights = taskRights({ ...NO_ROLES, ...roles }, task)
  // The names appear in the order in which `taskRights` builds its result, so reordering its
  // properties breaks these expectations although the rights stay equal.
  expect(
    Object.keys(rights)
      .filter((right) => rights[right as keyof TaskRights])
      .join(' '),
  ).toBe(expected)
})
