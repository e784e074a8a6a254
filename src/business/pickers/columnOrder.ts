import { same } from '@/shared/codes'
import type { FieldConf } from '@/shared/fieldConf'
import { SITE_FIELDS } from '../table/columns'

export const isMovable = ({ ifShow, formCode }: FieldConf) => same(ifShow, 1) && !SITE_FIELDS.includes(formCode)

const byNumber = (number: (field: FieldConf) => number) => (a: FieldConf, b: FieldConf) => number(a) - number(b)

/** The columns in the firm's order, system columns last. */
export const inGivenOrder = (fields: FieldConf[]) =>
  fields.toSorted(byNumber(({ sort = 0, ifSystem }) => Number(sort) + (same(ifSystem, 1) ? 99_999 : 0)))

/** Puts the movable columns in a new order. The others keep their positions. */
export function withMoved(fields: FieldConf[], moved: FieldConf[]) {
  const next = moved.values()
  return fields.map((field) => (isMovable(field) ? next.next().value! : field))
}

export const numbered = (fields: FieldConf[]) => fields.map((field, i) => ({ ...field, appShowSort: i + 1 }))
