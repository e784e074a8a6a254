import dayjs from 'dayjs'

type DateText = string | number | Date | null | undefined

function written(date: DateText, format: string) {
  if (!date) return ''
  const read = dayjs(date)
  return read.isValid() ? read.format(format) : String(date)
}

/** "yyyy-MM-dd"; what is no date stays as it is. */
export const formatDate = (date: DateText) => written(date, 'YYYY-MM-DD')
/** "yyyy-MM-dd HH:mm"; what is no date stays as it is. */
export const formatTime = (date: DateText) => written(date, 'YYYY-MM-DD HH:mm')

/** The day of a server time. */
export const formatDateStr = (time?: string | null) => time?.slice(0, 10) ?? ''
/** A server time up to the minute. */
export const formatTimeStr = (time?: string | null) => time?.slice(0, 16) ?? ''

/** As short as an activity feed wants it: "09:05" today, "5-1 09:05" this year, else the whole time. */
export function dateSet(time?: string | null) {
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
