import { ownersOf, type Field, type Values } from './field'
import { isEmpty, isSameValue } from './kinds'

/** Returns a form's values with one of them changed. Values that depend on it are cleared. */
export function withValue(values: Values, fields: Field[], field: Field, value: unknown): Values {
  const changed = { ...values, [field.key]: value }
  if (isSameValue(values[field.key], value, field)) return changed
  for (const dependent of fields) {
    const owners = ownersOf(dependent)
    // A further customer does not affect the contact of the first one.
    const isFurther = isEmpty(field, values[field.key]) && owners.some((key) => key !== field.key && values[key])
    if (owners.includes(field.key) && !isFurther) changed[dependent.key] = undefined
  }
  return changed
}
