import { isSameFile, type BizAttachment } from '@/shared/attachments'
import { same, type Code } from '@/shared/codes'
import { flatFields, rowBy, rowsOf, type Field, type FormRow, type Values } from './field'
import { isAttached, isSameValue } from './kinds'
import { withFormIds } from './mergeForms'

/** Values that this user has sent, and those that they were based on. */
interface Sent<V> {
  base: V
  values: V
}
/** A request of this user that may have been stored without a reply. */
export type Attempt = Sent<Values>

interface Versions<V> {
  /** What this user has started from. */
  before: V
  /** What the server has now. */
  theirs: V
  mine: V
}

/**
 * Prepares a merge after changes without a reply, which may have been stored. What this user has sent is no other user's
 * change: as far as the server has it, it becomes the state from which this user's input counts as a change.
 */
export const withSent = (fields: Field[], attempts: Attempt[], versions: Versions<Values>): Versions<Values> =>
  attempts.reduce((known, sent) => afterAttempt(fields, sent, known), versions)

function afterAttempt(fields: Field[], { base, values }: Attempt, versions: Versions<Values>): Versions<Values> {
  const { before, theirs, mine } = versions
  const [old, now] = [{ ...before }, { ...mine }]
  for (const field of flatFields(fields)) {
    const { key } = field
    if (isSameValue(base[key], values[key], field)) continue
    const sent = { base: base[key], values: values[key] }
    const known = valueAfter(field, sent, { before: before[key], theirs: theirs[key], mine: mine[key] })
    old[key] = known.before
    now[key] = known.mine
  }
  return { before: old, theirs, mine: now }
}

function valueAfter(field: Field, sent: Sent<unknown>, versions: Versions<unknown>): Versions<unknown> {
  if (field.kind === 'record') return afterAttempt(field.fields ?? [], recordIn(sent), recordIn(versions))
  if (field.kind === 'rows') return rowsAfter(field, rowsIn(sent), rowsIn(versions))
  if (isAttached(field.kind)) return itemsAfter<BizAttachment>(isSameFile, listIn(sent), listIn(versions))
  if (field.kind === 'options') return itemsAfter<Code>(same, listIn(sent), listIn(versions))
  const { theirs, mine } = versions
  if (!isStoredAs(field, sent.values, theirs)) return versions
  return { before: theirs, theirs, mine: isSameValue(mine, sent.values, field) ? theirs : mine }
}

/** Returns a function that converts every version of a value. */
const each =
  <V>(convert: (value: unknown) => V) =>
  <K extends string>(versions: Record<K, unknown>) =>
    Object.fromEntries(Object.entries(versions).map(([name, value]) => [name, convert(value)])) as Record<K, V>
const recordIn = each((value) => (value ?? {}) as Values)
const rowsIn = each(rowsOf)
const listIn = each((value) => (value ?? []) as never[])

/** Servers trim texts. */
const trimmed = (value: unknown) => (typeof value === 'string' ? value.trim() : value)
export const isStoredAs = (field: Field, sent: unknown, stored: unknown) =>
  isSameValue(trimmed(sent), trimmed(stored), field)

/** Files and chosen options are added and removed one by one. */
function itemsAfter<E>(
  isSame: (a: E, b: E) => boolean,
  { base, values }: Sent<E[]>,
  { before, theirs, mine }: Versions<E[]>,
): Versions<E[]> {
  const isIn = (list: E[], item: E) => list.some((other) => isSame(other, item))
  const isAdded = (item: E) => isIn(values, item) && !isIn(base, item)
  const isRemoved = (item: E) => isIn(base, item) && !isIn(values, item)
  return {
    before: [
      ...before.filter((item) => isIn(theirs, item) || !isRemoved(item)),
      ...theirs.filter((item) => isAdded(item) && !isIn(before, item)),
    ],
    theirs,
    // Only the server's version of a file has an id.
    mine: mine.map((item) => theirs.find((other) => isSame(other, item)) ?? item),
  }
}

/** New rows get another id on the server, so they are recognised by their content. */
function rowsAfter(
  field: Field,
  { base, values }: Sent<FormRow[]>,
  { before, theirs, mine }: Versions<FormRow[]>,
): Versions<FormRow[]> {
  const fieldsOf = (row: FormRow) => row.fields ?? field.fields ?? []
  const added = values.filter(({ id }) => !rowBy(base, id) && !rowBy(before, id))
  const now = withFormIds(field, [...before, ...added], theirs, mine)

  /** The stored rows by the ids that they have in the form. */
  const stored = new Map(now.filter(({ id }) => rowBy(before, id)).map((row) => [String(row.id), row]))
  for (const row of added) {
    const isSameRow = (other: FormRow) =>
      fieldsOf(row).every((child) => isStoredAs(child, row.values[child.key], other.values[child.key]))
    const created = now.find((other) => ![...stored.values()].includes(other) && isSameRow(other))
    if (created) stored.set(String(row.id), created)
  }

  const valuesIn = (rows: FormRow[], id: Code) => rowBy(rows, id)?.values ?? {}
  const rowAfter = (id: Code, row: FormRow) =>
    afterAttempt(
      fieldsOf(row),
      { base: valuesIn(base, id), values: valuesIn(values, id) },
      { before: rowBy(before, id)?.values ?? row.values, theirs: row.values, mine: valuesIn(mine, id) },
    )
  const isRemoved = ({ id }: FormRow) => !!rowBy(base, id) && !rowBy(values, id)
  return {
    before: [...before, ...added].flatMap((row) => {
      const current = stored.get(String(row.id))
      if (current) return [{ ...current, values: rowAfter(row.id, current).before }]
      return added.includes(row) || isRemoved(row) ? [] : [row]
    }),
    theirs,
    mine: mine.map((row) => {
      const current = stored.get(String(row.id))
      return current ? { ...row, id: current.id, values: rowAfter(row.id, current).mine } : row
    }),
  }
}
