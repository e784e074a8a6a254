import dayjs, { type Dayjs } from 'dayjs'

/** The first and the last day, or moment, of a period. */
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

/** "yyyy-MM-dd"; what is no date stays as it is. */
export const formatDate = (date: DateText) => formatted(date, 'YYYY-MM-DD')
/** "yyyy-MM-dd HH:mm"; what is no date stays as it is. */
export const formatTime = (date: DateText) => formatted(date, 'YYYY-MM-DD HH:mm')

/** The day of a server time. */
export const formatDateStr = (time?: string) => time?.slice(0, 10) ?? ''
/** A server time up to the minute. */
export const formatTimeStr = (time?: string) => time?.slice(0, 16) ?? ''

/** As short as an activity feed wants it: "09:05" today, "5-1 09:05" this year, else the whole time. */
export function dateSet(time?: string) {
  if (!time) return ''
  const date = dayjs(time)
  const now = dayjs()
  if (date.isSame(now, 'day')) return date.format('HH:mm')
  if (date.isSame(now, 'year')) return date.format('M-D HH:mm')
  return time.replaceAll('-', '/')
}

/** Today as "yyyy-MM-dd". */
export const getNowFormatDate = () => formatDate(new Date())

/** 7 as "07", as dates and times write their parts. */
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

/** In the format of a configured field: "yyyy-MM-dd hh:mm" and the like. What is no date stays as it is. */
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

/** The periods that filters offer. They travel as a number, or as `type` of a date filter with two digits: "03" is this week. */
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
/** What the `type` of a date filter says besides: there is no date, or the filter has a range of its own. */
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

/** The first and last day of a period that filters offer: 3 or "03" is this week. */
export const periodDays = (number: string | number, today: Date = new Date()) =>
  PERIODS[Number(number)]?.(dayjs(today)).map(formatDate)
