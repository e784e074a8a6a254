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
