import type { Field, Values } from './field'
import { isSameValue } from './kinds'

/** A form's values with one of them changed. What was chosen within another record goes when that record does. */
export function withValue(values: Values, fields: Field[], field: Field, value: unknown): Values {
  const changed = { ...values, [field.key]: value }
  if (!isSameValue(values[field.key], value, field))
    for (const { key, within } of fields) if (within?.key === field.key) changed[key] = undefined
  return changed
}

/** After a check: brings the first field that is wrong into sight. */
export const showFirstWrong = (form?: HTMLElement) =>
  form
    ?.querySelector('.form-field.wrong, .rows-field > [role=alert]')
    ?.scrollIntoView({ block: 'center', behavior: 'smooth' })
