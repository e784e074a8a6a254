import { afterEach, expect, test, vi } from 'vitest'
import { dateSet, dateZero, formatDate, formatTime, getNowFormatDate } from './dates'

afterEach(() => vi.useRealTimers())

test('dates are formatted as the server formats them, and other text stays unchanged', () => {
  expect(formatDate('2021-6-3 09:05:07')).toBe('2021-06-03')
  expect(formatTime('2021-06-03 09:05:07')).toBe('2021-06-03 09:05')
  expect([formatDate(''), formatTime(undefined), formatDate('待定')]).toEqual(['', '', '待定'])
  expect([dateZero(7), dateZero('12')]).toEqual(['07', '12'])
})

test.each([
  ['2026-05-02 00:01:00', '00:01'],
  ['2026-05-01 09:05:00', '5-1 09:05'],
  ['2025-12-31 23:59:59', '2025/12/31 23:59:59'],
  ['待定', '待定'],
])('on 2 May 2026 a feed shows %s as %s', (time, shown) => {
  vi.useFakeTimers({ now: new Date(2026, 4, 2, 8, 30) })
  expect(dateSet(time)).toBe(shown)
  expect(getNowFormatDate()).toBe('2026-05-02')
})
