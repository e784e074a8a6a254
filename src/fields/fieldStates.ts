import { same } from '@/shared/codes'
import { MASK } from '@/shared/text'
import { recordFields, rowsOf, type Field, type FormRow, type Values } from './field'

/** A field as it stands in a form now, with those below it. */
export interface FieldState {
  field: Field
  /** The question above it was answered with "no", or its record was cleared: what it held does not count any more. */
  isInactive: boolean
  /** `undefined` for an empty field, and for one that has left the form. */
  value: unknown
  /** The fields below a question, or of a record. */
  below: FieldState[]
  /** The fields of each row, where the field repeats others. */
  rows: { id: FormRow['id']; fields: FieldState[] }[]
}

/** Tells what belongs to a form now. Whatever checks, sends or sums up a form goes by it. */
export const fieldStates = (fields: Field[], values: Values, isInactive = false): FieldState[] =>
  fields.map((field) => {
    const value = isInactive ? undefined : values[field.key]
    return {
      field,
      isInactive,
      value,
      below: belowIn(field, value, values, isInactive),
      rows: rowsIn(field, value, isInactive),
    }
  })

function belowIn(field: Field, value: unknown, values: Values, isInactive: boolean): FieldState[] {
  const { kind, fields = [] } = field
  if (kind === 'answer') return fieldStates(fields, values, isInactive || !same(value, 1))
  if (kind !== 'record') return []
  const record = (value ?? {}) as Values
  const current = recordFields(field, record)
  return fields.flatMap((each) => fieldStates([each], record, isInactive || !current.includes(each)))
}

const rowsIn = ({ kind, fields = [] }: Field, value: unknown, isInactive: boolean) =>
  kind === 'rows' && value !== MASK
    ? rowsOf(value).map((row) => ({ id: row.id, fields: fieldStates(row.fields ?? fields, row.values, isInactive) }))
    : []

/** Every field that holds a value of its own, out of all that belong to the form now. */
export const activeFields = (fields: Field[], values: Values): FieldState[] =>
  fieldStates(fields, values).flatMap(valued)

function valued(each: FieldState): FieldState[] {
  const { field, isInactive, below, rows } = each
  if (isInactive) return []
  const within = [...below, ...rows.flatMap((row) => row.fields)].flatMap(valued)
  return field.kind === 'rows' || field.kind === 'record' ? within : [each, ...within]
}
