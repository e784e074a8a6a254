/** These functions read values from a request. Invalid values are refused, so that they are never stored. */
import type { Input } from './area'
import { isDate } from './dates'
import { refuse } from './outcome'

const MAX_LENGTH = 10_000
const MAX_ITEMS = 500

/** Returns a text, empty if the value is missing. `name` is what error messages call it. */
export function textIn(value: unknown, name: string, maxLength = MAX_LENGTH) {
  const text = typeof value === 'object' && value !== null ? refuse(`${name}有误`) : String(value ?? '')
  return text.length > maxLength ? refuse(`${name}不能超过${maxLength}个字`) : text
}

/** No title is longer, and pickers search for whole titles. */
const MAX_SEARCH_LENGTH = 1000

/** Returns a test for texts that contain the search text, ignoring case and surrounding blanks. */
export function searchIn(value: unknown) {
  const searched = textIn(value, '搜索内容', MAX_SEARCH_LENGTH).trim().toLowerCase()
  return (text: unknown) =>
    String(text ?? '')
      .toLowerCase()
      .includes(searched)
}

/** Returns a date, with or without a time. */
export function dateIn(value: unknown, name: string) {
  const date = textIn(value, name)
  return !date || isDate(date) ? date : refuse(`${name}有误`)
}

/** Refuses an end before its start. An end without a time of day is the end of its day. */
export function checkPeriod(start: string, end: string) {
  if (end && `${end} 23:59:59`.slice(0, 19) < start) refuse('结束时间不能早于开始时间')
}

export function listIn(value: unknown, name: string): unknown[] {
  const list = Array.isArray(value) ? value : value ? refuse(`${name}有误`) : []
  return list.length > MAX_ITEMS ? refuse(`${name}不能超过${MAX_ITEMS}个`) : list
}

export const recordIn = (value: unknown, name: string) =>
  typeof value === 'object' && value ? (value as Input) : refuse(`${name}有误`)
export const recordsIn = (value: unknown, name: string) => listIn(value, name).map((item) => recordIn(item, name))
