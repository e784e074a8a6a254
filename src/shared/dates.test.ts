/*
 * Checks how times are read and shown, whatever the time zone of the machine. The samples that
 * write one moment in several notations must all end as the same local text, and the formatting
 * functions are then held against slices of that text. The feed cases freeze the clock, because
 * their result depends on today.
 */
import { afterEach, expect, test, vi } from 'vitest'
import {
  dateSet,
  dateText,
  dateZero,
  formatDate,
  formatDateStr,
  formatTime,
  formatTimeStr,
  getNowFormatDate,
  localTime,
  momentOf,
} from './dates'

afterEach(() => vi.useRealTimers())

test('dates are formatted as the server formats them, and other text stays unchanged', () => {
  expect(formatDate('2021-6-3 09:05:07')).toBe('2021-06-03')
  expect(formatTime('2021-06-03 09:05:07')).toBe('2021-06-03 09:05')
  expect([formatDate(''), formatTime(undefined), formatDate('待定')]).toEqual(['', '', '待定'])
  expect([dateZero(7), dateZero('12')]).toEqual(['07', '12'])
})

const local = new Date(2026, 2, 12, 13, 34, 5)
const day = new Date(2026, 2, 12)
/**
 * Shifts the instant by the offset and cuts the UTC text, so that wall clock and appended zone
 * together still name the moment of `local`. On a machine at UTC, +8 gives
 * "2026-03-12T21:34:05+08:00".
 */
const inZone = (hours: number, zone: string) =>
  new Date(local.getTime() + hours * 3_600_000).toISOString().slice(0, 19) + zone

test.each([
  ['2026-03-12 13:34:05', '2026-03-12 13:34:05'],
  ['2026-03-12T13:34:05.123', '2026-03-12 13:34:05'],
  [local.toISOString(), '2026-03-12 13:34:05'],
  [inZone(8, '+08:00'), '2026-03-12 13:34:05'],
  [inZone(8, '.000+0800'), '2026-03-12 13:34:05'],
  [inZone(-3, '-03').replace('T', ' '), '2026-03-12 13:34:05'],
  [local.getTime(), '2026-03-12 13:34:05'],
  [String(local.getTime()), '2026-03-12 13:34:05'],
  ['2026-3-12 9:05', '2026-03-12 09:05:00'],
  // A day is its midnight in some notations.
  ['2026-03-12', '2026-03-12'],
  [day.toISOString(), '2026-03-12'],
  [day.getTime(), '2026-03-12'],
  ['2026/03/12', '2026-03-12'],
  // Anything else is text.
  ['待定 2026', '待定 2026'],
  ['2026-13-12T10:00:00', '2026-13-12T10:00:00'],
  [2026, '2026'],
  [undefined, ''],
])('a server may write %j', (sent, text) => {
  expect(localTime(sent)).toBe(text)
  expect([formatDateStr(sent), formatTimeStr(sent)]).toEqual([text.slice(0, 10), text.slice(0, 16)])
  // Leaves out days, which have no time to slice, and the text with month 13, which has a colon
  // but cannot be read.
  if (/\d:/.test(text) && !/T/.test(text)) {
    expect([formatTime(sent), dateText(sent, 'M/d HH:mm')]).toEqual([text.slice(0, 16), `3/12 ${text.slice(11, 16)}`])
    expect(momentOf(sent).format('YYYY-MM-DD HH:mm:ss')).toBe(text)
  }
})

test.each([
  ['2026-05-02 00:01:00', '00:01'],
  ['2026-05-01 09:05:00', '5-1 09:05'],
  ['2025-12-31 23:59:59', '2025/12/31 23:59:59'],
  ['待定', '待定'],
])('on 2 May 2026 a feed shows %s as %s', (time, shown) => {
  // Month 4 is May, because months count from 0.
  vi.useFakeTimers({ now: new Date(2026, 4, 2, 8, 30) })
  expect(dateSet(time)).toBe(shown)
  expect(getNowFormatDate()).toBe('2026-05-02')
})
