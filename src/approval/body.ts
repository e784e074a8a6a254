import type { Field, Values } from '@/fields/field'
import { isAttached } from '@/fields/kinds'
import { isProject } from '@/fields/links'
import { placed, type Placed } from '@/fields/placed'
import { HAS_FILES } from '@/shared/approvals'
import type { BizAttachment } from '@/shared/attachments'
import { CONTACTS, moduleOf } from '@/shared/modules'
import { withoutMasked } from '@/shared/text'
import { chosenIn } from './carried'
import { recordBody } from './carriedBody'
import { isCreatedAtLaunch, isLink, isSuite, moduleIn, type ApprovalBusinessData, type ApprovalField } from './records'
import { filesIn, filesOf, written } from './written'

/** A form's answers as they are posted, when an approval is launched and when it is changed. */
export interface FormAnswers {
  /** The values of the template's own fields by their ids. */
  condition: Values
  /** Those in rows that were added. */
  conditionObj: Values
  bizAttachmentVoList: BizAttachment[]
  businessData: ApprovalBusinessData[]
}

export const markOf = (each: Placed) => (filesOf(each).length ? HAS_FILES : '')

export const rawOf = ({ raw }: Field) => raw as ApprovalField

/** What a new approval posts of its form: every field of the template has its place, whether the launcher sees it or not. */
export function answersOf(fields: Field[], values: Values): FormAnswers {
  const form = placed(fields, values)
  const rows = form.flatMap(({ rows }) => rows.map(answersInRow))
  return {
    condition: Object.assign({}, ...form.map(answerOf), ...rows.map(({ condition }) => condition)),
    conditionObj: Object.assign({}, ...rows.map(({ conditionObj }) => conditionObj)),
    // New files say which row of a project they belong to: none.
    bizAttachmentVoList: filesIn(form).map((file) => (file.id ? file : { ...file, pIndex: 'no' })),
    businessData: withoutMasked(
      form.flatMap((each) => [...recordsIn([each]), ...each.rows.flatMap((row, i) => recordsIn(row.fields, i))]),
    ),
  }
}

/** The first row belongs to the template. The fields of the others stand in both lists, and are there even when they are empty. */
function answersInRow({ id: rowId, fields }: Placed['rows'][number], row: number) {
  const own = fields.filter(({ field }) => !isSuite(rawOf(field)))
  const empty = Object.fromEntries(own.map(({ field }) => [rawOf(field).id, '']))
  const answers: Values = Object.assign({}, ...own.map(answerOf))
  const texts = { ...answers, ...Object.fromEntries(own.filter(holdsFiles).map(({ field }) => [rawOf(field).id, ''])) }
  if (!row) return { condition: texts, conditionObj: {} }
  const suites = fields.filter((each) => !own.includes(each)).flatMap(({ field }) => [rawOf(field).id, rowId])
  return {
    condition: { ...empty, ...answers },
    conditionObj: { ...empty, ...texts, ...Object.fromEntries(suites.map((id) => [id, ''])) },
  }
}
const holdsFiles = ({ field }: Placed) => isAttached(field.kind)

const recordsIn = (form: Placed[], row?: number) =>
  form.filter(({ field }) => field.kind === 'record').map((each) => recordBody(each, row))

/** The answer to one field by its id, with those below a question. */
function answerOf(each: Placed): Values {
  const { field, below } = each
  const { id } = rawOf(field)
  if (field.kind === 'rows') return { [id]: '' }
  if (isAttached(field.kind)) return { [id]: markOf(each) }
  if (field.kind === 'record') return chosenOf(each)
  return {
    [id]: written(each),
    ...Object.fromEntries(
      below.map((under) => [rawOf(under.field).id, isAttached(under.field.kind) ? filesOf(under) : written(under)]),
    ),
  }
}

/** Projects are known by their names here. A link says nothing until a record is chosen. */
function chosenOf({ field, value }: Placed): Values {
  const raw = rawOf(field)
  const chosen = chosenIn(value)
  if (!chosen) return isLink(raw) ? {} : { [raw.id]: '' }
  return { [raw.id]: isLink(raw) && isProject(moduleIn(raw)) ? chosen.text : String(chosen.id) }
}

/**
 * Returns the titles of the records that the approval is still to create. No other record of their modules may bear them, but
 * contacts share their names.
 */
export const newTitles = (fields: Field[], values: Values) =>
  placed(fields, values)
    .flatMap((each) => [each, ...each.rows.flatMap((row) => row.fields)])
    .filter(({ field }) => field.kind === 'record' && isToCreate(rawOf(field)))
    .flatMap(({ field, below }) => {
      const raw = rawOf(field)
      const module = moduleIn(raw)
      const key = moduleOf(module)?.title
      const titleKey = below.find((each) => each.field.key === key && !each.field.fixed)?.value
      return titleKey && titleKey !== raw.earlier?.title ? [{ businessCode: module, titleKey }] : []
    })

/** Once the approval is under way, records that are created at its launch exist. */
const isToCreate = (raw: ApprovalField) =>
  raw.mode === 'ADD' && moduleIn(raw) !== CONTACTS && !(raw.configFieldId && isCreatedAtLaunch(raw))
