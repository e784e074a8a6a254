/*
 * Checks `dateTest` at both ends of each period, against a fixed day so that the results don't
 * depend on when the tests run.
 */
import { expect, test } from 'vitest'
import { dateTest } from './dates'

// A Sunday, the last day of its week.
const today = new Date(2026, 2, 1, 8)

test.each<[wanted: unknown, first: string, last: string]>([
  [1, '2026-03-01', '2026-03-01'],
  [{ type: '02' }, '2026-02-28', '2026-02-28'],
  ['3', '2026-02-23', '2026-03-01'],
  [{ type: '04' }, '2026-02-16', '2026-02-22'],
  [{ type: '05' }, '2026-03-01', '2026-03-31'],
  [{ type: '06' }, '2026-02-01', '2026-02-28'],
  [7, '2026-01-01', '2026-03-31'],
  [8, '2026-01-01', '2026-12-31'],
  [{ type: '08', beginTime: '2026-01-05 00:00:00', endTime: '2026-01-07 23:59:59' }, '2026-01-05', '2026-01-07'],
  ['2026-01-05#_#2026-01-07', '2026-01-05', '2026-01-07'],
])('the filter %j matches dates from %s to %s', (wanted, first, last) => {
  const fits = dateTest(wanted, today)
  // The days just outside the period: for "2026-02-01" to "2026-02-28" they are "2026-01-31" and
  // "2026-03-01".
  const [before, after] = [-1, 1].map((days) => {
    // Noon in UTC, read back in UTC, keeps the local time zone from shifting the date.
    const day = new Date(`${days < 0 ? first : last}T12:00:00Z`)
    day.setUTCDate(day.getUTCDate() + days)
    return day.toISOString().slice(0, 10)
  })
  expect([before, `${first} 00:00:00`, `${last} 23:59:59`, after, ''].map(fits)).toEqual([
    false,
    true,
    true,
    false,
    false,
  ])
})

test('a period without an end has no limit, and "07" matches missing dates', () => {
  // A missing end becomes "9999", which sorts after the year 2030 as text.
  expect(dateTest({ type: '08', beginTime: '2026-01-05 00:00:00' }, today)('2030-01-01')).toBe(true)
  expect(['', '2026-01-01'].map(dateTest({ type: '07' }, today))).toEqual([true, false])
})
