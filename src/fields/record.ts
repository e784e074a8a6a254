import type { DictionaryItem } from '@/shared/fieldConf'
import type { Code } from '@/shared/codes'


/**
 * The record that configures a field, as far as fields read it. Approval templates, project forms and the field
 * configurations of modules each fill in some of its keys, and call the same things by different names:
 * a profile tells which names hold.
 */
export interface FieldRecord {
  id?: Code
  fieldId?: Code
  formCode?: string
  fieldCode?: string
  tableCode?: string
  type?: Code
  fieldType?: Code

  label?: string
  fieldName?: string
  placeholder?: string | null
  inputPrompt?: string | null
  required?: Code | null
  ifRequired?: Code | null
  /** The person may read the field but not change it. */
  noEdit?: boolean
  /** "1": the way an approval takes depends on the value. */
  isRelCondition?: Code | null

  dictionaryList?: (DictionaryItem | DropDownItem)[] | null
  /** While the options are not there yet: asks for them. */
  loadOptions?: () => unknown
  options?: string[] | string | null
  select?: string[] | string | null

  precision?: Code | null
  decimals?: Code | null
  decimalPointNum?: Code | null

  format?: string | null
  withAdded?: Code | null
  addedLabel?: string | null
  addedPlaceholder?: string | null

  /** A relation's options are read from this path. */
  apiRest?: string | null
  /** The module whose records a linked-record field offers, or to whose records uploaded files belong. */
  businessCode?: Code | null
  showFields?: unknown[] | null
  vfields?: ChildField[] | null

  value?: unknown
  /** The answer of an extension group: "1" yes, "0" no, empty for none. Its children show while it is "1". */
  expValue?: string
  /** The title of the record that was chosen. */
  businessShowName?: string
  workflowTitleName?: string
}

/** A field below a linked record, a suite or a detail row. The form keeps its value and shown texts in the record itself. */
export interface ChildField extends FieldRecord {
  /** The chosen record's title. */
  showValue?: string | null
  /** The chosen area's names; the value holds its code. */
  addr?: string | null
  detailAddress?: string
  /** Repeated groups of fields, each with its children. */
  compomentChild?: { vchildren?: ChildField[] }[]
  authScope?: unknown
  fieldDataAuthorityList?: unknown[]
}

/** An option made from a record: its id and its title. */
export interface DropDownItem { key: Code; value: string }

/** The record is the form's own: fields write into it what the form keeps beside a value. */
export const keepBeside = (record: ChildField, texts?: Partial<ChildField>) => void Object.assign(record, texts)
