/*
 * Checks how picked dates are moved to working days and held against the project and the other
 * date of the task. `movedDate` is tested for existing tasks and `newDate` for new ones. A result
 * without `time` means that the date is refused, while a `time` with a message means that it was
 * adjusted.
 */
import { expect, test } from 'vitest'
import { movedDate, newDate } from './taskDates'

const REST = '您所选择的时间为非工作日现已自动修改'

test('the dates of a task must fit its project once that has started', () => {
  const node = {
    restDayType: '1',
    workflowActualBeginDate: '2024-06-14 10:00:00',
    previewStartDate: '2024-06-17 09:00:00',
  }
  expect(movedDate('start', '2024-06-14 09:59:00', node)).toEqual({ message: '任务时间不能早于项目开始时间' })
  // June 15, 2024 is a Saturday. A start moves forward to Monday and keeps its time of day.
  expect(movedDate('start', '2024-06-15 10:00:00', node)).toEqual({ time: '2024-06-17 10:00:00', message: REST })
  // The end moves back to Friday, which is before the start.
  expect(movedDate('end', '2024-06-16 10:00:00', node)).toEqual({ message: '任务结束时间不能早于任务开始时间' })
  expect(movedDate('end', '2024-06-16 10:00:00', { ...node, previewStartDate: '' }).time).toBe('2024-06-14 10:00:00')
  // Without an actual beginning of the project, even a Sunday evening is accepted unchanged.
  expect(movedDate('start', '2024-06-16 22:00:00', { ...node, workflowActualBeginDate: '' })).toEqual({
    time: '2024-06-16 22:00:00',
    message: '',
  })
})

test("the dates of a new task must be in order and after the project's planned start", () => {
  const project = { restDayType: '1', plannedBeginDate: '2024-06-14 10:00:00' }
  expect(newDate('start', '2024-06-18 10:00:00', '2024-06-18 09:00:00', project)).toEqual({
    message: '任务开始时间不能晚于任务结束时间',
  })
  // Equal start and end are in order, since only a later start is refused.
  expect(newDate('start', '2024-06-18 10:00:00', '2024-06-18 10:00:00', project).time).toBe('2024-06-18 10:00:00')
  expect(newDate('end', '2024-06-12 10:00:00', '2024-06-13 09:00:00', project).message).toBe(
    '任务结束时间不能早于任务开始时间',
  )
  // A start that is too early is raised to the project's planned start instead of being refused.
  expect(newDate('start', '2024-06-14 09:00:00', undefined, project)).toEqual({
    time: project.plannedBeginDate,
    message: '任务开始时间不能早于项目开始时间',
  })
  // An end before the project moves to the close of its first day, 18:00 unless `workEndTime` says
  // otherwise, with or without seconds.
  expect(newDate('end', '2024-06-13 09:00:00', undefined, project).time).toBe('2024-06-14 18:00:00')
  const ends = ['17:30', '17:30:00'].map((workEndTime) => ({ ...project, workEndTime }))
  expect(ends.map((each) => newDate('end', '2024-06-13 09:00:00', undefined, each).time)).toEqual([
    '2024-06-14 17:30:00',
    '2024-06-14 17:30:00',
  ])
  expect(newDate('end', '2024-06-16 09:00:00', undefined, project)).toEqual({
    time: '2024-06-14 09:00:00',
    message: REST,
  })
})
