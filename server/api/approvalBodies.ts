/**
 * Checks the format of the requests that launch and change approvals. Servers react differently to malformed ones, so
 * the sample back-end refuses them.
 */
import { HAS_FILES } from '@/shared/approvals'
import { REPLY_CODE } from '@/shared/codes'
import { FIELD_TYPE, GROUP_TYPE, rightsOn, type FieldConf } from '@/shared/fieldConf'
import { CONTACTS, WORKFLOWS } from '@/shared/modules'
import { takesFiles } from '../data/approvalAnswers'
import type { FormField } from '../data/approvalFields'
import type { Template } from '../data/approvalForms'
import { fieldsBelow, savesRecord } from '../data/approvalRecords'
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

/** Refuses a record in which a key is missing or has an invalid value, or whose other keys fail the check `more`. */
function checkKeys(place: string, value: unknown, keys: Record<string, Check>, more?: Check) {
  if (!record(value)) refuseFormat(place)
  const values = value as Input
  for (const [key, check] of Object.entries(keys)) if (!check(values[key])) refuseFormat(`${place}.${key}`)
  for (const [key, value] of Object.entries(values))
    if (!(key in keys) && !more?.(value)) refuseFormat(`${place}.${key}`)
}

const isLink = ({ type }: FormField) => type === FIELD_TYPE.link

/**
 * Returns the check for the answer to a field. Answers contain files only below a question; elsewhere, they say whether
 * there are any.
 */
function answerCheck(field: FormField, parent?: FormField): Check {
  if (takesFiles(field)) return parent?.type === FIELD_TYPE.answer ? list : is('', HAS_FILES)
  if (field.type === FIELD_TYPE.number) return either(is(''), field.precision ? text : either(text, number))
  return field.type === FIELD_TYPE.answer ? is('', '0', '1') : text
}

const ANSWERS = { condition: record, conditionObj: record, bizAttachmentVoList: list, businessData: list }

/** The keys of answers in added rows are not known beforehand. */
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
        .filter((field) => !(savesRecord(field) && isInRows(field)))
        // Links have no answer until a record is chosen.
        .map((field) => [field.id, isLink(field) ? optional(text) : answerCheck(field, parentOf(field))]),
    ),
    ADDED,
  )
  checkKeys('conditionObj', input.conditionObj, {}, ADDED)
  const entries = input.businessData as Input[]
  const [{ rights }] = steps
  for (const field of fields.filter((each) => isLink(each) || savesRecord(each))) {
    const fieldEntries = entries.filter(({ fieldId }) => String(fieldId).split('_')[0] === field.id)
    if (!fieldEntries.length) refuseFormat(`businessData: ${field.label}`)
    // Launchers cannot choose the record if they do not see its group.
    const needed: Needed = (check) => (rights.get(field.id) === 'W' ? check : either(is(undefined, ''), check))
    fieldEntries.forEach((entry, row) =>
      checkKeys(`businessData.${field.label}`, entry, entryChecks(field, needed, isInRows(field), row)),
    )
    const isExpected = (within: FieldConf) =>
      rights.get(within.fieldId + field.id) === 'W' && rightsOn(within, user.id).mayFill
    fieldEntries.forEach((entry) => checkValues(field, needed, entry, isExpected))
  }
  for (const node of input.flows as Input[])
    checkKeys('flows', node, { id, approvalOrder: text, users: list }, () => true)
}

/** Returns the check for a value that the chosen record provides. */
type Needed = (check: Check) => Check

/** Returns the checks for the entry of a record of the form, depending on what the approval does with it. */
function entryChecks(field: FormField, needed: Needed, isInRow: boolean, row: number): Record<string, Check> {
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
      fields: needed(record),
    }
  }
  return {
    ...common,
    ...condition,
    businessCode: is(type),
    ...(!isInRow && { businessFields: record }),
    ...(mode === 'EDIT' && { businessId: needed(id), businessName: text }),
  }
}

/** Checks the posted values of a record: a module's by field code, and the answers and names of a project. */
function checkValues(field: FormField, needed: Needed, entry: Input, isExpected: (within: FieldConf) => boolean) {
  const place = `businessData.${field.label}.data`
  const data = entry.data as Input
  // Fields of added rows have their own ids.
  if (isLink(field))
    return checkKeys(place, data, { bizAttachmentVoList: list, [`${entry.fieldId}Name`]: text }, anything)
  if (field.type === WORKFLOWS) {
    // A changed project must keep its name.
    const name = field.mode === 'EDIT' ? needed(id) : text
    const names = { workflowName: name, workflowTitleName: name }
    checkKeys(place, data, { ...names, data: record, ...(field.mode === 'EDIT' && { id: needed(id) }) }, anything)
    return checkKeys(`${place}.data`, data.data, { ...names, bizAttachmentVoList: list }, anything)
  }
  const required =
    field.mode === 'ADD' ? fieldsBelow(field).filter((each) => !isFileField(each) && isExpected(each)) : []
  const values = Object.fromEntries(required.map(({ formCode }) => [formCode, either(text, number)]))
  checkKeys(place, data, { bizAttachmentVoList: list, ...values }, either(text, number, list))
}

/** Changes identify each record by the ids that the approval's details contain. */
export function checkChange(input: Input) {
  checkKeys('updateApproval', input, { ...ANSWERS, modelId: id })
  for (const entry of input.businessData as Input[])
    checkKeys('businessData', entry, { fieldId: id, configFieldId: id, businessCode: id, data: record }, anything)
}
