import type { Field, Values } from './field'

/** A form's values with one of them changed. What was chosen within another record goes when that record does. */
export function withValue(values: Values, fields: Field[], { key }: Field, value: unknown): Values {
  const changed = { ...values, [key]: value }
  const isChosenAnew = JSON.stringify(values[key]) !== JSON.stringify(value)
  for (const field of isChosenAnew ? fields : []) if (field.within?.key === key) changed[field.key] = undefined
  return changed
}

/** A field that was emptied again is as empty as one that nobody has touched. */
const written = (value: unknown) =>
  value === '' || (Array.isArray(value) && !value.length) ? undefined : JSON.stringify(value)
export const isSameValue = (a: unknown, b: unknown) => written(a) === written(b)

/** After a check: brings the first field that is wrong into sight. */
export const showFirstWrong = (form?: HTMLElement) =>
  form
    ?.querySelector('.form-field.wrong, .rows-field > [role=alert]')
    ?.scrollIntoView({ block: 'center', behavior: 'smooth' })
