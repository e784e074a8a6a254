import type { Input } from './area'
import { refuse } from './outcome'

const MAX_ROWS = 10_000

function positiveInteger(value: unknown, usual: number, most = Number.MAX_SAFE_INTEGER) {
  const number = value === undefined || value === '' ? usual : Number(value)
  return Number.isInteger(number) && number >= 1 && number <= most ? number : refuse('分页参数有误')
}

/** One page of a list as the app expects it; only the rows of that page are made. */
export function paged<T, Row>(found: readonly T[], { page, rows }: Input, row: (item: T) => Row) {
  const size = positiveInteger(rows, 10, MAX_ROWS)
  const current = positiveInteger(page, 1)
  return {
    list: found.slice((current - 1) * size, current * size).map(row),
    total: found.length,
    totalResult: found.length,
    page: current,
    totalPage: Math.ceil(found.length / size),
  }
}
