import dayjs, { type Dayjs } from 'dayjs'
import { periodDays, RANGE_TYPE } from '@/shared/dates'

/* The sample records need times hundreds of thousands of times, so these functions avoid Day.js and allocate little. */
const PAIRS = Array.from({ length: 100 }, (_, number) => String(number).padStart(2, '0'))
const digitAt = (text: string, at: number) => text.charCodeAt(at) - 48
/** Reads two digits; returns 0 beyond the end of the text. */
const pairAt = (text: string, at: number) => digitAt(text, at) * 10 + digitAt(text, at + 1) || 0

/** Formats a time as "yyyy-MM-dd HH:mm:ss", the format of all times in requests and replies. */
export function timeText(date: Date | Dayjs = new Date()) {
  const local = date instanceof Date ? date : date.toDate()
  const day = `${local.getFullYear()}-${PAIRS[local.getMonth() + 1]}-${PAIRS[local.getDate()]}`
  return `${day} ${PAIRS[local.getHours()]}:${PAIRS[local.getMinutes()]}:${PAIRS[local.getSeconds()]}`
}

export const isDate = (text: string) =>
  /^\d{4}-\d\d-\d\d( \d\d:\d\d(:\d\d)?)?$/.test(text) && dayjs(text).format('YYYY-MM-DD') === text.slice(0, 10)

/** Returns the time `days` and `minutes` after a time or day. */
export const timeAfter = (time: string, days: number, minutes = 0) =>
  timeText(
    new Date(
      pairAt(time, 0) * 100 + pairAt(time, 2),
      pairAt(time, 5) - 1,
      pairAt(time, 8) + days,
      pairAt(time, 11),
      pairAt(time, 14) + minutes,
      pairAt(time, 17),
    ),
  )

export const dayAfter = (date: string, days: number) => timeAfter(date, days).slice(0, 10)

/** Converts working days, counted from a Monday, to calendar days. */
export const calendarDays = (workdays: number) => Math.floor(workdays / 5) * 7 + (workdays % 5)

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
 * Returns a test for dates that match a filter. Filters have three forms: the number of a period, "start#_#end", and a
 * record whose type is a period or a `RANGE_TYPE`.
 */
export function dateTest(wanted: unknown, today = new Date()): (date: string) => boolean {
  if (typeof wanted === 'object' && wanted !== null) {
    const { type, beginTime, endTime } = wanted as Range
    if (type === RANGE_TYPE.noDate) return (date) => date === ''
    if (type === RANGE_TYPE.custom || !type) return between(beginTime, endTime)
    return dateTest(Number(type), today)
  }
  const text = String(wanted)
  if (text.includes('#_#')) return between(...(text.split('#_#') as [string, string]))
  const [first, last] = periodDays(text, today) ?? [text, text]
  return between(first, last)
}

/** Returns a test for periods that overlap the dates of a filter. */
export function periodTest(wanted: unknown) {
  const fits = dateTest(wanted)
  return (first: string, last: string) => {
    for (let day = first; day < last; day = dayAfter(day, 1)) if (fits(day)) return true
    return fits(last)
  }
}
