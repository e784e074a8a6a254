/** The fields of approvals, and the records that they carry. */
import type { FieldConf } from '@/shared/fieldConf'
import type { Context, Input } from '../store/area'
import type { StoredFile } from '../store/table'

/** A field as the app gets it. Groups of rows, questions and suites hold others, which name them in `parentId`. */
export interface FormField {
  id: string
  /** "COMPONENT" for groups, questions and suites. */
  category: 'FIELD' | 'COMPONENT'
  /** One of `FIELD_TYPE`, `GROUP_TYPE.rows`, or the module whose record a suite writes. */
  type: string
  label: string
  placeholder: string
  required: '0' | '1'
  parentId: string | null
  /** The options, with commas between them. */
  select?: string
  format?: string
  withAdded?: '1'
  /** The decimals of a number: "0" asks for whole ones. */
  precision?: string
  /** A linked record: its module, and which of its fields show below it. */
  businessCode?: string
  showFields?: string[]
  /** A suite: whether it makes a record or changes one, and in which fields. */
  mode?: 'ADD' | 'EDIT'
  editFields?: string[]
  /** 1: the record is made when the approval is launched, not when it is through. */
  addCondition?: 1
  workflowConfigId?: number
  /** 1: whether another partner looks after the customer is checked. */
  agentCheck?: '1'
}

/** A record that an approval carries: a linked one, one that it changes or one that it makes. */
export interface CarriedRecord {
  /** The answer that it belongs to. */
  answerId: string
  field: FormField
  /** Empty while the record is still to be made. */
  recordId: number | ''
  /** As the record stood, and as it is to become, by `formCode`. */
  before: Input
  values: Input
  files: StoredFile[]
  /** Of a record that is there already, only what changes is posted: files with an id are to go, those without are new. */
  changedFiles?: StoredFile[]
}

/** What an approval does with the records of one kind. Modules have configured fields; others are made known by `carryAs`. */
export interface RecordKind {
  fields: (field: FormField) => FieldConf[]
  /** What a record says that somebody chose. It is refused to those who may not see it. */
  read: (ctx: Context, field: FormField, id: unknown) => { id: number; values: Input }
  /** What was posted for the `open` fields, as it will be kept. */
  parse: (
    ctx: Context,
    carried: CarriedRecord,
    data: Input,
    open: FieldConf[],
  ) => Pick<CarriedRecord, 'values' | 'files' | 'changedFiles'>
  /** What people read of a value. */
  text: (ctx: Context, carried: CarriedRecord, field: FieldConf) => string
  /** The values of the `seen` fields as the app gets them: the texts that people read, and the keys and ids behind them. */
  reply: (ctx: Context, carried: CarriedRecord, seen: FieldConf[]) => { texts: object; keys: object }
  /** Makes the record, or changes it; `undo` takes that back. `customerId` is the customer that comes with it. */
  add: (
    ctx: Context,
    carried: CarriedRecord,
    customerId: number | '',
  ) => { id: number; files: StoredFile[]; undo: () => void }
  change: (
    ctx: Context,
    carried: CarriedRecord,
    changed: Input,
    files: StoredFile[],
  ) => { files: StoredFile[]; undo: () => void }
}
