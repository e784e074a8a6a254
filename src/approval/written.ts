import type { Linked } from '@/fields/field'
import { isAttached } from '@/fields/kinds'
import { writeField } from '@/fields/moduleFields'
import type { FieldState } from '@/fields/fieldStates'
import { writeTemplate, type TemplateField } from '@/fields/templateFields'
import { isUnsent, type BizAttachment } from '@/shared/attachments'
import type { Code } from '@/shared/codes'
import { numberIfExact, rounded } from '@/shared/decimals'
import type { FieldConf } from '@/shared/fieldConf'
import { MASK } from '@/shared/masks'

type Held = Pick<FieldState, 'field' | 'value'>

/** Whether a field comes from a module's field configuration; those of approvals and projects come from templates. */
const isConfigured = (raw: unknown): raw is FieldConf => 'fieldId' in (raw as FieldConf)
/** Returns the server's id of a field. */
export const idOf = ({ raw }: Held['field']): Code => (isConfigured(raw) ? raw.fieldId : (raw as TemplateField).id)

/**
 * Returns the value of an approval's own field as it is sent: ids and decimal numbers as text. Files are in separate
 * lists.
 */
export const written = (held: Held) =>
  write(held, ({ places }, typed) => (places === undefined ? numberIfExact(typed) : typed))

/** The same for a field of a record within the approval, where only numbers with a fraction are sent as text. */
export const writtenWithin = (held: Held) =>
  write(held, ({ places }, typed) =>
    places !== undefined && typed.includes('.') ? rounded(typed, places) : numberIfExact(typed),
  )

function write({ field, value }: Held, writeNumber: (field: Held['field'], typed: string) => string | number): unknown {
  if (value === undefined || value === null || value === '') return ''
  if (field.kind === 'number') return writeNumber(field, String(value))
  if (field.kind === 'relation' || field.kind === 'link') return String((value as Linked).id || '')
  return (isConfigured(field.raw) ? writeField : writeTemplate)(field, value)
}

/** Masked values are displayed as received, and never sent. */
export const isMasked = ({ value }: Held) => !!JSON.stringify(value)?.includes(MASK)

/** Returns the uploaded files of a field. */
export const filesOf = ({ field, value }: Held) =>
  isAttached(field.kind) ? ((value ?? []) as BizAttachment[]).filter((file) => !isUnsent(file)) : []

/**
 * Returns the files of all these fields, including those in rows and below questions; files of records are sent with
 * their record.
 */
export const filesIn = (form: FieldState[]): BizAttachment[] =>
  form.flatMap((each) => [
    ...filesOf(each),
    ...(each.field.kind === 'record' ? [] : filesIn(each.below)),
    ...each.rows.flatMap(({ fields }) => filesIn(fields)),
  ])
