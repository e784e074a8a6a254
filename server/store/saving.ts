/*
 * Turns a posted form into a new record or into changes to a stored one. Both paths compare the
 * posted values with the old ones, check the user's rights, parse what differs and look for a
 * dependent field that no longer fits. Files follow their own path, because they are added and
 * removed rather than compared. The table and the record are written after these checks, through
 * `edit` and the table's own methods, so that a surrounding transaction can undo the work.
 */
import { isFormField, rightsOn, type FieldConf } from '@/shared/fieldConf'
import { same } from '@/shared/codes'
import type { Context, Input } from './area'
import { postedAttachments, toStoredFile } from './attachments'
import { isFileField } from './fields'
import { linkableTitles, titlesOf, valuesOf, type RecordModule } from './module'
import { refuse } from './outcome'
import type { New, Stored, StoredFile } from './table'
import { edit } from './transaction'
import { parseValue, showText, type Titles, type Value } from './values'

/**
 * System fields are left out of posted values, whatever the form sends for them.
 */
const isSystem = ({ ifSystem }: FieldConf) => same(ifSystem, 1)
const isRequired = (field: FieldConf) => same(field.ifRequired, 1) && isFormField(field)

/** Returns the posted values that differ from the record's, checked and ready to store. */
function changedValues<R extends Stored>(
  module: RecordModule<R>,
  ctx: Context,
  before: object,
  posted: Input,
  titles: Titles,
) {
  // Unchanged values are dropped before the rights are checked. A form may therefore post back a
  // field that its user may not fill, as long as the value is still the old one.
  const values = module.fields.flatMap((field) => {
    const old = valuesOf(before)[field.formCode] ?? ''
    const given = posted[field.formCode]
    // A field that is not posted keeps its value, while a posted null counts as empty.
    if (given === undefined || isSystem(field) || isFileField(field) || same(given ?? '', old)) return []
    if (!rightsOn(field, ctx.user.id).mayFill) refuse(`您没有修改${field.fieldName}的权限`)
    const value = parseValue(given, field, titles)
    // This catches a required field being emptied. In a new record an empty value equals the old
    // one and is dropped above, so `addRecord` checks for missing values itself.
    if (value === '' && isRequired(field)) refuse(`${field.fieldName}不能为空`)
    // Parsing can turn a different input into the value already stored, hence the second
    // comparison.
    return same(value, old) ? [] : [{ field, old, value }]
  })
  // The fallback applies to the entry and not to its value, so a field that was just emptied gives
  // '' and not its old value.
  const current = (code: string) =>
    (values.find(({ field }) => field.formCode === code) ?? { value: valuesOf(before)[code] }).value
  const field = strayField(module, ctx, current, (code) => values.some(({ field }) => field.formCode === code))
  // The added entry cannot duplicate one in `values`, since `strayField` refuses a field that was
  // changed.
  return field ? [...values, { field, old: current(field.formCode)!, value: '' }] : values
}

/**
 * Returns the field to clear because its record does not belong to the chosen one any more: a contact of the previous
 * customer. Refuses one that the user has just chosen.
 */
export function strayField<R extends Stored>(
  module: RecordModule<R> | undefined,
  ctx: Context,
  valueOf: (code: string) => Value | undefined,
  isChanged: (code: string) => boolean,
) {
  if (!module?.dependentField) return
  const { key, owner, isValid } = module.dependentField
  const [value, ownerId] = [valueOf(key), valueOf(owner)]
  // Without a value or an owner there is nothing that could conflict.
  if (!value || !ownerId || isValid(ctx, value, ownerId)) return
  const field = module.fields.find(({ formCode }) => formCode === key)!
  // Say contact 5 belongs to customer 1 and the form chooses customer 2. If the contact was not
  // changed, its field is returned to be cleared; if contact 7 was chosen as well and does not
  // belong to customer 2, the request is refused.
  return isChanged(key) ? refuse(`${field.fieldName}不属于所选的客户，请重新选择`) : field
}

const fieldOf = <R extends Stored>(module: RecordModule<R>, { fieldCode }: StoredFile) =>
  module.fields.find((field) => field.formCode === fieldCode)

