import dayjs, { type Dayjs } from 'dayjs'
import { periodDays, RANGE_TYPE } from '@/shared/dates'

const two = (number: number) => String(number).padStart(2, '0')

/** "yyyy-MM-dd HH:mm:ss", as all times travel. Put together by hand, since the sample records need it thousands of times. */
export function timeText(date: Date | Dayjs = new Date()) {
  const local = date instanceof Date ? date : date.toDate()
  const day = `${local.getFullYear()}-${two(local.getMonth() + 1)}-${two(local.getDate())}`
  return `${day} ${two(local.getHours())}:${two(local.getMinutes())}:${two(local.getSeconds())}`
}

export const isDate = (text: string) =>
  /^\d{4}-\d\d-\d\d( \d\d:\d\d(:\d\d)?)?$/.test(text) && dayjs(text).format('YYYY-MM-DD') === text.slice(0, 10)

/** Returns the time that lies `days` and `minutes` after a time or a day. Put together by hand, for the same reason. */
export function timeAfter(time: string, days: number, minutes = 0) {
  const part = (from: number, to: number) => Number(time.slice(from, to))
  const day = [part(0, 4), part(5, 7) - 1, part(8, 10) + days] as const
  return timeText(new Date(...day, part(11, 13), part(14, 16) + minutes, part(17, 19)))
}

export const dayAfter = (date: string, days: number) => timeAfter(date, days).slice(0, 10)

/** The day so many working days after a Monday. */
export const workday = (monday: Dayjs, days: number) => monday.add(Math.floor(days / 5) * 7 + (days % 5), 'day')

interface Range {
  type?: string
  beginTime?: string
  endTime?: string
}

const between = (first: unknown, last: unknown) => {
  const [from, to] = [String(first || ''), String(last || '9999')].map((day) => day.slice(0, 10))
  return (date: string) => date !== '' && date.slice(0, 10) >= from && date.slice(0, 10) <= to
}

/**
 * Whether a date lies in what a filter asks for. Three forms arrive: a period's number, "start#_#end", and a record
 * whose type is a period or a `RANGE_TYPE`.
 */
export function dateTest(wanted: unknown, today = new Date()): (date: string) => boolean {
  if (typeof wanted === 'object' && wanted !== null) {
    const { type, beginTime, endTime } = wanted as Range
    if (type === RANGE_TYPE.noDate) return (date) => date === ''
    if (type === RANGE_TYPE.own || !type) return between(beginTime, endTime)
    return dateTest(Number(type), today)
  }
  const text = String(wanted)
  if (text.includes('#_#')) return between(...(text.split('#_#') as [string, string]))
  const [first, last] = periodDays(text, today) ?? [text, text]
  return between(first, last)
}
