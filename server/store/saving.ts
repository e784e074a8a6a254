import { rightsOn, type FieldConf } from '@/shared/fieldConf'
import { same } from '@/shared/codes'
import type { Ask, Input } from './area'
import { keepAttachment, postedAttachments } from './attachments'
import { holdsFiles } from './fields'
import { titlesOf, valuesOf, type Module } from './module'
import { refuse } from './outcome'
import type { New, Stored } from './table'
import { keepValue, showText, type Value } from './values'

const isSystem = ({ ifSystem }: FieldConf) => same(ifSystem, 1)
const isRequired = ({ ifRequired, isAllowCustom }: FieldConf) => same(ifRequired, 1) && same(isAllowCustom, 1)

/** The posted values that are new to the record, as they will be kept. */
function newValues<R extends Stored>(module: Module<R>, ask: Ask, before: object, posted: Input) {
  const titles = titlesOf(ask)
  return module.fields.flatMap((field) => {
    const old = valuesOf(before)[field.formCode] ?? ''
    const given = posted[field.formCode]
    if (given === undefined || isSystem(field) || holdsFiles(field) || same(given ?? '', old)) return []
    if (!rightsOn(field, ask.user.id).mayFill) refuse(`您没有修改${field.fieldName}的权限`)
    const value = keepValue(given, field, titles)
    if (value === '' && isRequired(field)) refuse(`${field.fieldName}不能为空`)
    return same(value, old) ? [] : [{ field, old, value }]
  })
}

/** A new record, made of what a form posted. */
export function add<R extends Stored>(module: Module<R>, ask: Ask): R {
  const { world, user, input } = ask
  const values: Record<string, Value> = Object.fromEntries(module.fields.filter((field) => !isSystem(field) && !holdsFiles(field)).map(({ formCode }) => [formCode, '']))
  for (const { field, value } of newValues(module, ask, values, input)) values[field.formCode] = value
  Object.assign(values, module.complete?.(values as Partial<R>, ask))
  // A copy brings the files of the record it was made from.
  const files = postedAttachments(input.bizAttachmentVoList)
  const missing = module.fields.find((field) => isRequired(field)
    && (holdsFiles(field) ? !files.some(({ fieldCode }) => fieldCode === field.formCode) : values[field.formCode] === ''))
  if (missing) refuse(`${missing.fieldName}不能为空`)

  const record = world.table(module).add({ ...values, accKey: user.accKey, createUser: user.id, createTime: world.now() } as unknown as New<R>)
  record.bizAttachmentList = files.map((file) => keepAttachment(file, { businessCode: module.code, businessId: record.id }, ask, fieldOf(module, file)))
  return record
}

const fieldOf = <R extends Stored>(module: Module<R>, { fieldCode }: { fieldCode?: string }) =>
  module.fields.find((field) => field.formCode === fieldCode)

/** Gives a record the posted values, and keeps in mind what changed. */
export function change<R extends Stored>(module: Module<R>, ask: Ask, record: R, posted: Input) {
  const { world, user } = ask
  const titles = titlesOf(ask)
  const files = postedAttachments(posted.bizAttachmentVoList).map((file) => ({ file, field: fieldOf(module, file) }))
  const closed = files.find(({ field }) => field && !rightsOn(field, user.id).mayFill)
  if (closed) refuse(`您没有修改${closed.field!.fieldName}的权限`)

  const note = (field: FieldConf | undefined, beforeValue: string, afterValue: string) => field && record.changes.push({
    formCode: field.formCode, fieldName: field.fieldName, createUser: user.id, createTime: world.now(), beforeValue, afterValue,
  })
  for (const { field, old, value } of newValues(module, ask, record, posted)) {
    note(field, showText(old, field, titles), showText(value, field, titles))
    valuesOf(record)[field.formCode] = value
  }
  for (const { file, field } of files) {
    // A file with an id is one to take away, a file without one is new.
    const gone = file.id && record.bizAttachmentList.find(({ id }) => same(id, file.id))
    if (gone) {
      record.bizAttachmentList.splice(record.bizAttachmentList.indexOf(gone), 1)
      note(field, gone.dicValue, '')
    } else if (!file.id) {
      record.bizAttachmentList.push(keepAttachment(file, { businessCode: module.code, businessId: record.id }, ask, field))
      note(field, '', file.dicValue)
    }
  }
  record.updateUser = user.id
  record.updateTime = world.now()
}
