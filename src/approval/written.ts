import type { Linked } from '@/fields/field'
import { isAttached } from '@/fields/kinds'
import { writeField } from '@/fields/moduleFields'
import type { Placed } from '@/fields/placed'
import { writeTemplate, type TemplateField } from '@/fields/templateFields'
import { isUnsent, type BizAttachment } from '@/shared/attachments'
import type { Code } from '@/shared/codes'
import { exactly, rounded } from '@/shared/decimals'
import type { FieldConf } from '@/shared/fieldConf'
import { MASK } from '@/shared/text'

type Held = Pick<Placed, 'field' | 'value'>

/** The fields of a module are configured, those of an approval and of a project come from a template. */
export const isConfigured = (raw: unknown): raw is FieldConf => 'fieldId' in (raw as FieldConf)
/** The id of a field as the server knows it. */
export const idOf = ({ raw }: Held['field']): Code => (isConfigured(raw) ? raw.fieldId : (raw as TemplateField).id)

/** What is posted of a field of the approval's own: ids as texts, numbers with fixed decimals too. Files stand in lists of their own. */
export const written = (held: Held) =>
  write(held, ({ places }, typed) => (places === undefined ? exactly(typed) : typed))

/** The same of a field of a record that the approval carries. There only numbers with a fraction are texts. */
export const writtenWithin = (held: Held) =>
  write(held, ({ places }, typed) =>
    places !== undefined && typed.includes('.') ? rounded(typed, places) : exactly(typed),
  )

function write({ field, value }: Held, writeNumber: (field: Held['field'], typed: string) => string | number): unknown {
  if (value === undefined || value === null || value === '') return ''
  if (field.kind === 'number') return writeNumber(field, String(value))
  if (field.kind === 'relation' || field.kind === 'link') return String((value as Linked).id || '')
  return (isConfigured(field.raw) ? writeField : writeTemplate)(field, value)
}

/** A value that is closed to the user is shown as it came, and never sent back. */
export const isMasked = ({ value }: Held) => !!JSON.stringify(value)?.includes(MASK)

/** The files of a field that have reached the server. */
export const filesOf = ({ field, value }: Held) =>
  isAttached(field.kind) ? ((value ?? []) as BizAttachment[]).filter((file) => !isUnsent(file)) : []

/** The files of all these fields, of those in rows and below questions as well; those of records travel with their records. */
export const filesIn = (form: Placed[]): BizAttachment[] =>
  form.flatMap((each) => [
    ...filesOf(each),
    ...(each.field.kind === 'record' ? [] : filesIn(each.below)),
    ...each.rows.flatMap(({ fields }) => filesIn(fields)),
  ])
