import type { FieldConf } from '@/shared/fieldConf'
import { same } from '@/shared/codes'

/** Columns that the table shows below a group column, and moves with it. */
const SECOND_LEVEL = ['startTime', 'stayTime', 'finishTime']

export const isMovable = ({ ifShow, formCode }: FieldConf) => same(ifShow, 1) && !SECOND_LEVEL.includes(formCode)

const byNumber = (number: (field: FieldConf) => number) => (a: FieldConf, b: FieldConf) => number(a) - number(b)

/** The columns as the person has them. */
export const inOwnOrder = (fields: FieldConf[]) =>
  fields.toSorted(byNumber(({ appShowSort = 0 }) => Number(appShowSort)))

/** The columns as the firm has them, those of the system last. */
export const inGivenOrder = (fields: FieldConf[]) =>
  fields.toSorted(byNumber(({ sort = 0, ifSystem }) => Number(sort) + (same(ifSystem, 1) ? 99_999 : 0)))

/** All columns with the movable ones in a new order. The others keep their places. */
export function withMoved(fields: FieldConf[], moved: FieldConf[]) {
  const next = moved.values()
  return fields.map((field) => (isMovable(field) ? next.next().value! : field))
}

export const numbered = (fields: FieldConf[]) => fields.map((field, i) => ({ ...field, appShowSort: i + 1 }))
