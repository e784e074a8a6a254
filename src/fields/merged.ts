import type { BizAttachment } from '@/shared/attachments'
import { same, type Code } from '@/shared/codes'
import { rowsOf, type Field, type FormRow, type Values } from './field'
import { holdsFiles } from './kinds'
import { isSameValue } from './values'

/** Hears of a field that both have changed, with what it says now. */
type Both = (field: Field, theirs: unknown) => void

/** The fields whose values stand side by side: those below a question are among them. */
const sideBySide = (fields: Field[]): Field[] =>
  fields.flatMap((field) => (field.kind === 'answer' ? [field, ...sideBySide(field.fields ?? [])] : [field]))

/**
 * Two people have worked on the same form. What it says now (`theirs`) stays, but for what somebody has changed themselves
 * (`before` is what they began with, `mine` what they have now). Of records and rows within the form each field counts.
 */
export function merged(fields: Field[], before: Values, theirs: Values, mine: Values, both: Both = () => {}): Values {
  const known = new Map(sideBySide(fields).map((field) => [field.key, field]))
  const changed = Object.entries(mine).filter(([key, value]) => !isSameValue(value, before[key]))
  return {
    ...theirs,
    ...Object.fromEntries(
      changed.map(([key, value]) => [key, mergedValue(known.get(key), before[key], theirs[key], value, both)]),
    ),
  }
}

function mergedValue(field: Field | undefined, before: unknown, theirs: unknown, mine: unknown, both: Both): unknown {
  if (field?.kind === 'record')
    return merged(field.fields ?? [], (before ?? {}) as Values, (theirs ?? {}) as Values, (mine ?? {}) as Values, both)
  if (field?.kind === 'rows') return mergedRows(field, rowsOf(before), rowsOf(theirs), rowsOf(mine), both)
  if (field && holdsFiles(field))
    return mergedFiles([before, theirs, mine].map((list) => (list ?? []) as BizAttachment[]))
  if (field && !isSameValue(before, theirs) && !isSameValue(mine, theirs)) both(field, theirs)
  return mine
}

/** A stored file is known by its id: the address may be another each time. */
const holds = (files: BizAttachment[], file: BizAttachment) =>
  files.some(({ id, dicKey }) => (file.id ? same(id, file.id) : dicKey === file.dicKey))
const mergedFiles = ([before, theirs, mine]: BizAttachment[][]) => [
  ...theirs.filter((file) => holds(mine, file) || !holds(before, file)),
  ...mine.filter((file) => !holds(before, file) && !holds(theirs, file)),
]

const rowBy = (rows: FormRow[], id: Code) => rows.find((row) => same(row.id, id))

function mergedRows(field: Field, before: FormRow[], theirs: FormRow[], mine: FormRow[], both: Both) {
  const added = mine.filter(({ id }) => !rowBy(before, id) && !rowBy(theirs, id))
  const kept = theirs.map((row) => {
    const [old, own] = [rowBy(before, row.id), rowBy(mine, row.id)]
    return own
      ? { ...row, values: merged(row.fields ?? field.fields ?? [], old?.values ?? {}, row.values, own.values, both) }
      : row
  })
  return [...kept, ...added]
}
