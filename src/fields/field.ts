import type { Component } from 'vue'
import type { BizAttachment } from '@/shared/attachments'
import type { Code } from '@/shared/codes'
import type { DictionaryItem, KindName } from '@/shared/fieldConf'

/** A record of another module, by its id and its title. */
export interface Linked {
  id: Code
  text: string
}

export interface Address {
  /** The code of the region, as far down as it was chosen. */
  code: string
  /** Its names, where they came with it. */
  area?: string
  /** The street and all below it. */
  detail?: string
}

/** One of the rows that a field repeats. */
export interface FormRow {
  /** Tells it from the others of its form. */
  id: Code
  values: Values
  /** Its own fields, where they are not those of every row. */
  fields?: Field[]
}

/** What a field of each kind holds. Nothing, or nothing of it, is an empty field. */
export interface ValueOf {
  text: string
  lines: string
  /** As it was typed: what cannot be read is no number, but it is not lost either. */
  number: string
  date: string
  /** The chosen option's key. */
  option: Code
  options: Code[]
  /** "1" yes, "0" no. */
  switch: string
  /** The same; a yes brings up the field's own `fields`. */
  answer: string
  address: Address
  relation: Linked
  link: Linked
  files: BizAttachment[]
  images: BizAttachment[]
  rows: FormRow[]
  /** The values of the record's own fields. */
  record: Values
}

/** A field that repeats others begins with one row, which nobody has touched yet. */
export const rowsOf = (value: unknown) => (value ?? [{ id: 1, values: {} }]) as FormRow[]

/** `rows` repeats fields, `record` holds those of another record within the form. */
export type FieldKind = KindName | 'rows' | 'record'

/** The fields of a record within a form. Until it is chosen, there is nothing to say of it. */
export function recordFields({ fields = [] }: Field, values: Values) {
  const chooser = fields.findIndex(({ autofill }) => autofill)
  return chooser < 0 || values[fields[chooser].key] ? fields : fields.slice(0, chooser + 1)
}

/** The fields whose values stand side by side: those below a question are among them. */
export const flatFields = (fields: Field[]): Field[] =>
  fields.flatMap((field) => (field.kind === 'answer' ? [field, ...flatFields(field.fields ?? [])] : [field]))

/** What a form holds, by the keys of its fields. */
export type Values = Record<string, unknown>

/**
 * A field of any form, as its control gets it. Where it comes from (a module's configuration, an approval's template, a
 * project's form) is known by that source's own rules: they make the field, read its value out of a record and write it
 * for the server. A control gets a field and a value, gives back a value, and touches nothing else.
 */
export interface Field {
  /** The form holds the value under it. */
  key: string
  kind: FieldKind
  label: string
  /** Stands in the field while it is empty. */
  hint?: string
  required?: boolean
  /** Can be read, not changed. */
  readOnly?: boolean
  /** Not shown, though it belongs to the form: the server expects all of its fields. It is `fixed` as well. */
  hidden?: boolean
  /** What the field was made from: the rules of its source know more than its control needs. */
  raw?: unknown
  /** What the form has of its own for this field, in place of the kind's control. It takes `field`, `value`, `error` and `checked`. */
  control?: Component

  /** What there is to choose from. */
  options?: DictionaryItem[]
  /** Where the choices, or the records that can be linked, are asked for. */
  source?: RecordSource
  /** Which of the pickers answers, where that is not the kind's usual one. */
  picker?: 'search' | 'record' | 'company'

  /**
   * The choices belong to a record that another field of the form holds: they are asked for by its id, and go when it changes.
   * With `first`, the hint until then, there is nothing to choose from before it is there.
   */
  dependsOn?: { key: string; query: (id: Code) => Record<string, unknown>; hint?: string }

  /** The record chosen here brings the values of the fields beside it. Nothing comes when it could not be had. */
  autofill?: (chosen: Linked) => Promise<Values | undefined>
  /** Shows what a fixed value stands for. */
  open?: (value: unknown) => unknown

  /** The decimals of a number: as many as there are, or always all of them. */
  places?: number
  padded?: boolean
  /** The server takes the number as such, not as a text. */
  numeric?: boolean
  /** A number may be below zero. */
  signed?: boolean
  /** Something is ordered or paid for by the number. */
  amount?: boolean

  /** A date is followed by a time of day. */
  withTime?: boolean
  /** The first day that can be chosen. */
  minDate?: string
  /** What has been chosen can be changed, but not taken back. */
  noClear?: boolean
  /** A region is followed by a line for the street. */
  street?: { label: string; hint: string }
  /** The levels of regions that can be chosen: "prov-city-dist", "prov-city" or "prov". */
  levels?: string

  /** Where files go, and what is said of them. */
  uploads?: 'server' | 'store'
  attachmentInfo?: Partial<BizAttachment>
  /** Files are described by their names alone, not by name and size. */
  withoutSize?: true
  /** Files are posted without their type, size and origin, as the older forms do. */
  withoutDetails?: true
  /** The module whose code stands in the files' names in the store. */
  namesModule?: string

  /** Below a yes, in each of the rows, or of the record. */
  fields?: Field[]
  /** What the button says that adds a row; without it the rows stay as many as they are. */
  addLabel?: string
  /** The server stores the rows without ids: each reading numbers them anew. */
  hasNoRowIds?: true
  /** What one of the rows is called when it is added or taken away. */
  rowName?: string
  /** Makes a new row, and takes one away, where that is more than the form's own business. Nothing comes back when it failed. */
  newRow?: () => Promise<FormRow | undefined>
  removeRow?: (row: FormRow) => Promise<boolean>
}

export interface RecordSource {
  /** The module whose records are linked. */
  module?: string
  path?: string
  /** Said besides when asking: it narrows down what is offered. */
  query?: Record<string, unknown>
  /** The field's name for the server's look-ups. */
  fieldCode?: string
  authScope?: unknown
  fieldDataAuthorityList?: unknown[]
  workflowConfigId?: Code
}
