/** The answers in an approval's form. */
import { HAS_FILES } from '@/shared/approvals'
import { same } from '@/shared/codes'
import { FIELD_TYPE, GROUP_TYPE, type FieldRight } from '@/shared/fieldConf'
import { WORKFLOWS } from '@/shared/modules'
import type { Context, Input } from '../store/area'
import { postedAttachments, toStoredFile } from '../store/attachments'
import { isFileField } from '../store/fields'
import { recordsIn } from '../store/input'
import { titlesOf } from '../store/module'
import { refuse } from '../store/outcome'
import { fullRegionName } from '../store/regions'
import { parseValue } from '../store/values'
import type { RecordEntry, FormField } from './approvalFields'
import { DEPARTMENT, type FlowValues } from './approvalFlow'
import { newEntry, fieldsBelow, savesRecord, missingField, withPostedData } from './approvalRecords'
import type { StoredFile } from '../store/table'

/** A field of the form and its value. */
export interface Answer {
  field: FormField
  /** "0", except for added rows. */
  row: string
  value: string
}

/** Identifies an answer by field and row. Without a row, the first is meant. */
export const answerId = (fieldId: string, row: unknown = 0) => `${fieldId}_${row}`
export const idOf = ({ field, row }: Pick<Answer, 'field' | 'row'>) => answerId(field.id, row)

/** Everything that users enter in an approval. */
export interface Form {
  answers: Answer[]
  entries: RecordEntry[]
  bizAttachmentList: StoredFile[]
}

/** Returns the values that conditions of the flow refer to, by the keys that the app uses. */
export function valuesIn({
  answers,
  entries,
  deptId,
}: Pick<Form, 'answers' | 'entries'> & { deptId: number | '' }): FlowValues {
  const values: FlowValues = new Map([[DEPARTMENT, deptId]])
  // Conditions refer to the first row.
  for (const { field, value } of answers) if (!values.has(field.id)) values.set(field.id, value)
  for (const { field, values: data } of entries) {
    if (savesRecord(field))
      for (const { fieldId, formCode } of fieldsBelow(field)) values.set(`${field.id},${fieldId}`, data[formCode])
  }
  return values
}

export type RightOn = (key: string) => FieldRight

export const takesFiles = ({ type }: FormField) => isFileField({ fieldType: type })

/** Checks a value and converts it to the stored form. */
export function parseAnswer(ctx: Context, field: Pick<FormField, 'type' | 'label' | 'select'>, given: unknown) {
  const typed = String(given ?? '').trim()
  if (field.type === FIELD_TYPE.address) {
    const [, code = '', ...more] = typed.split(',')
    const region = code && (fullRegionName(code) || refuse(`${field.label}有误`))
    const detail = more.join('，')
    return region || detail ? [region, code, detail].join() : ''
  }
  const dictionaryList = field.select?.split(',').map((option) => ({ dicKey: option, dicValue: option }))
  return String(parseValue(typed, { fieldType: field.type, fieldName: field.label, dictionaryList }, titlesOf(ctx)))
}

const MAX_ANSWERS = 1000

/** Finds an answer by its id. The first answer in a new row adds the row. */
function findAnswer(answers: Answer[], id: string, rightOn: RightOn): Answer | undefined {
  const [fieldId, row = '0'] = id.split('_')
  const named = () => answers.find((answer) => answer.field.id === fieldId && answer.row === row)
  if (named()) return named()
  const group = answers.find(({ field }) => field.id === fieldId)?.field.parentId
  if (!group || !/^\d+$/.test(row) || rightOn(group) !== 'W') return
  const first = answers.filter(({ field, row }) => row === '0' && [field.id, field.parentId].includes(group))
  if (answers.length > MAX_ANSWERS) refuse('明细过多，请分开提交')
  if (first[0].field.type === GROUP_TYPE.rows) answers.push(...first.map(({ field }) => ({ field, row, value: '' })))
  return named()
}

