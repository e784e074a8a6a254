/*
 * Checks the figures of the overview: progress over nodes and points, runs of executors, and
 * durations in days and hours.
 */
import { expect, test } from 'vitest'
import { durationText, elementsOf, overallProgress, groupByExecutor } from './overview'
import type { WorkflowLink } from './project'

const node = (nodeState: string, more: object = {}) => ({ nodeType: 'TASK', nodeState, ...more })
/**
 * Puts all nodes in one stage and returns the figures as a tuple: done, total, state, share.
 */
const progress = (...nodes: object[]) => {
  const { done, total, state, share } = overallProgress(elementsOf([{ nodes }] as WorkflowLink[]))
  return [done, total, state, share]
}

test('progress counts milestones if there are any, and active projects show whether they are late', () => {
  // Without milestones, points count like nodes: two nodes and two points make 4. The finished
  // node and the point in state '3' are done, hence 0.5.
  const points = [{ pointState: '3' }, { pointState: '2' }]
  expect(progress(node('FINISH', { points }), node('DOING', { alarmState: 'ALARM' }))).toEqual([2, 4, 'alarm', 0.5])
  expect(
    progress(
      node('FINISH', { isMilestone: '1' }),
      node('DOING', { isMilestone: 1, alarmState: 'OVERTIME' }),
      node('DOING', { alarmState: 'ALARM' }),
    ),
  ).toEqual([1, 2, 'overtime', 0.5])
  expect(progress(node('WAITING', { alarmState: 'OVERTIME' }), node('FINISH'))).toEqual([1, 2, 'normal', 0.5])
  expect(progress()).toEqual([0, 0, 'normal', 1])
})

test('consecutive entries of the same executor are grouped', () => {
  // The entry without an executor is skipped. The last '1' equals 1 but starts a new group,
  // because 2 stands between them.
  expect(groupByExecutor([1, 1, undefined, 2, '1'].map((taskExecutor) => ({ taskExecutor })))).toEqual([
    { executor: 1, count: 2 },
    { executor: 2, count: 1 },
    { executor: '1', count: 1 },
  ])
})

// Minutes are rounded down to hours, and days appear only above 24 hours: 24 hours stay '24h',
// while 25 become '1d1h'. A negative duration gives no text.
test.each([
  [60, ''],
  [61, '1h'],
  [120, '2h'],
  [24 * 60, '24h'],
  [25 * 60, '1d1h'],
  [48 * 60, '2d'],
  [49 * 60, '2d1h'],
  [-300, ''],
])('%d minutes are %j', (minutes, text) => {
  // `Date` carries minutes above 59 over into hours and days, so the table can state plain totals.
  const time = (at: number) => new Date(2026, 5, 1, 9, at).toISOString()
  expect(durationText(time(0), time(minutes))).toBe(text)
})

test('a missing or invalid date gives no duration', () => {
  expect([durationText('', '2026-06-01'), durationText('bald', '2026-06-01')]).toEqual(['', ''])
})
