/*
 * Builds the body that a decision sends with the form: answers by field id, attached files and an
 * entry for each record. The field states are worked out once, and the answers, files and entries
 * are derived from them. Fields in rows are split first: carried records get an entry in
 * `businessData`, the others an answer in `condition`, `conditionObj` or both. Stored records
 * without an entry are appended last.
 */
import { rowsOf, type Field, type Values } from '@/fields/field'
import { isAttached } from '@/fields/kinds'
import { fieldStates, type FieldState } from '@/fields/fieldStates'
import { same, type Code } from '@/shared/codes'
import { WORKFLOWS } from '@/shared/modules'
import { withoutMasked } from '@/shared/masks'
import { answersBelow, markOf, rawOf, type FormAnswers } from './body'
import { recordOf } from './carriedValues'
import { removedRows } from './form'
import { recordBody } from './carriedBody'
import { isCustomerReport, isLink, type ApprovalBusinessData, type ApprovalDetail, type ApprovalField } from './records'
import { filesIn, written } from './written'

/**
 * Returns the whole form as it is sent with a decision. `before` contains the loaded values. Each record is the stored
 * one, updated with the form's values.
 */
export function editsBody(
  approval: ApprovalDetail,
  fields: Field[],
  values: Values,
  before: Values,
): FormAnswers & { modelId: string } {
  const form = fieldStates(fields, values)
  const inRows = ({ rows }: FieldState) => rows.flatMap((row) => row.fields)
  const isAdded = ({ field }: FieldState) => !!rawOf(field).oldId
  // An approval contains only the records that it was launched with. Those in added rows are new.
  const isCarried = (each: FieldState) =>
    each.field.kind === 'record' &&
    (isLink(rawOf(each.field)) ||
      !!recordOf(approval.businessData, rawOf(each.field).id) ||
      (isAdded(each) && !!each.below.length))
  const plain = form.flatMap(inRows).filter((each) => !isCarried(each))
  const recordIn = (values: Values, { field }: FieldState) => (values[field.key] ?? {}) as Values
  // A field's own entry comes before those of its rows, in the form's order. `completed` builds on
  // this order, as it may write the customer's id into the first entry.
  const businessData = form.flatMap((each) => [
    ...(each.field.kind === 'record' && (isLink(rawOf(each.field)) || each.below.length)
      ? [recordBody(each, { approval, before: recordIn(before, each) })]
      : []),
    ...each.rows.flatMap(({ id, fields }, row) => {
      // Matched by id, because positions shift once a row is removed. A row that was not loaded
      // finds no match and starts from empty values.
      const { values = {} } = rowsOf(before[each.field.key]).find((row) => same(row.id, id)) ?? {}
      return fields
        .filter(isCarried)
        .map((within) => recordBody(within, { approval, row, before: recordIn(values, within) }))
    }),
  ])
  // Within `condition`, later parts replace earlier ones under the same id. Only the first part
  // leaves out read-only fields, so a read-only question is still sent by the third, with the
  // answers below it.
  return {
    modelId: String(approval.id),
    condition: {
      ...Object.assign(
        {},
        ...[...form, ...plain.filter(isAdded)].filter(({ field }) => !field.readOnly).map(ownAnswer),
      ),
      ...Object.assign({}, ...plain.filter((each) => !isAdded(each)).map(ownAnswer)),
      ...Object.assign(
        {},
        ...form.filter(({ field }) => field.kind === 'answer').flatMap((each) => [ownAnswer(each), answersBelow(each)]),
      ),
    },
    conditionObj: Object.assign({}, ...plain.filter(isAdded).map(ownAnswer)),
    bizAttachmentVoList: filesIn(form),
    businessData: withoutMasked(completed(approval, businessData, removedRows(fields, before, values))),
  }
}

/** Linked records are sent with their titles. */
function ownAnswer(each: FieldState): Values {
  const { field } = each
  const raw = rawOf(field)
  if (isAttached(field.kind)) return { [raw.id]: markOf(each) }
  if (field.kind !== 'record') return { [raw.id]: field.kind === 'rows' ? '' : written(each) }
  const title = titleOf(raw)
  // A link without a title, or with an `oldId`, adds no key at all, rather than an empty answer.
  // Other records repeat the stored value, since their edits travel in `businessData`.
  return isLink(raw) ? (title && !raw.oldId ? { [raw.id]: title } : {}) : { [raw.id]: raw.value ?? '' }
}
const titleOf = ({ value, valueKey }: ApprovalField) => String(value || valueKey || '')

/**
 * The server also expects records that the form does not show, except those of removed rows. It identifies a reported
 * customer by id.
 */
function completed(approval: ApprovalDetail, entries: ApprovalBusinessData[], removed: Code[]) {
  const { fields, businessData = [], oldBusinessData = [] } = approval
  const isRemoved = (id: Code) => {
    // `removed` holds the ids of rows, but a stored record knows only its field, so the row is
    // found through the field's parent.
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
  // Without this, a customer report with no entries would send one that consists of nothing but
  // the customer's id.
  if (!first) return []
  return isCustomerReport(approval) && businessData.length
    ? [{ ...first, reportCustomerId: businessData[0].reportCustomerId }, ...rest]
    : [first, ...rest]
}
