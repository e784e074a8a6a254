import type { Field, Values } from '@/fields/field'
import { isAttached } from '@/fields/kinds'
import { isProject } from '@/fields/links'
import { fieldStates, type FieldState } from '@/fields/fieldStates'
import { HAS_FILES } from '@/shared/approvals'
import type { BizAttachment } from '@/shared/attachments'
import { CONTACTS, moduleOf } from '@/shared/modules'
import { withoutMasked } from '@/shared/masks'
import { chosenIn } from './carriedValues'
import { launchEntry } from './launchEntries'
import { isCreatedAtLaunch, isLink, isSuite, moduleIn, type ApprovalBusinessData, type ApprovalField } from './records'
import { filesIn, filesOf, written } from './written'

/** The values of a form as they are sent when an approval is launched or edited. */
export interface FormAnswers {
  /** The values of the template's own fields by id. */
  condition: Values
  /** The values in added rows. */
  conditionObj: Values
  bizAttachmentVoList: BizAttachment[]
  businessData: ApprovalBusinessData[]
}

export const markOf = (each: FieldState) => (filesOf(each).length ? HAS_FILES : '')

export const rawOf = ({ raw }: Field) => raw as ApprovalField

/**
 * Returns the values for a new approval. Every field of the template is included, even if it is hidden from the
 * creator.
 */
export function answersOf(fields: Field[], values: Values): FormAnswers {
  const form = fieldStates(fields, values)
  const rows = form.flatMap(({ rows }) => rows.map(answersInRow))
  return {
    condition: Object.assign({}, ...form.map(answerOf), ...rows.map(({ condition }) => condition)),
    conditionObj: Object.assign({}, ...rows.map(({ conditionObj }) => conditionObj)),
    // New files name their row within a project; here there is none.
    bizAttachmentVoList: filesIn(form).map((file) => (file.id ? file : { ...file, pIndex: 'no' })),
    businessData: withoutMasked(
      form.flatMap((each) => [...recordsIn([each]), ...each.rows.flatMap((row, i) => recordsIn(row.fields, i))]),
    ),
  }
}

/** The first row belongs to the template. Fields of added rows are sent in both lists, even if they are empty. */
function answersInRow({ id: rowId, fields }: FieldState['rows'][number], row: number) {
  const answered = fields.filter(({ field }) => !isSuite(rawOf(field)))
  const empty = Object.fromEntries(answered.map(({ field }) => [rawOf(field).id, '']))
  const answers: Values = Object.assign({}, ...answered.map(answerOf))
  const texts = {
    ...answers,
    ...Object.fromEntries(
      answered.filter(({ field }) => isAttached(field.kind)).map(({ field }) => [rawOf(field).id, '']),
    ),
  }
  if (!row) return { condition: texts, conditionObj: Object.assign({}, ...answered.filter(isContact).map(chosenOf)) }
  const suites = fields.filter((each) => !answered.includes(each)).flatMap(({ field }) => [rawOf(field).id, rowId])
  return {
    condition: { ...empty, ...answers },
    conditionObj: { ...empty, ...texts, ...Object.fromEntries(suites.map((id) => [id, ''])) },
  }
}
const isContact = ({ field }: FieldState) => field.kind === 'record' && moduleIn(rawOf(field)) === CONTACTS

const recordsIn = (form: FieldState[], row?: number) =>
  form.filter(({ field }) => field.kind === 'record').map((each) => launchEntry(each, row))

/** Returns the value of a field by its id, with those of the fields below a question. */
function answerOf(each: FieldState): Values {
  const { field } = each
  const { id } = rawOf(field)
  if (field.kind === 'rows') return { [id]: '' }
  if (isAttached(field.kind)) return { [id]: markOf(each) }
  if (field.kind === 'record') return chosenOf(each)
  return {
    [id]: written(each),
    ...answersBelow(each),
  }
}

/** Returns the values of the fields below a question by their ids. */
export const answersBelow = ({ below }: FieldState): Values =>
  Object.fromEntries(
    below.map((each) => [rawOf(each.field).id, isAttached(each.field.kind) ? filesOf(each) : written(each)]),
  )

/** Projects are sent with their names. A link without a record is omitted. */
function chosenOf({ field, value }: FieldState): Values {
  const raw = rawOf(field)
  const chosen = chosenIn(value)
  if (!chosen) return isLink(raw) ? {} : { [raw.id]: '' }
  return { [raw.id]: isLink(raw) && isProject(moduleIn(raw)) ? chosen.text : String(chosen.id) }
}

/**
 * Returns the titles of the records that the approval will create. They must be unique within their module, except for
 * contacts.
 */
export const newTitles = (fields: Field[], values: Values) =>
  fieldStates(fields, values)
    .flatMap((each) => [each, ...each.rows.flatMap((row) => row.fields)])
    .filter(({ field }) => field.kind === 'record' && isToCreate(rawOf(field)))
    .flatMap(({ field, below }) => {
      const raw = rawOf(field)
      const module = moduleIn(raw)
      const key = moduleOf(module)?.title
      const titleKey = below.find((each) => each.field.key === key && !each.field.readOnly)?.value
      return titleKey && titleKey !== raw.earlier?.title ? [{ businessCode: module, titleKey }] : []
    })

/** Records that are created at the launch already exist afterwards. */
const isToCreate = (raw: ApprovalField) =>
  raw.mode === 'ADD' && moduleIn(raw) !== CONTACTS && !(raw.configFieldId && isCreatedAtLaunch(raw))
