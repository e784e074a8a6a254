import { same } from '@/shared/codes'
import { MASK } from '@/shared/masks'
import { recordFields, rowsOf, type Field, type FormRow, type Values } from './field'

/** The current state of a field in a form. */
export interface FieldState {
  field: Field
  /**
   * Whether the field has left the form, because its question was answered with "no" or its record was cleared. Its
   * value is then ignored.
   */
  isInactive: boolean
  /** `undefined` if the field is empty or inactive. */
  value: unknown
  /** The fields below a question, or those of a record. */
  below: FieldState[]
  /** The rows, for fields with repeated rows. */
  rows: { id: FormRow['id']; fields: FieldState[] }[]
}

/** Returns the state of all fields. Everything that checks, sends or summarises a form uses it. */
export const fieldStates = (fields: Field[], values: Values, isInactive = false): FieldState[] =>
  fields.map((field) => {
    const value = isInactive ? undefined : values[field.key]
    return {
      field,
      isInactive,
      value,
      below: childrenOf(field, value, values, isInactive),
      rows: rowStates(field, value, isInactive),
    }
  })

function childrenOf(field: Field, value: unknown, values: Values, isInactive: boolean): FieldState[] {
  const { kind, fields = [] } = field
  if (kind === 'answer') return fieldStates(fields, values, isInactive || !same(value, 1))
  if (kind !== 'record') return []
  const record = (value ?? {}) as Values
  const current = recordFields(field, record)
  return fields.flatMap((each) => fieldStates([each], record, isInactive || !current.includes(each)))
}

const rowStates = ({ kind, fields = [] }: Field, value: unknown, isInactive: boolean) =>
  kind === 'rows' && value !== MASK
    ? rowsOf(value).map((row) => ({ id: row.id, fields: fieldStates(row.fields ?? fields, row.values, isInactive) }))
    : []

/** Returns all active fields that have values of their own, on every level. */
export const activeFields = (fields: Field[], values: Values): FieldState[] =>
  fieldStates(fields, values).flatMap(withOwnValue)

/** Returns the fields with the stored values of their form, which stay valid: see `Field.isStored`. */
export function withStored(fields: Field[], values: Values): Field[] {
  const stored = activeFields(fields, values)
  const marked = (some: Field[]): Field[] =>
    some.map((field) => ({
      ...field,
      isStored: (value) => stored.some((each) => each.field.key === field.key && same(each.value, value)),
      fields: field.fields && marked(field.fields),
    }))
  return marked(fields)
}

function withOwnValue(each: FieldState): FieldState[] {
  const { field, isInactive, below, rows } = each
  const isGroup = field.kind === 'rows' || field.kind === 'record'
  // Users cannot reach the fields within a hidden group.
  if (isInactive || (isGroup && field.hidden)) return []
  const inner = [...below, ...rows.flatMap((row) => row.fields)].flatMap(withOwnValue)
  return isGroup ? inner : [each, ...inner]
}
