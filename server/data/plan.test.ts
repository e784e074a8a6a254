/*
 * Checks two rules of the generated plans on a world of scale 3: the dates of tasks and launches
 * fit their states at the world's start, and no subproject hangs on two tasks.
 */
import { expect, test } from 'vitest'
import { timeText } from '../store/dates'
import { testApp } from '../testing'
import { launches } from './plan'
import { projects } from './project'
import { relations } from './relations'
import { tasks } from './task'

const { world } = testApp({ scale: 3 })

test('nothing in the sample plans has happened in the future, and work in progress has begun', () => {
  const now = timeText(world.start)
  const nodes = [...world.table(tasks).all(), ...world.table(launches).all()]
  const states = new Set(nodes.map(({ nodeState }) => nodeState))
  // With a state missing from the sample, the date checks below would pass without having tested
  // it.
  expect([...states].sort()).toEqual(['DOING', 'FINISH', 'NOTBEGIN', 'SUSPEND', 'WAITING'])
  const wrong = nodes.filter(
    ({ nodeState, startDate, endDate }) =>
      startDate > now || endDate > now || (nodeState === 'DOING' && !startDate) || (nodeState === 'FINISH' && !endDate),
  )
  expect(wrong).toEqual([])
})

test('a subproject belongs to a single task, since requests name only the subproject', () => {
  const subprojects = world
    .table(relations)
    .all()
    .filter((each) => each.mainBusinessCode === tasks.code && each.relativeBusinessCode === projects.code)
    .map(({ relativeBusinessId }) => relativeBusinessId)
  // An empty list has no duplicates either, so the next check needs enough subprojects to mean
  // something.
  expect(subprojects.length).toBeGreaterThan(10)
  expect(new Set(subprojects).size).toBe(subprojects.length)
})
