import { isSameFile, type BizAttachment } from '@/shared/attachments'
import { same, type Code } from '@/shared/codes'
import { earlierRows } from '@/shared/rows'
import { rowsOf, flatFields, ownersOf, type Field, type FormRow, type Values } from './field'
import { isAttached, isSameValue } from './kinds'

/** Callbacks for results of a merge that the user should know about. */
interface MergeListener {
  /** Called if both users have changed a field, with the value of the other one. The current user's value is kept. */
  conflict?: (field: Field, theirs: unknown) => void
  /** Called if the current user's change cannot be kept, with their value. */
  discarded?: (field: Field, mine: unknown) => void
}

/**
 * Merges the changes of two users to the same form. Returns the stored values (`theirs`) with the current user's
 * changes, which are the differences between `before` and `mine`. Fields of records and rows are merged one by one,
 * files and multiple choices item by item.
 */
export function mergeForms(
  fields: Field[],
  before: Values,
  theirs: Values,
  mine: Values,
  listener: MergeListener = {},
): Values {
  const fieldsByKey = new Map(flatFields(fields).map((field) => [field.key, field]))
  const isSame = (key: string, a: Values, b: Values) => isSameValue(a[key], b[key], fieldsByKey.get(key))
  const result = { ...theirs }
  const mergeKey = (key: string) => {
    if (!isSame(key, mine, before))
      result[key] = mergeValue(fieldsByKey.get(key), before[key], theirs[key], mine[key], listener)
  }

  const isQuestionAbove = (key: string, { kind, fields: below }: Field) =>
    kind === 'answer' && !!below?.some((each) => each.key === key)
  const ownerKeys = (key: string) => [
    ...ownersOf(fieldsByKey.get(key) ?? {}),
    ...fields.filter((field) => isQuestionAbove(key, field)).map((question) => question.key),
  ]
  const isDependent = (key: string) => ownerKeys(key).length > 0
  const keys = Object.keys(mine)
  keys.filter((key) => !isDependent(key)).forEach(mergeKey)
  // A value that depends on another record or on a question is only kept together with it.
  for (const key of keys.filter(isDependent)) {
    const hasSameOwner = (a: Values, b: Values) => ownerKeys(key).every((owner) => isSame(owner, a, b))
    if (hasSameOwner(mine, theirs)) mergeKey(key)
    else if (hasSameOwner(result, mine)) result[key] = mine[key]
    else if (!isSame(key, mine, before)) listener.discarded?.(fieldsByKey.get(key)!, mine[key])
  }
  return result
}

function mergeValue(
  field: Field | undefined,
  before: unknown,
  theirs: unknown,
  mine: unknown,
  listener: MergeListener,
): unknown {
  if (!field) return mine
  if (field.kind === 'record')
    return mergeRecord(field, ...([before, theirs, mine].map((held) => held ?? {}) as Versions<Values>), listener)
  if (field.kind === 'rows') return mergeRows(field, rowsOf(before), rowsOf(theirs), rowsOf(mine), listener)
  if (field.readOnly) {
    listener.discarded?.(field, mine)
    return theirs
  }
  if (isSameValue(before, theirs, field)) return mine
  const lists = [before, theirs, mine].map((list) => list ?? [])
  if (isAttached(field.kind)) return mergeList(isSameFile, ...(lists as Versions<BizAttachment[]>))
  if (field.kind === 'options') return mergeList(same, ...(lists as Versions<string[]>))
  if (!isSameValue(mine, theirs, field)) listener.conflict?.(field, theirs)
  return mine
}
type Versions<V> = [before: V, theirs: V, mine: V]

/** Applies a user's additions and removals to a list. */
function mergeList<E>(isSame: (a: E, b: E) => boolean, before: E[], theirs: E[], mine: E[]) {
  const holds = (list: E[], entry: E) => list.some((other) => isSame(other, entry))
  return [
    ...theirs.filter((entry) => holds(mine, entry) || !holds(before, entry)),
    ...mine.filter((entry) => !holds(before, entry) && !holds(theirs, entry)),
  ]
}

/**
 * If one user has chosen another record, its values are taken as a whole, because they are not changes to the previous
 * one.
 */
function mergeRecord(field: Field, before: Values, theirs: Values, mine: Values, listener: MergeListener) {
  const fields = field.fields ?? []
  const chooser = fields.find(({ autofill }) => autofill)
  const hasNewRecord = (values: Values) => chooser && !isSameValue(values[chooser.key], before[chooser.key], chooser)
  if (!chooser || !(hasNewRecord(mine) || hasNewRecord(theirs)))
    return mergeForms(fields, before, theirs, mine, listener)
  const chosen = mergeValue(chooser, before[chooser.key], theirs[chooser.key], mine[chooser.key], listener)
  if (hasNewRecord(mine)) return isSameValue(chosen, mine[chooser.key], chooser) ? mine : theirs
  for (const child of flatFields(fields))
    if (!isSameValue(mine[child.key], before[child.key], child)) listener.discarded?.(child, mine[child.key])
  return theirs
}

const rowBy = (rows: FormRow[], id: Code) => rows.find((row) => same(row.id, id))

function mergeRows(field: Field, before: FormRow[], theirs: FormRow[], mine: FormRow[], listener: MergeListener) {
  const fieldsOf = (row: FormRow) => row.fields ?? field.fields ?? []
  const isSameRow = (a: FormRow, b: FormRow) =>
    isSameValue(a.values, b.values, { ...field, kind: 'record', fields: fieldsOf(a) })
  const now = withFormIds(field, before, theirs, mine)

  const kept = now.flatMap((row) => {
    const [old, myRow] = [rowBy(before, row.id), rowBy(mine, row.id)]
    if (!myRow) return old && !field.readOnly ? [] : [row]
    return [{ ...row, values: mergeForms(fieldsOf(row), old?.values ?? {}, row.values, myRow.values, listener) }]
  })
  const missing = mine.filter((row) => {
    if (rowBy(now, row.id)) return false
    const old = rowBy(before, row.id)
    // Another user has removed the row. It is restored if this user has changed it.
    return !old || !isSameRow(old, row)
  })
  // If the server creates the rows, removed ones cannot be restored.
  const isLost = (row: FormRow) => field.readOnly || (!!field.newRow && !!rowBy(before, row.id))
  for (const row of missing.filter(isLost))
    for (const child of flatFields(fieldsOf(row)))
      if (!isSameValue(row.values[child.key], undefined, child)) listener.discarded?.(child, row.values[child.key])
  return [...kept, ...missing.filter((row) => !isLost(row))]
}

/**
 * Returns the loaded rows with ids that match those of the form. If the server stores rows without ids, they are numbered
 * after each load, so rows are recognised by their content.
 */
export function withFormIds(field: Field, before: FormRow[], theirs: FormRow[], mine: FormRow[]) {
  if (!field.hasNoRowIds) return theirs
  const inCommon = (old: FormRow, row: FormRow) =>
    (row.fields ?? field.fields ?? []).filter((child) =>
      isSameValue(old.values[child.key], row.values[child.key], child),
    ).length
  let last = Math.max(0, ...[...before, ...mine].map(({ id }) => Number(id) || 0))
  const earlier = earlierRows(before, theirs, inCommon)
  return theirs.map((row, i): FormRow => ({ ...row, id: before[earlier[i]]?.id ?? ++last }))
}