/** Applies a posted form; fields that the user may not write keep their values. */
export function fillForm(ctx: Context, form: Form, posted: Input, rightOn: RightOn): Form {
  const answers = form.answers.map((answer) => ({ ...answer }))
  const given = { ...(posted.condition as Input), ...(posted.conditionObj as Input) }
  const named = (id: unknown) => {
    const answer = findAnswer(answers, String(id), rightOn)
    return answer && rightOn(answer.field.id) === 'W' ? answer : undefined
  }
  for (const [id, value] of Object.entries(given)) {
    const answer = named(id)
    if (answer && !isRecordField(answer.field) && !takesFiles(answer.field))
      answer.value = parseAnswer(ctx, answer.field, value)
  }

  const files =
    posted.bizAttachmentVoList === undefined ? form.bizAttachmentList : postedAttachments(posted.bizAttachmentVoList)
  const isNew = (file: StoredFile) => !form.bizAttachmentList.some(({ id }) => same(id, file.id))
  const bizAttachmentList = [
    ...form.bizAttachmentList.filter((file) => !named(file.fieldCode) || files.some(({ id }) => same(id, file.id))),
    ...files.filter(isNew).flatMap((file) => {
      const answer = named(file.fieldCode)
      return answer ? { ...toStoredFile(file, ctx, { fieldType: answer.field.type }), fieldCode: idOf(answer) } : []
    }),
  ]
  for (const answer of answers.filter(({ field }) => takesFiles(field)))
    answer.value = bizAttachmentList.some(({ fieldCode }) => fieldCode === idOf(answer)) ? HAS_FILES : ''

  const records = recordsIn(posted.businessData, '业务数据')
  // Rows may contain nothing but records.
  for (const { fieldId } of records) named(fieldId)
  const entries = answers
    .filter(({ field }) => isRecordField(field))
    .map((answer) => {
      const { field } = answer
      const old = form.entries.find((each) => each.answerId === idOf(answer))
      const data = records.find(({ fieldId }) => findAnswer(answers, String(fieldId), rightOn) === answer)
      // Once a record is chosen, it stays. The form always asks for the record that the approval is to change.
      const mayChoose =
        !old?.recordId && field.mode !== 'ADD' && (rightOn(field.id) === 'W' || (!old && savesRecord(field)))
      const record =
        old && !mayChoose
          ? old
          : newEntry(ctx, idOf(answer), field, mayChoose && data ? postedRecordId(field, data) : undefined)
      return data ? withPostedData(ctx, record, data, rightOn) : record
    })
  return { answers, entries, bizAttachmentList }
}

/** For projects, `businessId` is the template's id; the project's own is in `data`. */
const postedRecordId = (field: FormField, { businessId, data }: Input) =>
  savesRecord(field) && field.type === WORKFLOWS ? (data as Input | undefined)?.id : businessId

export const isRecordField = (field: FormField) => field.type === FIELD_TYPE.link || savesRecord(field)

/** A required field that is empty, and the error message for it. */
interface Missing {
  label: string
  message: string
}
/** Handles a missing answer. */
export type OnMissing = (missing: Missing) => void

/**
 * Checks that all required fields that the user can fill in have a value. By default, a missing one refuses the form.
 */
export function needFilled(
  { answers, entries }: Form,
  rightOn: RightOn,
  onMissing: OnMissing = ({ message }) => refuse(message),
) {
  const isAsked = ({ field, row }: Answer) => {
    const question = answers.find(
      (answer) => answer.field.id === field.parentId && answer.row === row && answer.field.type === FIELD_TYPE.answer,
    )
    return (
      same(field.required, 1) &&
      field.type !== FIELD_TYPE.options &&
      rightOn(field.id) === 'W' &&
      (!question || question.value === '1')
    )
  }
  const recordIn = (answer: Answer) => entries.find((each) => each.answerId === idOf(answer))
  const isEmpty = (answer: Answer) =>
    answer.field.type === FIELD_TYPE.link ? !recordIn(answer)?.recordId : answer.value === ''
  const hasNone = ({ field, recordId }: RecordEntry) => field.mode === 'EDIT' && !recordId && rightOn(field.id) === 'W'
  for (const { field } of [
    ...answers.filter((answer) => isAsked(answer) && isEmpty(answer)),
    ...entries.filter(hasNone),
  ])
    onMissing({ label: field.label, message: '请完善带*项' })
  for (const each of entries.filter(({ field }) => savesRecord(field))) {
    const missing = missingField(each, rightOn)
    if (missing) onMissing({ label: missing.fieldName, message: `${missing.fieldName}不能为空` })
  }
}
