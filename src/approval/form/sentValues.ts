import { rowBy, type Field, type Linked, type Values } from '@/fields/field'
import type { FieldState } from '@/fields/fieldStates'
import { isAttached, isSameValue, textOf } from '@/fields/kinds'
import { writeField } from '@/fields/moduleFields'
import { writeTemplate, type TemplateField } from '@/fields/templateFields'
import { HAS_FILES } from '@/shared/approvals'
import { isUnsent, type BizAttachment } from '@/shared/attachments'
import type { Code } from '@/shared/codes'
import { compare, numberIfExact, plainNumber, rounded } from '@/shared/decimals'
import type { FieldConf } from '@/shared/fieldConf'
import { MASK } from '@/shared/masks'
import type { ApprovalField, RecordEntry } from '../approval'

/** The values of a form as launches and decisions send them. */
export interface FormAnswers {
  /** The values of the template's own fields by id. */
  condition: Values
  /** The values in added rows. */
  conditionObj: Values
  bizAttachmentVoList: BizAttachment[]
  businessData: RecordEntry[]
}

export const rawOf = ({ raw }: Field) => raw as ApprovalField

type Held = Pick<FieldState, 'field' | 'value'>

/** Whether a field comes from a module's field configuration; those of approvals and projects come from templates. */
const isConfigured = (raw: unknown): raw is FieldConf => 'fieldId' in (raw as FieldConf)
/** Returns the server's id of a field. */
export const idOf = ({ raw }: Held['field']): Code => (isConfigured(raw) ? raw.fieldId : (raw as TemplateField).id)

/**
 * Returns the value of an approval's own field as it is sent: ids and decimal numbers as text. Files are in separate
 * lists.
 */
export const sentValue = (held: Held) =>
  write(held, ({ places }, typed) => (places === undefined ? numberIfExact(typed) : typed))

/**
 * Returns the value of a field of a record within the approval. Only numbers with a fraction are sent as text. A number
 * that equals the stored one is sent as it is stored.
 */
export const sentValueWithin = (held: Held, stored?: unknown) =>
  write(held, ({ places }, typed) => {
    if (plainNumber(stored) && compare(stored, typed) === 0) return stored
    return places !== undefined && typed.includes('.') ? rounded(typed, places) : numberIfExact(typed)
  })

function write({ field, value }: Held, writeNumber: (field: Held['field'], typed: string) => unknown): unknown {
  if (value === undefined || value === null || value === '') return ''
  if (field.kind === 'number') return writeNumber(field, String(value))
  if (field.kind === 'relation' || field.kind === 'link') return String((value as Linked).id)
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

/**
 * Restores the values that the answer "no" hides below a question, unless this user has given that answer: what a user
 * did not change is sent as it came.
 */
export const withUnchangedBelow = (form: FieldState[], before: Values = {}): FieldState[] =>
  form.map((each) => {
    const { field, value, isInactive, below, rows } = each
    const stored = before[field.key]
    if (field.kind === 'rows')
      return {
        ...each,
        rows: rows.map((row) => ({ ...row, fields: withUnchangedBelow(row.fields, rowBy(stored, row.id)?.values) })),
      }
    if (field.kind !== 'answer' || isInactive || !isSameValue(value, stored, field)) return each
    return { ...each, below: below.map((it) => (it.isInactive ? { ...it, value: before[it.field.key] } : it)) }
  })

/** How the values of a record's fields are sent. */
export interface Format {
  /** The stored values. A number that equals its stored one is sent as it is stored. */
  stored?: Values
  /** Empty values are omitted. */
  onlyFilled?: boolean
  /** Returns what is sent for rows. By default, those of the form. */
  rows?: (entered: Values[], stored: unknown) => unknown
  /** Returns what stands under the key of a file field. The files themselves are in a list of their own. */
  files?: (each: FieldState) => unknown
  /** Whether a value's text is sent, too. */
  isNamed?: (each: FieldState) => boolean
  noAddress?: string
}

/** Returns the values of fields by key, including those below questions. */
export function valuesOf(fields: FieldState[], format: Format): Values {
  const { stored, onlyFilled, rows = (entered) => entered, files, isNamed, noAddress = '' } = format
  function valueOf(each: FieldState): unknown {
    const { key, kind } = each.field
    if (isAttached(each.field.kind)) return files?.(each)
    if (kind === 'rows')
      return rows(
        each.rows.map(({ fields }) => valuesOf(fields, { files: filesOf, noAddress })),
        stored?.[key],
      )
    const value = sentValueWithin(each, stored?.[key])
    return kind === 'address' && value === '' ? noAddress : value
  }
  return Object.fromEntries(
    fields.flatMap((each): [string, unknown][] => {
      const { field, below } = each
      const value = valueOf(each)
      if (value === undefined || (onlyFilled && value === '')) return []
      return [
        [field.key, value],
        ...(isNamed?.(each) ? [[`${field.key}Name`, textOf(field, each.value)] as [string, string]] : []),
        ...Object.entries(valuesOf(below, { stored, files: filesOf })),
      ]
    }),
  )
}

/** Returns the values of fields by key, and their files in a list. */
export const valuesAndFiles = (fields: FieldState[], format: Format): Values => ({
  ...valuesOf(fields, format),
  bizAttachmentVoList: filesIn(fields),
})

/** Returns further properties of a file. */
export type FileTags = (file: BizAttachment, each: FieldState) => object

/** Adds properties to the files of these fields, on every level. */
export const tagged = (form: FieldState[], tags: FileTags): FieldState[] =>
  form.map((each) => ({
    ...each,
    ...(isAttached(each.field.kind) && { value: filesOf(each).map((file) => ({ ...file, ...tags(file, each) })) }),
    below: tagged(each.below, tags),
    rows: each.rows.map((row) => ({ ...row, fields: tagged(row.fields, tags) })),
  }))

export const filesMark = (each: FieldState) => (filesOf(each).length ? HAS_FILES : '')

/** Returns the values of the fields below a question by their ids. */
export const answersBelow = ({ below }: FieldState): Values =>
  Object.fromEntries(
    below.map((each) => [rawOf(each.field).id, isAttached(each.field.kind) ? filesOf(each) : sentValue(each)]),
  )
