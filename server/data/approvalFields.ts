/** The fields of approvals and the records that they carry. */
import type { FieldConf } from '@/shared/fieldConf'
import type { Context, Input } from '../store/area'
import type { StoredFile } from '../store/table'

/** A field as the app gets it. Row groups, questions and suites contain other fields, whose `parentId` is theirs. */
export interface FormField {
  id: string
  /** "COMPONENT" for row groups, questions and suites. */
  category: 'FIELD' | 'COMPONENT'
  /** One of `FIELD_TYPE`, `GROUP_TYPE.rows`, or the code of the module whose record a suite adds or changes. */
  type: string
  label: string
  placeholder: string
  required: '0' | '1'
  parentId: string | null
  /** The options, separated by commas. */
  select?: string
  format?: string
  withAdded?: '1'
  /** The number of decimal places. */
  precision?: string
  /** For a linked record: its module, and the fields to show with it. */
  businessCode?: string
  showFields?: string[]
  /** For a suite: whether it adds or changes a record, and which fields can be changed. */
  mode?: 'ADD' | 'EDIT'
  editFields?: string[]
  /** 1: the record is created when the approval is launched, not when it is approved. */
  addCondition?: 1
  workflowConfigId?: number
  /** 1: checks whether another partner already serves the customer. */
  agentCheck?: '1'
}

/** A record that an approval links, changes or creates. */
export interface RecordEntry {
  /** The answer that holds it. */
  answerId: string
  field: FormField
  /** Empty until the record is created. */
  recordId: number | ''
  /** The record's values before the approval and the new ones, by `formCode`. */
  before: Input
  values: Input
  files: StoredFile[]
  /** For an existing record, only changes are posted: files with an id are deleted, those without are added. */
  changedFiles?: StoredFile[]
}

/**
 * How approvals handle one type of record. `moduleRecords` handles those of modules; `registerRecordKind` adds others.
 */
export interface RecordKind {
  fields: (field: FormField) => FieldConf[]
  /** Reads the chosen record; refuses if the user cannot see it. */
  read: (ctx: Context, field: FormField, id: unknown) => { id: number; values: Input }
  /** Checks the posted values of the `open` fields and converts them to the stored form. */
  parse: (
    ctx: Context,
    entry: RecordEntry,
    data: Input,
    open: FieldConf[],
  ) => Pick<RecordEntry, 'values' | 'files' | 'changedFiles'>
  /** Returns a value's display text. */
  text: (ctx: Context, entry: RecordEntry, field: FieldConf) => string
  /** Returns the values of the `seen` fields as the app gets them: the display texts, and the keys and ids. */
  reply: (ctx: Context, entry: RecordEntry, seen: FieldConf[]) => { texts: object; keys: object }
  /** Creates the record. `customerId` is the customer in the same approval. */
  add: (ctx: Context, entry: RecordEntry, customerId: number | '') => { id: number; files: StoredFile[] }
  /** Changes the record, and returns its files. */
  change: (ctx: Context, entry: RecordEntry, changed: Input, files: StoredFile[]) => StoredFile[]
}
