/** The records that an approval carries: linked ones, those it changes and those it makes. */
import { same } from '@/shared/codes'
import type { FieldConf } from '@/shared/fieldConf'
import { COLLEAGUES, CUSTOMERS } from '@/shared/modules'
import { isBlank } from '@/shared/text'
import type { Ask, Input } from '../store/area'
import { holdsFiles } from '../store/fields'
import { titlesOf } from '../store/module'
import type { FieldRight } from './approvalFlow'
import type { FormField } from './approvalForms'
import { codeOf, colleagueRecords, moduleRecords } from './approvalModules'
import type { StoredFile } from '../store/table'

export interface Carried {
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
  read: (ask: Ask, field: FormField, id: unknown) => { id: number; values: Input }
  /** What was posted for the `open` fields, as it will be kept. */
  keep: (
    ask: Ask,
    carried: Carried,
    data: Input,
    open: FieldConf[],
  ) => Pick<Carried, 'values' | 'files' | 'changedFiles'>
  /** What people read of a value. */
  text: (ask: Ask, carried: Carried, field: FieldConf) => string
  /** The values of the `seen` fields as the app gets them: the texts that people read, and the keys and ids behind them. */
  tell: (ask: Ask, carried: Carried, seen: FieldConf[]) => { texts: object; keys: object }
  /** Makes the record, or changes it; `undo` takes that back. `customerId` is the customer that comes with it. */
  add: (ask: Ask, carried: Carried, customerId: number | '') => { id: number; files: StoredFile[]; undo: () => void }
  change: (ask: Ask, carried: Carried, changed: Input, files: StoredFile[]) => { files: StoredFile[]; undo: () => void }
}

const kinds = new Map([[COLLEAGUES, colleagueRecords]])
export const carryAs = (code: string, kind: RecordKind) => void kinds.set(code, kind)

export const recordKindOf = (field: FormField) => kinds.get(codeOf(field)) ?? moduleRecords
export const isSuite = ({ mode }: FormField) => !!mode

/** What people call a carried record; empty while there is none. */
export const titleOf = (ask: Ask, { field, recordId }: Carried) =>
  recordId ? titlesOf(ask)(codeOf(field) === COLLEAGUES ? 'user' : codeOf(field), recordId) : ''

/** The fields of a carried record that the approval shows or writes. */
export function fieldsBelow(field: FormField) {
  const fields = recordKindOf(field).fields(field)
  if (!isSuite(field)) return fields.filter(({ formCode }) => field.showFields?.includes(formCode))
  return field.editFields?.length ? fields.filter(({ fieldId }) => field.editFields!.includes(String(fieldId))) : fields
}

export function chosen(ask: Ask, answerId: string, field: FormField, id: unknown): Carried {
  const { id: recordId = '' as const, values = {} } = id && !same(id, 0) ? recordKindOf(field).read(ask, field, id) : {}
  return { answerId, field, recordId, before: values, values, files: [] }
}

type RightOn = (key: string) => FieldRight
const mayWrite =
  ({ id }: FormField, rightOn: RightOn) =>
  ({ fieldId }: FieldConf) =>
    rightOn(fieldId + id) === 'W'

/** A carried record with what was posted for it; what the step may not write stays. */
export function written(ask: Ask, carried: Carried, { data }: Input, rightOn: RightOn): Carried {
  const { field } = carried
  return {
    ...carried,
    ...recordKindOf(field).keep(
      ask,
      carried,
      (data ?? {}) as Input,
      fieldsBelow(field).filter(mayWrite(field, rightOn)),
    ),
  }
}

/** The first field that has to be filled in, can be, and is not. */
export const missingIn = ({ field, values, files }: Carried, rightOn: RightOn) =>
  fieldsBelow(field)
    .filter(mayWrite(field, rightOn))
    .find(
      (each) =>
        same(each.ifRequired, 1) &&
        isBlank(values[each.formCode]) &&
        !(holdsFiles(each) && files.some(({ fieldCode }) => fieldCode === each.formCode)),
    )

const newIn = (values: Input, old: Input) =>
  Object.fromEntries(
    Object.entries(values).filter(([code, value]) => JSON.stringify(value) !== JSON.stringify(old[code])),
  )

/** Makes and changes the records that are due. Either all of it is done, or nothing. */
export function writeRecords(ask: Ask, all: Carried[], isDue: (field: FormField) => boolean): Carried[] {
  const undo: (() => void)[] = []
  let customerId = all.find(({ field, recordId }) => codeOf(field) === CUSTOMERS && recordId)?.recordId ?? ''
  try {
    return all.map((carried) => {
      const { field, values, before, files } = carried
      if (!isSuite(field) || !isDue(field)) return carried
      if (field.mode === 'EDIT') {
        // Only what the approval changed: others may have worked on the record meanwhile.
        undo.push(
          recordKindOf(field).change(
            ask,
            carried,
            newIn(values, before),
            files.map((file) => ({ ...file, id: undefined })),
          ).undo,
        )
        return carried
      }
      const made = recordKindOf(field).add(ask, carried, customerId)
      undo.push(made.undo)
      if (codeOf(field) === CUSTOMERS) customerId = made.id
      return { ...carried, recordId: made.id, files: made.files }
    })
  } catch (error) {
    undo.reverse().forEach((back) => back())
    throw error
  }
}

/** Records that were made when the approval was launched follow its changes at once. */
export const keepUp = (ask: Ask, before: Carried[], after: Carried[]) =>
  after.map(({ changedFiles, ...carried }) => {
    const old = before.find(({ answerId }) => answerId === carried.answerId)
    const changed = old ? newIn(carried.values, old.values) : {}
    if (!changedFiles || !(changedFiles.length + Object.keys(changed).length)) return carried
    return { ...carried, files: recordKindOf(carried.field).change(ask, carried, changed, changedFiles).files }
  })
