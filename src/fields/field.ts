import type { Component } from 'vue'
import type { BizAttachment } from '@/shared/attachments'
import { same, type Code } from '@/shared/codes'
import type { DictionaryItem, KindName } from '@/shared/fieldConf'
import type { ServerTime } from '@/shared/dates'

/** A record of another module, with its title as `text`. */
export interface Linked {
  id: Code
  text: string
}

export interface Address {
  /** The code of the lowest chosen region. */
  code: string
  /** The region's names, if they are known. */
  area?: string
  /** Street and house number. */
  detail?: string
}

/** One row of a field with repeated rows. */
export interface FormRow {
  /** Unique within the form. */
  id: Code
  values: Values
  /** Its fields, if they differ from those of other rows. */
  fields?: Field[]
  /** The user has added the row. */
  isAdded?: true
}

/** The type of the value for each kind of field. `undefined` is an empty field. */
export interface ValueOf {
  text: string
  lines: string
  /** The typed text, so that invalid input is not lost. */
  number: string
  /** As the server sent it, or as chosen: "yyyy-MM-dd" or "yyyy-MM-dd HH:mm". */
  date: ServerTime
  /** The key of the chosen option. */
  option: Code
  options: Code[]
  /** "1" yes, "0" no. */
  switch: string
  /** The same. "1" shows the field's `fields`. */
  answer: string
  address: Address
  relation: Linked
  link: Linked
  files: BizAttachment[]
  images: BizAttachment[]
  rows: FormRow[]
  /** The values of the record's fields. */
  record: Values
}

/** Returns the rows of a field. An untouched field has one empty row. */
export const rowsOf = (value: unknown) => (value ?? [{ id: 1, values: {} }]) as FormRow[]
export const rowBy = (value: unknown, id: Code) => rowsOf(value).find((row) => same(row.id, id))

/** `rows`: repeated rows of fields, `record`: the fields of another record within the form. */
export type FieldKind = KindName | 'rows' | 'record'

/** Returns the fields of a record within a form. Until the record is chosen, those after the chooser are omitted. */
export function recordFields({ fields = [] }: Field, values: Values) {
  const chooser = fields.findIndex(({ autofill }) => autofill)
  return chooser < 0 || values[fields[chooser].key] ? fields : fields.slice(0, chooser + 1)
}

/** Returns the fields whose values are on the same level, including those below questions. */
export const flatFields = (fields: Field[]): Field[] =>
  fields.flatMap((field) => (field.kind === 'answer' ? [field, ...flatFields(field.fields ?? [])] : [field]))

/** Returns the keys of the fields that determine the choices of a field. */
export const ownersOf = ({ dependsOn }: Pick<Field, 'dependsOn'>) =>
  dependsOn ? [dependsOn.key, ...(dependsOn.otherKeys ?? [])] : []

/** The values of a form, by field key. */
export type Values = Record<string, unknown>

/** The key under which the values of a stored record contain those that were loaded, without the user's changes. */
export const LOADED = '#loaded'
export const loadedIn = (values: unknown) => (values as Values | undefined)?.[LOADED] as Values | undefined

/**
 * A field of any form, as its control receives it. Each source of fields (a module's configuration, an approval's
 * template, a project's form) has its own rules to create the fields, to read their values from a record and to convert
 * them for requests. Controls depend only on the field and its value.
 */
export interface Field {
  /** The key of the value in the form. */
  key: string
  kind: FieldKind
  label: string
  /** The placeholder. */
  hint?: string
  required?: boolean
  /** Whether the value is shown but cannot be changed. */
  readOnly?: boolean
  /** Stored texts may come from the desktop's rich-text editor. They stay unchanged until the user edits them. */
  mayHoldMarkup?: boolean
  /** The text is sent without surrounding blanks and line breaks. */
  trimmed?: true
  /** Opens the form with the focus in this field. */
  opensFocused?: boolean
  /** Whether the field is not shown, but still sent because the server expects it. Such fields are also `readOnly`. */
  hidden?: boolean
  /** The user may not see the value, even if the server sends it. */
  isMasked?: true
  /** Whether a value is stored already. Then it is valid, even if the type of the field has changed since. */
  isStored?: (value: unknown) => boolean
  /** The configuration from which the field was created, for the rules of its source. */
  raw?: unknown
  /** Replaces the usual control of the kind. Its props are `field`, `value`, `error` and `checked`. */
  control?: Component

  /** The choices. */
  options?: DictionaryItem[]
  /** The source of the choices, or of the records to link. */
  source?: RecordSource
  /** The picker, if it is not the usual one of the kind. */
  picker?: 'search' | 'record' | 'company'

  /**
   * The choices depend on the record in the field `key`: `query` narrows them down, and the value is cleared when that
   * record changes. With `otherKeys`, the choices of the records in several fields are offered together. With `hint`,
   * there are no choices until a record is chosen, and the hint says so.
   */
  dependsOn?: { key: string; otherKeys?: string[]; query: (id: Code) => Record<string, unknown>; hint?: string }

  /** Returns the values for the other fields of a chosen record, or `undefined` if it cannot be chosen. */
  autofill?: (chosen: Linked) => Promise<Values | undefined>
  /** Opens the record that a read-only value refers to. */
  open?: (value: unknown) => unknown

  /** The maximum number of decimals. `padded` always shows all of them. */
  places?: number
  padded?: boolean
  /** The server expects a number, not a text. */
  numeric?: boolean
  /** The number may be negative. */
  signed?: boolean
  /** The number is an amount to order or pay, with stricter checks. */
  amount?: boolean

  /** The date includes a time of day. */
  withTime?: boolean
  /** The chosen date is kept if the user cancels the choice of the time. */
  mayOmitTime?: true
  /** The earliest date to choose. */
  minDate?: ServerTime
  /** The value can be changed, but not cleared. */
  noClear?: boolean
  /** Adds an input for the street to a region. */
  street?: { label: string; hint: string }
  /** The levels of regions to choose: "prov-city-dist", "prov-city" or "prov". */
  levels?: string

  /** The destination of uploads, and the properties of new attachments. */
  uploads?: 'server' | 'store'
  attachmentInfo?: Partial<BizAttachment>
  /** The texts of files are their names, without the size. */
  withoutSize?: true
  /** Files are sent without their type, size and origin, as in the older forms. */
  withoutDetails?: true
  /** The module whose code is part of file names in the object store. */
  namesModule?: string

  /** The fields below a "yes", of each row, or of the record. */
  fields?: Field[]
  /** The label of the button that adds a row. Without it, rows cannot be added or removed. */
  addLabel?: string
  /** The server stores rows without ids, so they are numbered after each load. */
  hasNoRowIds?: true
  /** The name of a row in messages. */
  rowName?: string
  /** Create or remove a row on the server, if that is necessary. `undefined` or false means failure. */
  newRow?: () => Promise<FormRow | undefined>
  removeRow?: (row: FormRow) => Promise<boolean>
}

export interface RecordSource {
  /** The module of the records. */
  module?: string
  path?: string
  /** Additional parameters that restrict the results. */
  query?: Record<string, unknown>
  /** Parameters of further requests, whose results are offered, too. */
  otherQueries?: Record<string, unknown>[]
  /** The field's code in look-up requests. */
  fieldCode?: string
  authScope?: unknown
  fieldDataAuthorityList?: unknown[]
  workflowConfigId?: Code
}
