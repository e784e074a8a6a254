import dayjs, { type Dayjs } from 'dayjs'

/** The first and last day, or moment, of a period. */
export interface DateRange {
  startDate: string
  endDate: string
}

/**
 * A time in a reply. Depending on the server, it is "2026-03-12 13:34:00", ISO 8601 with or without a zone, or
 * milliseconds as a number or text. Records keep it unchanged, because they may be sent back. To show, compare or edit
 * it, use the functions of this file.
 */
export type ServerTime = string | number

const LOCAL = /^\d{4}-\d\d-\d\d( \d\d:\d\d(:\d\d)?)?$/
const MILLISECONDS = /^\d{12,13}$/
const WRITTEN = /^(\d{4})[-/](\d\d?)[-/](\d\d?)(?:[T ](\d\d?):(\d\d)(:\d\d)?(?:\.\d+)?(?:(Z)|([+-]\d\d):?(\d\d)?)?)?$/

/** Returns `undefined` for texts that are not times. */
function readTime(time: ServerTime | Date) {
  if (time instanceof Date) return time
  const text = String(time)
  if (MILLISECONDS.test(text)) return new Date(Number(text))
  const parts = WRITTEN.exec(text)
  if (!parts) return
  const [, year, month, day, hour = 0, minute = '00', second = ':00', utc = '', zone, zoneMinutes = '00'] = parts
  // All browsers understand this notation, but not every other one.
  const date = `${year}-${dateZero(month)}-${dateZero(day)}T${dateZero(hour)}:${minute}${second}`
  const read = new Date(date + (zone ? `${zone}:${zoneMinutes}` : utc))
  return Number.isNaN(read.getTime()) ? undefined : read
}

/**
 * Returns a time as "yyyy-MM-dd HH:mm:ss" in local time, so that it can be compared as text. Days without a time of day
 * are "yyyy-MM-dd". Text that is not a time stays as it is.
 */
export function localTime(time?: ServerTime | Date): string {
  if (!time) return ''
  // Most servers use this notation, and lists convert thousands of times.
  if (typeof time === 'string' && LOCAL.test(time)) return time
  const date = readTime(time)
  if (!date) return String(time)
  const text = new Date(date.getTime() - date.getTimezoneOffset() * 60_000).toISOString()
  // In other notations, a day is its midnight.
  return text.slice(0, 19).replace('T', ' ').replace(' 00:00:00', '')
}

/** Returns a time for calculations. */
export const momentOf = (time?: ServerTime | Date) => dayjs((time && readTime(time)) || NaN)

/** Formats as "yyyy-MM-dd". Text that is not a date stays as it is. */
export const formatDate = (time?: ServerTime | Date) => dateText(time, 'yyyy-MM-dd')
/** Formats as "yyyy-MM-dd HH:mm". Text that is not a date stays as it is. */
export const formatTime = (time?: ServerTime | Date) => dateText(time, 'yyyy-MM-dd HH:mm')

/** Returns the date part of a server time. */
export const formatDateStr = (time?: ServerTime) => localTime(time).slice(0, 10)
/** Returns a server time without its seconds. */
export const formatTimeStr = (time?: ServerTime) => localTime(time).slice(0, 16)

/** Formats a time for activity feeds: "09:05" today, "5-1 09:05" this year, else the whole time. */
export function dateSet(time?: ServerTime) {
  const date = momentOf(time)
  const now = dayjs()
  if (date.isSame(now, 'day')) return date.format('HH:mm')
  if (date.isSame(now, 'year')) return date.format('M-D HH:mm')
  return localTime(time).replaceAll('-', '/')
}

/** Returns today as "yyyy-MM-dd". */
export const getNowFormatDate = () => formatDate(new Date())

/** Pads a part of a date or time to two digits. */
export const dateZero = (part: number | string) => String(Number(part)).padStart(2, '0')

const PARTS: Record<string, (date: Date) => number> = {
  y: (date) => date.getFullYear(),
  M: (date) => date.getMonth() + 1,
  d: (date) => date.getDate(),
  h: (date) => date.getHours(),
  H: (date) => date.getHours(),
  m: (date) => date.getMinutes(),
  s: (date) => date.getSeconds(),
  S: (date) => date.getMilliseconds(),
  q: (date) => Math.ceil((date.getMonth() + 1) / 3),
}

/**
 * Formats a date as a configured field requires, for example "yyyy-MM-dd hh:mm". Text that is not a date stays as it
 * is.
 */
export function dateText(time: ServerTime | Date | undefined, format: string) {
  if (!time) return ''
  const date = readTime(time)
  if (!date) return String(time)
  return format.replace(/([yMdhHmsq])\1*|S/g, (run, letter = run) => {
    const part = String(PARTS[letter](date))
    return letter === 'y' ? part.slice(-run.length) : part.padStart(Math.min(run.length, 2), '0')
  })
}

export const mondayOf = (day: Dayjs) => day.subtract((day.day() + 6) % 7, 'day')
const week = (day: Dayjs) => [mondayOf(day), mondayOf(day).add(6, 'day')]
const months = (first: Dayjs, count: number) => [first, first.add(count, 'month').subtract(1, 'day')]

/**
 * The periods that filters offer. They are sent as a number or, in date filters, as a two-digit `type`: "03" is this
 * week.
 */
export const PERIOD = {
  today: 1,
  yesterday: 2,
  thisWeek: 3,
  lastWeek: 4,
  thisMonth: 5,
  lastMonth: 6,
  thisQuarter: 7,
  thisYear: 8,
} as const
/** Further `type`s of date filters: records without a date, and a range chosen by the user. */
export const RANGE_TYPE = { noDate: '07', custom: '08' } as const

const PERIODS: Record<number, ((today: Dayjs) => Dayjs[]) | undefined> = {
  [PERIOD.today]: (today) => [today, today],
  [PERIOD.yesterday]: (today) => [today.subtract(1, 'day'), today.subtract(1, 'day')],
  [PERIOD.thisWeek]: (today) => week(today),
  [PERIOD.lastWeek]: (today) => week(today.subtract(7, 'day')),
  [PERIOD.thisMonth]: (today) => months(today.startOf('month'), 1),
  [PERIOD.lastMonth]: (today) => months(today.startOf('month').subtract(1, 'month'), 1),
  [PERIOD.thisQuarter]: (today) => months(today.startOf('month').subtract(today.month() % 3, 'month'), 3),
  [PERIOD.thisYear]: (today) => months(today.startOf('year'), 12),
}

/** Returns the first and last day of a period, by its number: 3 or "03" is this week. */
export const periodDays = (number: string | number, today: Date = new Date()) =>
  PERIODS[Number(number)]?.(dayjs(today)).map((day) => formatDate(day.toDate()))
