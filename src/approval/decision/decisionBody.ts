import type { Field, Values } from '@/fields/field'
import { fieldStates, type FieldState } from '@/fields/fieldStates'
import { isAttached } from '@/fields/kinds'
import { same, type Code } from '@/shared/codes'
import { withoutMasked } from '@/shared/masks'
import { WORKFLOWS } from '@/shared/modules'
import { isCustomerReport, isLink, type ApprovalDetail, type ApprovalField, type RecordEntry } from '../approval'
import { removedRows } from '../form/loadForm'
import { entryOf } from '../form/recordValues'
import {
  answersBelow,
  filesIn,
  filesMark,
  rawOf,
  sentValue,
  withUnchangedBelow,
  type FormAnswers,
} from '../form/sentValues'
import { decisionEntry } from './decisionEntries'

/**
 * Returns the whole form as it is sent with a decision. `before` contains the loaded values. Each record is the stored
 * one, updated with the form's values.
 */
export function decisionBody(
  approval: ApprovalDetail,
  fields: Field[],
  values: Values,
  before: Values,
): FormAnswers & { modelId: string } {
  const form = withUnchangedBelow(fieldStates(fields, values), before)
  // Suites whose fields are all hidden are sent as they are stored, see `completed`.
  const isRecord = ({ field, below }: FieldState) => field.kind === 'record' && (isLink(rawOf(field)) || !!below.length)
  // Servers treat a suite that the approval does not contain as a plain field, unless its row is new.
  const isRecordInRow = (each: FieldState) => {
    const raw = rawOf(each.field)
    return isRecord(each) && (isLink(raw) || isAdded(each) || !!entryOf(approval.businessData, raw.id))
  }
  const inRows = form.flatMap(({ rows }) => rows.flatMap(({ fields }) => fields)).filter((each) => !isRecordInRow(each))
  const businessData = form.flatMap((each) => [
    ...(isRecord(each) ? [decisionEntry(each, approval)] : []),
    ...each.rows.flatMap(({ fields }, row) =>
      fields.filter(isRecordInRow).map((within) => decisionEntry(within, approval, row)),
    ),
  ])
  return {
    modelId: String(approval.id),
    // Of the fields that the user cannot change, servers expect only questions and the rows of the launch.
    condition: answersIn([
      ...form.filter(({ field }) => !field.readOnly || field.kind === 'answer'),
      ...inRows.filter((each) => !each.field.readOnly || !isAdded(each)),
    ]),
    conditionObj: answersIn(inRows.filter(isAdded)),
    bizAttachmentVoList: filesIn(form),
    businessData: withoutMasked(completed(approval, businessData, removedRows(fields, before, values))),
  }
}

/** Whether the field belongs to a row that was added after the launch. */
const isAdded = ({ field }: FieldState) => !!rawOf(field).oldId

/** Returns the answers by field id. No two fields have the same id. */
const answersIn = (form: FieldState[]): Values => Object.assign({}, ...form.map(ownAnswer))

/** Linked records are sent with their titles. */
function ownAnswer(each: FieldState): Values {
  const { field } = each
  const raw = rawOf(field)
  if (isAttached(field.kind)) return { [raw.id]: filesMark(each) }
  if (field.kind !== 'record') return { [raw.id]: field.kind === 'rows' ? '' : sentValue(each), ...answersBelow(each) }
  const title = titleOf(raw)
  return isLink(raw) ? (title && !raw.oldId ? { [raw.id]: title } : {}) : { [raw.id]: raw.value ?? '' }
}
const titleOf = ({ value, valueKey }: ApprovalField) => String(value || valueKey || '')

/**
 * The server also expects records that the form does not show, except those of removed rows. It identifies a reported
 * customer by id.
 */
function completed(approval: ApprovalDetail, entries: RecordEntry[], removed: Code[]) {
  const { fields, businessData = [], oldBusinessData = [] } = approval
  const isRemoved = (id: Code) => {
    const row = fields.find((field) => same(field.id, id))?.parentId
    return removed.some((each) => same(each, row))
  }
  const others = oldBusinessData.filter(
    ({ configFieldId, businessCode, fieldId }) =>
      configFieldId &&
      !same(businessCode, WORKFLOWS) &&
      !isRemoved(fieldId) &&
      !entries.some((entry) => same(entry.fieldId, fieldId)),
  )
  const [first, ...rest] = [...entries, ...others]
  if (!first) return []
  return isCustomerReport(approval) && businessData.length
    ? [{ ...first, reportCustomerId: businessData[0].reportCustomerId }, ...rest]
    : [first, ...rest]
}