function needFieldRights<R extends Stored>(module: RecordModule<R>, { user }: Context, files: StoredFile[]) {
  // Stops at the first forbidden field, whose name goes into the message.
  const forbidden = files
    .map((file) => fieldOf(module, file))
    .find((field) => field && !rightsOn(field, user.id).mayFill)
  if (forbidden) refuse(`您没有修改${forbidden.fieldName}的权限`)
}

const toStoredFiles = <R extends Stored>(module: RecordModule<R>, ctx: Context, files: StoredFile[]) =>
  files.map((file) => toStoredFile(file, ctx, fieldOf(module, file)))

/** Creates a record from a posted form. `titles` looks up the records that can be linked. */
export function addRecord<R extends Stored>(module: RecordModule<R>, ctx: Context, titles = linkableTitles(ctx)): R {
  const { world, user, input } = ctx
  // Starting from '' gives fields that were not posted a defined value, which the check for
  // missing ones below relies on.
  const values: Record<string, Value> = Object.fromEntries(
    module.fields.filter((field) => !isSystem(field) && !isFileField(field)).map(({ formCode }) => [formCode, '']),
  )
  for (const { field, value } of changedValues(module, ctx, values, input, titles)) values[field.formCode] = value
  // Runs before the check for missing values, so a required field may be filled in here.
  Object.assign(values, module.complete?.(values as Partial<R>, ctx))
  // When a record is copied, the form posts the files of the original.
  const files = postedAttachments(input.bizAttachmentVoList)
  needFieldRights(module, ctx, files)
  // A required field that the user may not fill is not demanded, as they could not supply it. A
  // file field needs at least one posted file.
  const missing = module.fields.find(
    (field) =>
      isRequired(field) &&
      rightsOn(field, user.id).mayFill &&
      (isFileField(field)
        ? !files.some(({ fieldCode }) => fieldCode === field.formCode)
        : values[field.formCode] === ''),
  )
  if (missing) refuse(`${missing.fieldName}不能为空`)
  // The properties after `values` win over values of the same name.
  const record = world.table(module).add({
    ...values,
    accKey: user.accKey,
    createUser: user.id,
    createTime: world.now(),
    bizAttachmentList: toStoredFiles(module, ctx, files),
  } as unknown as New<R>)
  // By now the record has its id and can be found in the table.
  module.afterAdd?.(record, ctx)
  return record
}

/** Saves the posted values and logs the changes. */
export function changeRecord<R extends Stored>(
  module: RecordModule<R>,
  ctx: Context,
  record: R,
  posted: Input,
  linkable = linkableTitles(ctx),
) {
  const { world, user } = ctx
  // `titles` words the change log, whereas `linkable` is for parsing what was posted.
  const titles = titlesOf(ctx)
  const values = changedValues(module, ctx, record, posted, linkable)
  // A posted file with an id is deleted, one without is added.
  const files = postedAttachments(posted.bizAttachmentVoList)
  const added = files.filter(({ id }) => !id)
  // Looks through the record's own files, so a posted id that is not among them removes nothing.
  const removed = record.bizAttachmentList.filter(({ id }) => files.some((file) => same(file.id, id)))
  needFieldRights(module, ctx, [...added, ...removed])
  const kept = toStoredFiles(module, ctx, added)
  // `edit` has to come before the direct writes to the record below, so that they can be undone
  // too. Posted values are written later and win over those from `completeChange`.
  Object.assign(edit(record), module.completeChange?.(posted, ctx))

  // A copy, so the record's own log stays as it is until the last statement replaces it.
  const changes = [...record.changes]
  // Logs nothing for a file whose field the module does not have.
  const logChange = (field: FieldConf | undefined, beforeValue: string, afterValue: string) =>
    field &&
    changes.push({
      formCode: field.formCode,
      fieldName: field.fieldName,
      createUser: user.id,
      createTime: world.now(),
      beforeValue,
      afterValue,
    })
  for (const { field, old, value } of values) {
    logChange(field, showText(old, field, titles), showText(value, field, titles))
    valuesOf(record)[field.formCode] = value
  }
  for (const file of removed) logChange(fieldOf(module, file), file.dicValue, '')
  for (const file of kept) logChange(fieldOf(module, file), '', file.dicValue)
  world.table(module).setFiles(record, [...record.bizAttachmentList.filter((file) => !removed.includes(file)), ...kept])
  Object.assign(record, { changes, updateUser: user.id, updateTime: world.now() })
}
