/** Holds the forms that approvals are launched and changed with to their shape. Servers differ in what they do with a wrong one. */
import { HAS_FILES } from '@/shared/approvals'
import { REPLY_CODE } from '@/shared/codes'
import { FIELD_TYPE, GROUP_TYPE, rightsOn, type FieldConf } from '@/shared/fieldConf'
import { CONTACTS, WORKFLOWS } from '@/shared/modules'
import type { FormField } from '../data/approvalFields'
import type { Template } from '../data/approvalForms'
import { fieldsBelow, isSuite } from '../data/approvalRecords'
import type { Context, Input } from '../store/area'
import { isFileField } from '../store/fields'
import { Refusal } from '../store/outcome'

type Check = (value: unknown) => boolean

const text: Check = (value) => typeof value === 'string'
const id: Check = (value) => text(value) && value !== ''
const number: Check = (value) => typeof value === 'number'
const list: Check = Array.isArray
const record: Check = (value) => typeof value === 'object' && value !== null && !Array.isArray(value)
const anything: Check = (value) => value !== undefined
const is =
  (...allowed: unknown[]): Check =>
  (value) =>
    allowed.includes(value)
const either =
  (...checks: Check[]): Check =>
  (value) =>
    checks.some((check) => check(value))
const optional = (check: Check) => either(is(undefined), check)

function refuseFormat(place: string): never {
  throw new Refusal(`请求格式有误：${place}`, REPLY_CODE.invalid)
}

/** Each key has to be there and in order. Others are refused, unless `more` holds them. */
function checkKeys(place: string, value: unknown, keys: Record<string, Check>, more?: Check) {
  if (!record(value)) refuseFormat(place)
  const values = value as Input
  for (const [key, check] of Object.entries(keys)) if (!check(values[key])) refuseFormat(`${place}.${key}`)
  for (const [key, value] of Object.entries(values))
    if (!(key in keys) && !more?.(value)) refuseFormat(`${place}.${key}`)
}

const isLink = ({ type }: FormField) => type === FIELD_TYPE.link
const isFiles = ({ type }: FormField) => isFileField({ fieldType: type })

/** What the answer to a field looks like. Below a question, files stand at their field. */
function answerCheck(field: FormField, parent?: FormField): Check {
  if (isFiles(field)) return parent?.type === FIELD_TYPE.answer ? list : is('', HAS_FILES)
  if (field.type === FIELD_TYPE.number) return either(is(''), field.precision ? text : either(text, number))
  return field.type === FIELD_TYPE.answer ? is('', '0', '1') : text
}

const ANSWERS = { condition: record, conditionObj: record, bizAttachmentVoList: list, businessData: list }

/** Rows that were added have fields of their own. */
const ADDED = either(text, number)

export function checkLaunch({ user }: Context, { fields, asksDept, steps }: Template, input: Input) {
  checkKeys('saveApproval', input, {
    ...ANSWERS,
    modelId: id,
    source: is('CUSTOMER', 'WORKFLOW'),
    flows: list,
    ...(asksDept && { initiatorDeptId: text }),
  })
  const parentOf = ({ parentId }: FormField) => fields.find((field) => field.id === parentId)
  const isInRows = (field: FormField) => parentOf(field)?.type === GROUP_TYPE.rows
  checkKeys(
    'condition',
    input.condition,
    Object.fromEntries(
      fields
        .filter((field) => !(isSuite(field) && isInRows(field)))
        // Links are named once a record is chosen.
        .map((field) => [field.id, isLink(field) ? optional(text) : answerCheck(field, parentOf(field))]),
    ),
    ADDED,
  )
  checkKeys('conditionObj', input.conditionObj, {}, ADDED)
  const entries = input.businessData as Input[]
  for (const field of fields.filter((each) => isLink(each) || isSuite(each))) {
    const own = entries.filter(({ fieldId }) => String(fieldId).split('_')[0] === field.id)
    if (!own.length) refuseFormat(`businessData: ${field.label}`)
    own.forEach((entry, row) =>
      checkKeys(`businessData.${field.label}`, entry, entryChecks(field, isInRows(field), row)),
    )
    const isAsked = (within: FieldConf) =>
      steps[0].rights.get(within.fieldId + field.id) === 'W' && rightsOn(within, user.id).mayFill
    own.forEach(({ data }) => checkValues(field, data as Input, isAsked))
  }
  for (const node of input.flows as Input[])
    checkKeys('flows', node, { id, approvalOrder: text, users: list }, () => true)
}

/** The entry of a carried record, by what the approval does with it. */
function entryChecks(field: FormField, isInRow: boolean, row: number): Record<string, Check> {
  const { type, businessCode, mode, addCondition } = field
  const common = { fieldId: id, data: record }
  if (isLink(field)) {
    const chosen = businessCode === CONTACTS ? optional(id) : either(id, is(row ? 0 : null))
    const project = businessCode === WORKFLOWS && { fields: record }
    return { ...common, businessCode: is(FIELD_TYPE.link), businessId: chosen, ...project }
  }
  const condition = addCondition && { addCondition: is(1) }
  if (type === WORKFLOWS) {
    const changed = mode === 'EDIT' && { mode: is(mode), businessId: id, businessFields: record }
    return {
      ...common,
      ...condition,
      ...changed,
      businessCode: is(type),
      businessName: text,
      usedWrokflowId: optional(anything),
      fields: record,
    }
  }
  return {
    ...common,
    ...condition,
    businessCode: is(type),
    ...(!isInRow && { businessFields: record }),
    ...(mode === 'EDIT' && { businessId: id, businessName: text }),
  }
}

/** What the record is to say: of a module the values by their codes, of a project the answers with its names. */
function checkValues(field: FormField, data: Input, isAsked: (within: FieldConf) => boolean) {
  const place = `businessData.${field.label}.data`
  if (isLink(field)) return checkKeys(place, data, { bizAttachmentVoList: list, [`${field.id}Name`]: text }, anything)
  if (field.type === WORKFLOWS) {
    // A project must not lose its name.
    const name = field.mode === 'EDIT' ? id : text
    const names = { workflowName: name, workflowTitleName: name }
    checkKeys(place, data, { ...names, data: record, ...(field.mode === 'EDIT' && { id }) }, anything)
    return checkKeys(`${place}.data`, data.data, { ...names, bizAttachmentVoList: list }, anything)
  }
  const required = field.mode === 'ADD' ? fieldsBelow(field).filter((each) => !isFileField(each) && isAsked(each)) : []
  const values = Object.fromEntries(required.map(({ formCode }) => [formCode, either(text, number)]))
  checkKeys(place, data, { bizAttachmentVoList: list, ...values }, either(text, number, list))
}

/** Changes name each record as the approval knows it. */
export function checkChange(input: Input) {
  checkKeys('updateApproval', input, { ...ANSWERS, modelId: id })
  for (const entry of input.businessData as Input[])
    checkKeys('businessData', entry, { fieldId: id, configFieldId: id, businessCode: id, data: record }, anything)
}
