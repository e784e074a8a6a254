import type { Input } from './area'
import { refuse } from './outcome'

const MOST_ROWS = 10_000

function count(value: unknown, usual: number, most = Number.MAX_SAFE_INTEGER) {
  const number = value === undefined || value === '' ? usual : Number(value)
  return Number.isInteger(number) && number >= 1 && number <= most ? number : refuse('分页参数有误')
}

/** One page of a list as the app expects it; only the rows of that page are made. */
export function paged<T, Row>(found: readonly T[], { page, rows }: Input, row: (item: T) => Row) {
  const size = count(rows, 10, MOST_ROWS)
  const current = count(page, 1)
  return {
    list: found.slice((current - 1) * size, current * size).map(row),
    total: found.length,
    totalResult: found.length,
    page: current,
    totalPage: Math.ceil(found.length / size),
  }
}
