/** The records that an approval links, changes or creates. */
import { same } from '@/shared/codes'
import type { FieldConf, FieldRight } from '@/shared/fieldConf'
import { COLLEAGUES, CONTACTS, CUSTOMERS, moduleOf } from '@/shared/modules'
import { isBlank } from '@/shared/text'
import type { Context, Input } from '../store/area'
import { isFileField } from '../store/fields'
import { titlesOf } from '../store/module'
import { refuse } from '../store/outcome'
import { isTitleTaken } from '../store/records'
import type { RecordEntry, FormField, RecordKind } from './approvalFields'
import { colleagueRecords, moduleRecords, recordCodeOf } from './approvalModules'

const kinds = new Map([[COLLEAGUES, colleagueRecords]])
export const registerRecordKind = (code: string, kind: RecordKind) => void kinds.set(code, kind)

export const recordKindOf = (field: FormField) => kinds.get(recordCodeOf(field)) ?? moduleRecords
export const savesRecord = ({ mode }: FormField) => !!mode

/** Returns the title of a record of the form; empty if none is chosen. A deleted record keeps its title in the approval. */
export function entryTitle(ctx: Context, { field, recordId, before, values }: RecordEntry) {
  if (!recordId) return ''
  const code = recordCodeOf(field)
  const title = moduleOf(code)?.title ?? ''
  return titlesOf(ctx)(code === COLLEAGUES ? 'user' : code, recordId) || String(before[title] ?? values[title] ?? '')
}

/** Returns the fields of a record of the form that the approval shows or changes. */
export function fieldsBelow(field: FormField) {
  const fields = recordKindOf(field).fields(field)
  if (!savesRecord(field)) return fields.filter(({ formCode }) => field.showFields?.includes(formCode))
  return field.editFields?.length ? fields.filter(({ fieldId }) => field.editFields!.includes(String(fieldId))) : fields
}

/** Returns an entry without posted values. If `id` names a record, it has the values of that record. */
export function newEntry(ctx: Context, answerId: string, field: FormField, id: unknown): RecordEntry {
  const { id: recordId = '' as const, values = {} } = id && !same(id, 0) ? recordKindOf(field).read(ctx, field, id) : {}
  return { answerId, field, recordId, before: values, values, files: [] }
}

type RightOn = (key: string) => FieldRight
/** Returns the fields of a record of the form that the user may write. */
export const openFields = (field: FormField, rightOn: RightOn): FieldConf[] =>
  fieldsBelow(field).filter(({ fieldId }) => rightOn(fieldId + field.id) === 'W')

/** Applies posted values to a record of the form; fields that the user may not write keep their values. */
export function withPostedData(ctx: Context, entry: RecordEntry, { data }: Input, rightOn: RightOn): RecordEntry {
  const { field } = entry
  return {
    ...entry,
    ...recordKindOf(field).parse(ctx, entry, (data ?? {}) as Input, openFields(field, rightOn)),
  }
}

/** Returns the first required field that the user can fill in, but that is empty. */
export const missingField = ({ field, values, files }: RecordEntry, rightOn: RightOn) =>
  openFields(field, rightOn).find(
    (each) =>
      same(each.ifRequired, 1) &&
      isBlank(values[each.formCode]) &&
      !(isFileField(each) && files.some(({ fieldCode }) => fieldCode === each.formCode)),
  )

const changedValues = (values: Input, old: Input) =>
  Object.fromEntries(
    Object.entries(values).filter(([code, value]) => JSON.stringify(value) !== JSON.stringify(old[code])),
  )

/** Several approvals may want to create the same record. Contacts may share a name. */
function needFreeTitle(ctx: Context, { field, recordId, values }: RecordEntry) {
  const code = recordCodeOf(field)
  const title = String(values[moduleOf(code)?.title ?? ''] ?? '')
  if (code !== CONTACTS && isTitleTaken(ctx, code, title, recordId)) refuse('提交失败，此业务的标题/名称已在列表中存在')
}

/** Creates or changes the records for which `isDue` is true. */
export function writeRecords(ctx: Context, all: RecordEntry[], isDue: (field: FormField) => boolean): RecordEntry[] {
  let customerId = all.find(({ field, recordId }) => recordCodeOf(field) === CUSTOMERS && recordId)?.recordId ?? ''
  return all.map((entry) => {
    const { field, recordId, values, before, files } = entry
    // Some templates hide a record from everybody who could choose it or fill it in.
    const isBare = Object.values(values).every(isBlank) && !files.length
    const isMissing = !recordId && (field.mode === 'EDIT' || isBare)
    if (!savesRecord(field) || !isDue(field) || isMissing) return entry
    if (field.mode === 'EDIT') {
      // Only the approval's changes are written, so that other users' changes to the record are kept.
      recordKindOf(field).change(
        ctx,
        entry,
        changedValues(values, before),
        files.map((file) => ({ ...file, id: undefined })),
      )
      return entry
    }
    needFreeTitle(ctx, entry)
    if (recordId) {
      const { changedFiles = [], ...kept } = entry
      return { ...kept, files: recordKindOf(field).change(ctx, kept, values, changedFiles) }
    }
    const { id, files: added } = recordKindOf(field).add(ctx, entry, customerId)
    if (recordCodeOf(field) === CUSTOMERS) customerId = id
    return { ...entry, recordId: id, files: added }
  })
}

/** Applies changes of the form to the records that were created at the launch. */
export const updateCreatedRecords = (ctx: Context, before: RecordEntry[], after: RecordEntry[]) =>
  after.map(({ changedFiles = [], ...entry }) => {
    const old = before.find(({ answerId }) => answerId === entry.answerId)
    const changed = old ? changedValues(entry.values, old.values) : {}
    const isCreated = entry.field.addCondition && entry.recordId
    if (!isCreated || !(changedFiles.length + Object.keys(changed).length)) return entry
    return { ...entry, files: recordKindOf(entry.field).change(ctx, entry, changed, changedFiles) }
  })
