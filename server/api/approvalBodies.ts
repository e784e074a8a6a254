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

function wrong(place: string): never {
  throw new Refusal(`请求格式有误：${place}`, REPLY_CODE.invalid)
}

/** Each key has to be there and in order. Others are refused, unless `more` holds them. */
function hold(place: string, value: unknown, keys: Record<string, Check>, more?: Check) {
  if (!record(value)) wrong(place)
  const held = value as Input
  for (const [key, check] of Object.entries(keys)) if (!check(held[key])) wrong(`${place}.${key}`)
  for (const [key, value] of Object.entries(held)) if (!(key in keys) && !more?.(value)) wrong(`${place}.${key}`)
}

const isLink = ({ type }: FormField) => type === FIELD_TYPE.link
const isFiles = ({ type }: FormField) => isFileField({ fieldType: type })

/** What the answer to a field looks like. Below a question, files stand at their field. */
function answerTo(field: FormField, parent?: FormField): Check {
  if (isFiles(field)) return parent?.type === FIELD_TYPE.answer ? list : is('', HAS_FILES)
  if (field.type === FIELD_TYPE.number) return either(is(''), field.precision ? text : either(text, number))
  return field.type === FIELD_TYPE.answer ? is('', '0', '1') : text
}

const ANSWERS = { condition: record, conditionObj: record, bizAttachmentVoList: list, businessData: list }

/** Rows that were added have fields of their own. */
const ADDED = either(text, number)

export function holdLaunch({ user }: Context, { fields, asksDept, steps }: Template, input: Input) {
  hold('saveApproval', input, {
    ...ANSWERS,
    modelId: id,
    source: is('CUSTOMER', 'WORKFLOW'),
    flows: list,
    ...(asksDept && { initiatorDeptId: text }),
  })
  const parentOf = ({ parentId }: FormField) => fields.find((field) => field.id === parentId)
  const isInRows = (field: FormField) => parentOf(field)?.type === GROUP_TYPE.rows
  hold(
    'condition',
    input.condition,
    Object.fromEntries(
      fields
        .filter((field) => !(isSuite(field) && isInRows(field)))
        // Links are named once a record is chosen.
        .map((field) => [field.id, isLink(field) ? optional(text) : answerTo(field, parentOf(field))]),
    ),
    ADDED,
  )
  hold('conditionObj', input.conditionObj, {}, ADDED)
  const entries = input.businessData as Input[]
  for (const field of fields.filter((each) => isLink(each) || isSuite(each))) {
    const own = entries.filter(({ fieldId }) => String(fieldId).split('_')[0] === field.id)
    if (!own.length) wrong(`businessData: ${field.label}`)
    own.forEach((entry, row) => hold(`businessData.${field.label}`, entry, entryFor(field, isInRows(field), row)))
    const isAsked = (within: FieldConf) =>
      steps[0].rights.get(within.fieldId + field.id) === 'W' && rightsOn(within, user.id).mayFill
    own.forEach(({ data }) => holdValues(field, data as Input, isAsked))
  }
  for (const node of input.flows as Input[]) hold('flows', node, { id, approvalOrder: text, users: list }, () => true)
}

/** The entry of a carried record, by what the approval does with it. */
function entryFor(field: FormField, isInRow: boolean, row: number): Record<string, Check> {
  const { type, businessCode, mode, addCondition } = field
  const common = { fieldId: id, data: record }
  if (isLink(field)) {
    const chosen = businessCode === CONTACTS ? optional(id) : either(id, is(row ? 0 : null))
    const project = businessCode === WORKFLOWS && { fields: record }
    return { ...common, businessCode: is(FIELD_TYPE.link), businessId: chosen, ...project }
  }
  const made = addCondition && { addCondition: is(1) }
  if (type === WORKFLOWS) {
    const changed = mode === 'EDIT' && { mode: is(mode), businessId: id, businessFields: record }
    return {
      ...common,
      ...made,
      ...changed,
      businessCode: is(type),
      businessName: text,
      usedWrokflowId: optional(anything),
      fields: record,
    }
  }
  return {
    ...common,
    ...made,
    businessCode: is(type),
    ...(!isInRow && { businessFields: record }),
    ...(mode === 'EDIT' && { businessId: id, businessName: text }),
  }
}

/** What the record is to say: of a module the values by their codes, of a project the answers with its names. */
function holdValues(field: FormField, data: Input, isAsked: (within: FieldConf) => boolean) {
  const place = `businessData.${field.label}.data`
  if (isLink(field)) return hold(place, data, { bizAttachmentVoList: list, [`${field.id}Name`]: text }, anything)
  if (field.type === WORKFLOWS) {
    // A project must not lose its name.
    const name = field.mode === 'EDIT' ? id : text
    const names = { workflowName: name, workflowTitleName: name }
    hold(place, data, { ...names, data: record, ...(field.mode === 'EDIT' && { id }) }, anything)
    return hold(`${place}.data`, data.data, { ...names, bizAttachmentVoList: list }, anything)
  }
  const asked = field.mode === 'ADD' ? fieldsBelow(field).filter((each) => !isFileField(each) && isAsked(each)) : []
  const values = Object.fromEntries(asked.map(({ formCode }) => [formCode, either(text, number)]))
  hold(place, data, { bizAttachmentVoList: list, ...values }, either(text, number, list))
}

/** Changes name each record as the approval knows it. */
export function holdChange(input: Input) {
  hold('updateApproval', input, { ...ANSWERS, modelId: id })
  for (const entry of input.businessData as Input[])
    hold('businessData', entry, { fieldId: id, configFieldId: id, businessCode: id, data: record }, anything)
}
