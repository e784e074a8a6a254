import { same } from '@/shared/codes'
import { MASK } from '@/shared/text'
import { recordFields, rowsOf, type Field, type FormRow, type Values } from './field'

/** A field as it stands in a form now, with those below it. */
export interface Placed {
  field: Field
  /** The question above it was answered with "no", or its record was cleared: what it held does not count any more. */
  hasLeft: boolean
  /** `undefined` for an empty field, and for one that has left the form. */
  value: unknown
  /** The fields below a question, or of a record. */
  below: Placed[]
  /** The fields of each row, where the field repeats others. */
  rows: { id: FormRow['id']; fields: Placed[] }[]
}

/** Tells what belongs to a form now. Whatever checks, sends or sums up a form goes by it. */
export const placed = (fields: Field[], values: Values, hasLeft = false): Placed[] =>
  fields.map((field) => {
    const value = hasLeft ? undefined : values[field.key]
    return { field, hasLeft, value, below: belowIn(field, value, values, hasLeft), rows: rowsIn(field, value, hasLeft) }
  })

function belowIn(field: Field, value: unknown, values: Values, hasLeft: boolean): Placed[] {
  const { kind, fields = [] } = field
  if (kind === 'answer') return placed(fields, values, hasLeft || !same(value, 1))
  if (kind !== 'record') return []
  const record = (value ?? {}) as Values
  const current = recordFields(field, record)
  return fields.flatMap((each) => placed([each], record, hasLeft || !current.includes(each)))
}

const rowsIn = ({ kind, fields = [] }: Field, value: unknown, hasLeft: boolean) =>
  kind === 'rows' && value !== MASK
    ? rowsOf(value).map((row) => ({ id: row.id, fields: placed(row.fields ?? fields, row.values, hasLeft) }))
    : []

/** Every field that holds a value of its own, out of all that belong to the form now. */
export const placedFields = (fields: Field[], values: Values): Placed[] => placed(fields, values).flatMap(valued)

function valued(each: Placed): Placed[] {
  const { field, hasLeft, below, rows } = each
  if (hasLeft) return []
  const within = [...below, ...rows.flatMap((row) => row.fields)].flatMap(valued)
  return field.kind === 'rows' || field.kind === 'record' ? within : [each, ...within]
}
