import type { Field, Values } from '@/fields/field'
import { isAttached, isSameValue, textOf } from '@/fields/kinds'
import { writeField } from '@/fields/moduleFields'
import { numericValue } from '@/fields/numbers'
import { attachmentsOf, isSameFile, type BizAttachment } from '@/shared/attachments'
import type { FieldConf } from '@/shared/fieldConf'
import { postedFiles } from '../form/recordForm'

/** One request of a save. */
export interface Change {
  /** The request body besides the record's id. */
  body: Values
  /** The fields that it changes. */
  fields: Field[]
  /** Returns the record's values after the request has succeeded. */
  apply: (before: Values) => Values
}

/** Splits the differences into changes: one for each field; for files one for added and one for removed files. */
export function changesOf(fields: Field[], before: Values, now: Values): Change[] {
  const changed = fields.filter(
    (field) => !isAttached(field.kind) && !isSameValue(before[field.key], now[field.key], field),
  )
  return [
    ...changed.map((field): Change => ({
      body: { [field.key]: writeField(field, now[field.key]) },
      fields: [field],
      apply: (values) => ({ ...values, [field.key]: now[field.key] }),
    })),
    ...fileChanges(
      fields.filter(({ kind }) => isAttached(kind)),
      before,
      now,
    ),
  ]
}

/** Returns what other pages show of a record after these changes: texts by the `tableCode` of their fields, and files. */
export function shownValues(confs: FieldConf[], fields: Field[], values: Values, changes: Change[]): Values {
  const columnOf = ({ key }: Field) => confs.find(({ formCode }) => formCode === key)!.tableCode
  const shown = (field: Field) => {
    const text = textOf(field, values[field.key])
    return field.kind === 'number' ? numericValue(text) : text
  }
  return {
    bizAttachmentList: postedFiles(fields, values),
    ...Object.fromEntries(changes.flatMap((change) => change.fields).map((field) => [columnOf(field), shown(field)])),
  }
}

const files = (values: Values, { key }: Field) => (values[key] ?? []) as BizAttachment[]
const without = (list: BizAttachment[], others: BizAttachment[]) =>
  list.filter((item) => !others.some((other) => isSameFile(item, other)))

function fileChanges(fields: Field[], before: Values, now: Values): Change[] {
  const added = fields.flatMap((field) => without(files(now, field), files(before, field)))
  // Files added just now have no server id here yet, so the server cannot remove them by id.
  const gone = fields.flatMap((field) => without(files(before, field), files(now, field))).filter(({ id }) => id)

  const change = (
    items: BizAttachment[],
    landed: (list: BizAttachment[], changes: BizAttachment[]) => BizAttachment[],
  ): Change => {
    const changed = fields.filter(({ key }) => attachmentsOf(items, key).length)
    return {
      body: { bizAttachmentVoList: items },
      fields: changed,
      apply: (values) => ({
        ...values,
        ...Object.fromEntries(
          changed.map((field) => [field.key, landed(files(values, field), attachmentsOf(items, field.key))]),
        ),
      }),
    }
  }
  return [change(added, (list, changes) => [...list, ...changes]), change(gone, without)].filter(
    (one) => one.fields.length,
  )
}
