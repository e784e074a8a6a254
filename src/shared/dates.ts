import dayjs, { type Dayjs } from 'dayjs'

/** The first and last day, or moment, of a period. */
export interface DateRange {
  startDate: string
  endDate: string
}

type DateText = string | number | Date | Dayjs | undefined

function formatted(date: DateText, format: string) {
  if (!date) return ''
  const read = dayjs(date)
  return read.isValid() ? read.format(format) : String(date)
}

/** Formats as "yyyy-MM-dd". Text that is not a date stays as it is. */
export const formatDate = (date: DateText) => formatted(date, 'YYYY-MM-DD')
/** Formats as "yyyy-MM-dd HH:mm". Text that is not a date stays as it is. */
export const formatTime = (date: DateText) => formatted(date, 'YYYY-MM-DD HH:mm')

/** Returns the date part of a server time. */
export const formatDateStr = (time?: string) => time?.slice(0, 10) ?? ''
/** Returns a server time without its seconds. */
export const formatTimeStr = (time?: string) => time?.slice(0, 16) ?? ''

/** Formats a time for activity feeds: "09:05" today, "5-1 09:05" this year, else the whole time. */
export function dateSet(time?: string) {
  if (!time) return ''
  const date = dayjs(time)
  const now = dayjs()
  if (date.isSame(now, 'day')) return date.format('HH:mm')
  if (date.isSame(now, 'year')) return date.format('M-D HH:mm')
  return time.replaceAll('-', '/')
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
export function dateText(date: DateText, format: string) {
  if (!date) return ''
  const read = dayjs(date).toDate()
  if (Number.isNaN(read.getTime())) return String(date)
  return format.replace(/([yMdhHmsq])\1*|S/g, (run, letter = run) => {
    const part = String(PARTS[letter](read))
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
export const RANGE_TYPE = { noDate: '07', own: '08' } as const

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
  PERIODS[Number(number)]?.(dayjs(today)).map(formatDate)
