import { holdsFiles } from '@/fields/kinds'
import type { FieldConf } from '@/shared/fieldConf'
import { attachmentsOf, type BizAttachment } from '@/shared/attachments'
import { same } from '@/shared/codes'
import type { Values } from '../form/recordForm'

/** One request of a save. */
export interface Change {
  /** What is posted besides the record's id. */
  body: Values
  /** The fields that it changes. */
  fields: FieldConf[]
  /** What the record holds once the request has succeeded, given what it held before. */
  landed: (before: Values) => Values
}

/** All that differs: one change a field, and for files one with what is new and one with what is gone. */
export function changesOf(fields: FieldConf[], before: Values, now: Values): Change[] {
  const changed = fields.filter((field) => !holdsFiles(field) && !same(before[field.formCode] ?? '', now[field.formCode] ?? ''))
  return [
    ...changed.map((field): Change => {
      const body = { [field.formCode]: now[field.formCode] }
      return { body, fields: [field], landed: (values) => ({ ...values, ...body }) }
    }),
    ...fileChanges(fields.filter(holdsFiles), before, now),
  ]
}

const files = (values: Values, { formCode }: FieldConf) => (values[formCode] ?? []) as BizAttachment[]
const without = (list: BizAttachment[], others: BizAttachment[]) =>
  list.filter((item) => !others.some(({ id, dicKey }) => (item.id ? same(item.id, id) : item.dicKey === dicKey)))

function fileChanges(fields: FieldConf[], before: Values, now: Values): Change[] {
  const added = fields.flatMap((field) => without(files(now, field), files(before, field)))
  // What was added a moment ago has no id here yet by which the server could take it away.
  const gone = fields.flatMap((field) => without(files(before, field), files(now, field))).filter(({ id }) => id)

  const change = (items: BizAttachment[], landed: (list: BizAttachment[], own: BizAttachment[]) => BizAttachment[]): Change => {
    const changed = fields.filter((field) => attachmentsOf(items, field.formCode).length)
    return {
      body: { bizAttachmentVoList: items },
      fields: changed,
      landed: (values) => ({
        ...values,
        ...Object.fromEntries(changed.map((field) => [field.formCode, landed(files(values, field), attachmentsOf(items, field.formCode))])),
      }),
    }
  }
  return [
    change(added, (list, own) => [...list, ...own]),
    change(gone, without),
  ].filter((one) => one.fields.length)
}
