/** The records of other modules that an approval carries: linked ones, those it changes and those it makes. */
import type { BizAttachment } from '@/shared/attachments'
import { same } from '@/shared/codes'
import { rightsOn, type FieldConf } from '@/shared/fieldConf'
import { COLLEAGUES, CONTACTS, CUSTOMERS } from '@/shared/modules'
import type { Ask, Input } from '../store/area'
import { keepAttachment, postedAttachments } from '../store/attachments'
import { columns, holdsFiles, text } from '../store/fields'
import { moduleOf, titlesOf, valuesOf, type Module } from '../store/module'
import { refuse } from '../store/outcome'
import { recordsOf } from '../store/records'
import { add, change } from '../store/saving'
import type { Stored } from '../store/table'
import { keepValue, showText, type Value } from '../store/values'
import type { Right } from './approvalFlow'
import type { FormField } from './approvalForms'

export interface Carried {
  /** The answer that it belongs to. */
  answerId: string
  field: FormField
  /** Empty while the record is still to be made. */
  recordId: number | ''
  /** As the record stood, and as it is to become, by `formCode`. */
  before: Record<string, Value>
  values: Record<string, Value>
  files: BizAttachment[]
  /** Of a record that is there already, only what changes is posted: files with an id are to go, those without are new. */
  changedFiles?: BizAttachment[]
}

export const codeOf = ({ businessCode, type }: FormField) => businessCode ?? type
export const isSuite = ({ mode }: FormField) => !!mode

/** Colleagues have no configuration: these are all that an approval shows of them. */
export const colleagueFields = columns(COLLEAGUES, [['roleName', '角色'], ['deptNames', '部门'], ['phone', '手机号'], ['email', '邮箱']]
  .map(([code, name], i) => text(code, name, { fieldId: String(10171001 + i) })))

/** What people call a carried record; empty while there is none. */
export const titleOf = (ask: Ask, { field, recordId }: Carried) =>
  (recordId ? titlesOf(ask)(codeOf(field) === COLLEAGUES ? 'user' : codeOf(field), recordId) : '')

const moduleIn = (field: FormField): Module<Stored> => moduleOf(codeOf(field)) ?? refuse('没有这个业务模块')

/** The fields of a carried record that the approval shows or writes. */
export function fieldsBelow(field: FormField): FieldConf[] {
  const { fields } = codeOf(field) === COLLEAGUES ? { fields: colleagueFields } : moduleIn(field)
  if (!isSuite(field)) return fields.filter(({ formCode }) => field.showFields?.includes(formCode))
  const offered = fields.filter(({ ifEnabled, isAllowCustom }) => same(ifEnabled, 1) && same(isAllowCustom, 1))
  return field.editFields?.length ? offered.filter(({ fieldId }) => field.editFields!.includes(String(fieldId))) : offered
}

/** A record that somebody chose, as it stands. */
export function chosen(ask: Ask, answerId: string, field: FormField, id: unknown): Carried {
  const empty = { answerId, field, recordId: '' as const, before: {}, values: {}, files: [] }
  if (!id || same(id, 0)) return empty
  const code = codeOf(field)
  if (code === COLLEAGUES) {
    const { id: recordId, roleName, phone, email, deptIds } = ask.world.colleagues(ask.user).find((each) => same(each.id, id)) ?? refuse('未找到该用户')
    const deptNames = ask.world.depts.filter((dept) => deptIds.includes(dept.id)).map(({ deptName }) => deptName).join()
    return { ...empty, recordId, values: { roleName, deptNames, phone, email } }
  }
  const record = recordsOf(ask, code).one(id)
  const before = Object.fromEntries(fieldsBelow(field).filter((each) => !holdsFiles(each)).map(({ formCode }) => [formCode, valuesOf(record)[formCode] ?? '']))
  return { ...empty, recordId: record.id, before, values: before }
}

/**
 * A carried record with what was posted for it. What the step may not write stays; so does what the person may not fill in
 * in the record itself.
 */
