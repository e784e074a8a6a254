/*
 * Checks how `dealWithTime` moves a picked start or end into working time. The table runs on the
 * default hours, 09:00 to 18:00 with a break from 12:00 to 13:30, and includes the exact limits,
 * which stay unchanged. The last test replaces these hours with a project's own.
 */
import { expect, test } from 'vitest'
import { dealWithTime, type DateKind } from './workTime'

/**
 * Both texts must equal the constants in `workTime.ts`, which are not exported. If day and hour
 * both change, only TIME is expected, because the later message replaces the earlier one.
 */
const DAY = '您所选择的时间为非工作日现已自动修改'
const TIME = '您所选择的时间为非工作时间现已自动修改'

/** The 14th is a Friday, the 17th a Monday. */
const cases: [kind: DateKind, restDayType: string, picked: string, moved: string, message: string][] = [
  ['start', '1', '06-15 10:00', '06-17 10:00', DAY],
  ['start', '1', '06-16 20:00', '06-17 09:00', TIME],
  ['end', '1', '06-16 12:30', '06-14 12:00', TIME],
  ['end', '1', '06-15 08:00', '06-14 18:00', TIME],
  ['start', '1', '06-17 18:01', '06-17 09:00', TIME],
  ['start', '1', '06-17 12:01', '06-17 13:30', TIME],
  ['end', '1', '06-17 13:29', '06-17 12:00', TIME],
  ['start', '1', '06-17 12:00', '06-17 12:00', ''],
  ['start', '1', '06-17 13:30', '06-17 13:30', ''],
  ['start', '1', '06-17 09:00', '06-17 09:00', ''],
  ['end', '1', '06-17 18:00', '06-17 18:00', ''],
  ['start', '0', '06-15 10:00', '06-15 10:00', ''],
  ['start', '0', '06-16 10:00', '06-17 10:00', DAY],
  ['end', '0', '06-16 10:00', '06-15 10:00', DAY],
  ['end', '2', '06-16 10:00', '06-16 10:00', ''],
]

test.each(cases)('a %s with rest days %s at %s becomes %s', (kind, restDayType, picked, moved, message) => {
  expect(dealWithTime(kind, `2024-${picked}:00`, { restDayType })).toEqual({ time: `2024-${moved}:00`, message })
})

test('a project can have its own working hours', () => {
  // "8:30" has no leading zero. It must be padded to "08:30:00", since times are compared as text
  // and "8:30" would sort after "19:00:00".
  const nights = { workStartTime: '8:30', workEndTime: '20:00', restStartTime: '11:00', restEndTime: '11:30' }
  expect(dealWithTime('start', '2024-06-17 07:00:00', nights).time).toBe('2024-06-17 08:30:00')
  expect(dealWithTime('end', '2024-06-17 19:00:00', nights).message).toBe('')
  expect(dealWithTime('end', '2024-06-17 11:10:00', nights).time).toBe('2024-06-17 11:00:00')
})
