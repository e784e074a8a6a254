import type { Field, Values } from './field'
import { isSameValue } from './kinds'

/** Returns a form's values with one of them changed. Values that depend on it are cleared. */
export function withValue(values: Values, fields: Field[], field: Field, value: unknown): Values {
  const changed = { ...values, [field.key]: value }
  if (!isSameValue(values[field.key], value, field))
    for (const { key, dependsOn } of fields) if (dependsOn?.key === field.key) changed[key] = undefined
  return changed
}

/** Scrolls to the first field with an error. */
export const scrollToFirstError = (form?: HTMLElement) =>
  form
    ?.querySelector('.form-field.invalid, .rows-field > [role=alert]')
    ?.scrollIntoView({ block: 'center', behavior: 'smooth' })
