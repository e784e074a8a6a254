/** Builds the request that launches an approval, as the app does. */
import { FIELD_TYPE, GROUP_TYPE } from '@/shared/fieldConf'
import { CONTACTS, WORKFLOWS } from '@/shared/modules'
import { PROJECT_NAME } from '@/shared/nodes'
import type { Input } from '../store/area'
import { answerId, isRecordField } from './approvalAnswers'
import type { FormField } from './approvalFields'
import type { Template } from './approvalForms'
import { fieldsBelow, savesRecord } from './approvalRecords'

/** The values of a form by field labels. Records are `{ id, data }`, row groups are lists. */
export type Entered = Record<string, unknown>

/** Returns the request that the app would post for these values. */
export function postOf({ id, asksDept, fields }: Template, entered: Entered): Input {
  const isInRows = ({ parentId }: FormField) =>
    fields.some((field) => field.id === parentId && field.type === GROUP_TYPE.rows)
  const plain = fields.filter((field) => !isRecordField(field))
  // Each plain field starts with an empty answer, so those without an entered value are posted
  // too.
  const condition: Input = Object.fromEntries(plain.map((field) => [field.id, '']))
  const conditionObj: Input = {}
  const businessData: Input[] = []
  // Walks the top level as row 0 and calls itself for each row of a group. Rows count from 0, so
  // the first row uses the plain field id and later ones an id from `answerId`. For a field with
  // two rows, both answers land in `condition`, but only the second also in `conditionObj`.
  function enter(asked: FormField[], values: Entered, row: number) {
    for (const field of asked) {
      const value = values[field.label]
      const fieldId = row ? answerId(field.id, row) : field.id
      if (field.type === GROUP_TYPE.rows) {
        // A group without a value is entered as one empty row, so the records inside it are still
        // posted once.
        const below = fields.filter(({ parentId }) => parentId === field.id)
        ;((value ?? [{}]) as Entered[]).forEach((each, i) => enter(below, each, i))
      } else if (isRecordField(field)) {
        businessData.push(postedRecord(field, fieldId, isInRows(field), value as Input | undefined))
        if (savesRecord(field) && !isInRows(field)) condition[fieldId] = ''
      } else if (value !== undefined) {
        // A number field without a precision, or with precision 0, posts 5 as a number; with
        // precision 2 it posts "5".
        const answer = field.type === FIELD_TYPE.number && !field.precision ? Number(value) : String(value)
        condition[fieldId] = answer
        if (row) conditionObj[fieldId] = answer
      }
    }
  }
  enter(
    fields.filter((field) => !isInRows(field)),
    entered,
    0,
  )
  return {
    modelId: String(id),
    source: 'CUSTOMER',
    condition,
    conditionObj,
    businessData,
    bizAttachmentVoList: [],
    flows: [],
    ...(asksDept && { initiatorDeptId: '' }),
  }
}

/** Returns what the app posts for a record: `data` holds its values, or only the changed ones. */
function postedRecord(field: FormField, fieldId: string, isInRow: boolean, { id, data = {} }: Input = {}): Input {
  const { type, businessCode, mode, addCondition } = field
  const given = { bizAttachmentVoList: [], ...(data as Input) }
  // Links post the chosen record's id in `businessId`. Without a choice, contacts get undefined,
  // which JSON drops, and others get null, which it keeps.
  if (!savesRecord(field)) {
    const none = businessCode === CONTACTS ? undefined : null
    return {
      fieldId,
      businessCode: type,
      businessId: id ? String(id) : none,
      data: { ...given, [`${fieldId}Name`]: '' },
      ...(businessCode === WORKFLOWS && { fields: {} }),
    }
  }
  const made = addCondition && { addCondition }
  // Projects nest their values one level deeper, in `data.data`, with the names on both levels.
  // `names` comes after `given`, so it wins. In edit mode `businessId` is the id of the workflow's
  // configuration; the project's own id is in `data.id`.
  if (type === WORKFLOWS) {
    const name = (data as Input)[PROJECT_NAME] ?? field.label
    const names = { workflowName: name, workflowTitleName: name }
    const changed = mode === 'EDIT' && { mode, businessId: String(field.workflowConfigId), businessFields: {} }
    return {
      fieldId,
      businessCode: type,
      businessName: '',
      fields: {},
      data: { ...names, data: { ...given, ...names }, ...(id ? { id: String(id) } : {}) },
      ...made,
      ...changed,
    }
  }
  // A new record lists all fields of the form, empty unless given. In other modes this is false,
  // so only the given values are posted.
  const empty = mode === 'ADD' && Object.fromEntries(fieldsBelow(field).map(({ formCode }) => [formCode, '']))
  return {
    fieldId,
    businessCode: type,
    data: { ...empty, ...given },
    ...made,
    ...(!isInRow && { businessFields: {} }),
    ...(mode === 'EDIT' && { businessId: String(id), businessName: '' }),
  }
}
