/*
 * Checks the texts and alarms of a plan's stages, launches and points. The helpers give each node
 * an alarm, so an undefined result shows that `alarmOf` has held it back.
 */
import { expect, test } from 'vitest'
import type { PlannedLaunch, PlannedTask, WorkflowNode, WorkflowPoint } from '@/shared/nodes'
import { alarmOf, approversOf, doneCount, launchText } from './plan'

const task = (taskState: string) => ({ nodeType: 'TASK', alarmState: 'ALARM', task: { taskState } }) as PlannedTask
/**
 * Without a status there is no `approvalInfo` at all, as before a first launch.
 */
const launch = (status?: number) =>
  ({
    nodeType: 'COMPONENT',
    alarmState: 'ALARM',
    starterId: 1,
    approvalInfo: status && { id: 5, status },
  }) as PlannedLaunch
const nameOf = (id: unknown) => ['', '程越', '白蘅', '闻舒'][Number(id)]

test('a stage counts completed tasks and passed approvals', () => {
  // The two tasks in state '2' and the approval with status 3 are complete, which makes 3 of 4. An
  // empty stage still shows '(0/0)', but one whose nodes are undefined shows nothing.
  const nodes: WorkflowNode[] = [task('2'), task('2'), task('1'), launch(3)]
  expect(['(3/4)', '(0/0)', '']).toEqual(
    [nodes, [], undefined].map((nodes) => doneCount({ id: 1, workflowId: 1, nodes })),
  )
})

test('an approval is neither early nor late before its launch', () => {
  // Status 6 reads like an approval that was never launched, so its alarm is dropped too. A
  // refused one, status 4, keeps it.
  expect([launch(), launch(6), launch(4)].map((node) => [launchText(node, nameOf), alarmOf(node)])).toEqual([
    ['等待程越发起这个审批', undefined],
    ['等待程越发起这个审批', undefined],
    ['已拒绝', 'ALARM'],
  ])
  expect([task('1'), task('2')].map(alarmOf)).toEqual(['ALARM', undefined])
})

// A result code of 5 marks a user who has handed on. Among several approvers that user is left
// out, so three become '2人', but a sole approver is still named. `names` is filled only when the
// text gives a number instead of a name.
test.each<[string, string, WorkflowPoint['pointUsers'], string, string[]]>([
  ['one by name, even one who has handed on', 'AND', [{ userId: 1, status: 2, resultCode: 5 }], '程越(审批中)', []],
  [
    'several by number, without those who have handed on',
    'AND',
    [
      { userId: 1, status: 2, resultCode: '5' },
      { userId: 2, status: 2 },
      { userId: 3, status: 3 },
    ],
    '2人会签(审批中)',
    ['白蘅', '闻舒'],
  ],
  [
    'the new approver after a hand-over, without an approval mode',
    '',
    [
      { userId: 1, status: 2 },
      { userId: 3, status: 2, isTurned: 1 },
    ],
    '闻舒(审批中)',
    [],
  ],
  ['no approvers', 'OR', undefined, '0人或签(审批中)', []],
])('a point names who decides: %s', (_, approvalWay, pointUsers, text, names) => {
  expect(approversOf({ pointState: '2', approvalWay, pointUsers } as WorkflowPoint, nameOf)).toEqual({ text, names })
})