export function written(ask: Ask, carried: Carried, posted: Input, rightOn: (key: string) => Right): Carried {
  const { field, files } = carried
  const titles = titlesOf(ask)
  const data = (posted.data ?? {}) as Input
  const open = fieldsBelow(field).filter(({ fieldId }) => rightOn(fieldId + field.id) === 'W')
  const values = { ...carried.values }
  for (const each of open) {
    const { formCode, fieldName } = each
    const given = data[formCode]
    const old = values[formCode] ?? ''
    if (given === undefined || holdsFiles(each) || same(given ?? '', old) || same(given, showText(old, each, titles))) continue
    const { isSeen, mayFill } = rightsOn(each, ask.user.id)
    if (!mayFill) {
      if (isSeen) refuse(`您没有修改${fieldName}的权限`)
      continue
    }
    values[formCode] = keepValue(given, each, titles)
  }
  const given = data.bizAttachmentVoList === undefined ? files : postedAttachments(data.bizAttachmentVoList)
  const isOpen = ({ fieldCode }: BizAttachment) => open.some(({ formCode }) => formCode === fieldCode)
  const isKept = ({ id }: BizAttachment) => files.some((file) => same(file.id, id))
  if (field.addCondition && carried.recordId) return { ...carried, values, changedFiles: given === files ? [] : given.filter(isOpen) }
  return {
    ...carried,
    values,
    files: [
      ...files.filter((file) => !isOpen(file) || given.some(({ id }) => same(id, file.id))),
      ...given.filter((file) => isOpen(file) && !isKept(file)).map((file) => keepAttachment(file, ask, open.find(({ formCode }) => formCode === file.fieldCode))),
    ],
  }
}

/** The first field that has to be filled in, can be, and is not. */
export const missingIn = ({ field, values, files }: Carried, rightOn: (key: string) => Right) => fieldsBelow(field).find((each) =>
  same(each.ifRequired, 1) && rightOn(each.fieldId + field.id) === 'W'
  && (holdsFiles(each) ? !files.some(({ fieldCode }) => fieldCode === each.formCode) : (values[each.formCode] ?? '') === ''))

/** Who may fill in what was settled when it was written into the approval. */
const settled = (module: Module<Stored>) => ({ ...module, fields: module.fields.map((field) => ({ ...field, confAccountFieldAuthorityList: null })) })

/**
 * Makes and changes the records that are due, by the rules of their modules. Either all of it is done, or nothing. New
 * contacts belong to the customer that came with them.
 */
export function writeRecords(ask: Ask, all: Carried[], isDue: (field: FormField) => boolean): Carried[] {
  const undo: (() => void)[] = []
  let customer = all.find(({ field, recordId }) => codeOf(field) === CUSTOMERS && recordId)?.recordId
  try {
    return all.map((carried) => {
      const { field, recordId, before, values, files } = carried
      if (!isSuite(field) || !isDue(field)) return carried
      const module = moduleIn(field)
      const table = ask.world.table(module)
      if (field.mode === 'ADD') {
        const company = codeOf(field) === CONTACTS && { businessCode: CUSTOMERS, businessId: customer }
        const record = add(settled(module), { ...ask, input: { ...values, ...company, bizAttachmentVoList: files } }, titlesOf(ask))
        undo.push(() => table.remove(record))
        if (codeOf(field) === CUSTOMERS) customer = record.id
        return { ...carried, recordId: record.id, files: record.bizAttachmentList }
      }
      const record = table.find(recordId) ?? refuse(`${field.label}不存在或已被删除`)
      const old = { ...record, changes: [...record.changes], bizAttachmentList: [...record.bizAttachmentList] }
      undo.push(() => Object.assign(record, old))
      // Only what the approval changed: others may have worked on the record meanwhile.
      change(settled(module), ask, record, { ...newIn(values, before), bizAttachmentVoList: files.map((file) => ({ ...file, id: undefined })) }, titlesOf(ask))
      return carried
    })
  } catch (error) {
    undo.reverse().forEach((back) => back())
    throw error
  }
}

const newIn = (values: Carried['values'], old: Carried['values']) => Object.fromEntries(Object.entries(values).filter(([code, value]) => !same(value, old[code])))

/** Records that were made when the approval was launched follow its changes at once. */
export const keepUp = (ask: Ask, before: Carried[], after: Carried[]) => after.map(({ changedFiles, ...carried }) => {
  const { answerId, field, recordId, values } = carried
  const record = changedFiles && ask.world.table(moduleIn(field)).find(recordId)
  if (!record) return carried
  const old = before.find((each) => each.answerId === answerId)!
  change(settled(moduleIn(field)), ask, record, { ...newIn(values, old.values), bizAttachmentVoList: changedFiles }, titlesOf(ask))
  return { ...carried, files: record.bizAttachmentList }
})
