/** Reads what came with a request. What makes no sense is refused, so that nothing of it is kept. */
import type { Input } from './area'
import { isDate } from './dates'
import { refuse } from './outcome'

const MAX_LENGTH = 10_000
const MAX_ITEMS = 500

/** Empty when nothing was given. `name` is what people call it. */
export function textIn(value: unknown, name: string, longest = MAX_LENGTH) {
  const text = typeof value === 'object' && value !== null ? refuse(`${name}有误`) : String(value ?? '')
  return text.length > longest ? refuse(`${name}不能超过${longest}个字`) : text
}

/** No title is longer, and pickers search by whole titles. */
const MAX_SEARCH_LENGTH = 1000

/** Returns the test whether a text holds what the user searches for. Blanks around it and the case of letters do not matter. */
export function searchIn(value: unknown) {
  const searched = textIn(value, '搜索内容', MAX_SEARCH_LENGTH).trim().toLowerCase()
  return (text: unknown) =>
    String(text ?? '')
      .toLowerCase()
      .includes(searched)
}

/** A day, or a time of one. */
export function dateIn(value: unknown, name: string) {
  const date = textIn(value, name)
  return !date || isDate(date) ? date : refuse(`${name}有误`)
}

export function listIn(value: unknown, name: string): unknown[] {
  const list = Array.isArray(value) ? value : value ? refuse(`${name}有误`) : []
  return list.length > MAX_ITEMS ? refuse(`${name}不能超过${MAX_ITEMS}个`) : list
}

export const recordIn = (value: unknown, name: string) =>
  typeof value === 'object' && value ? (value as Input) : refuse(`${name}有误`)
export const recordsIn = (value: unknown, name: string) => listIn(value, name).map((item) => recordIn(item, name))
