import type { Field, Values } from './field'
import { isSameValue } from './kinds'

/** A form's values with one of them changed. What was chosen within another record goes when that record does. */
export function withValue(values: Values, fields: Field[], field: Field, value: unknown): Values {
  const changed = { ...values, [field.key]: value }
  if (!isSameValue(values[field.key], value, field))
    for (const { key, dependsOn } of fields) if (dependsOn?.key === field.key) changed[key] = undefined
  return changed
}

/** After a check: brings the first field that is wrong into sight. */
export const scrollToFirstError = (form?: HTMLElement) =>
  form
    ?.querySelector('.form-field.invalid, .rows-field > [role=alert]')
    ?.scrollIntoView({ block: 'center', behavior: 'smooth' })
