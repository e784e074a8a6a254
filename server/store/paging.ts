/*
 * Cuts one page out of a list that is already filtered, and refuses page numbers and sizes that
 * are not positive integers.
 */
import type { Input } from './area'
import { refuse } from './outcome'

const MAX_ROWS = 10_000

function positiveInteger(value: unknown, fallback: number, max = Number.MAX_SAFE_INTEGER) {
  const number = value === undefined || value === '' ? fallback : Number(value)
  return Number.isInteger(number) && number >= 1 && number <= max ? number : refuse('分页参数有误')
}

/** Returns one page of a list. `row` converts only the items on that page. */
export function paged<T, Row>(found: readonly T[], { page, rows }: Input, row: (item: T) => Row) {
  const size = positiveInteger(rows, 10, MAX_ROWS)
  const current = positiveInteger(page, 1)
  // Of 200 items at 90 rows, page 3 is `slice(180, 270)`, which gives 20; page 4 is empty, not
  // refused.
  return {
    list: found.slice((current - 1) * size, current * size).map(row),
    total: found.length,
    totalResult: found.length,
    page: current,
    totalPage: Math.ceil(found.length / size),
  }
}
