import type { Field, Values } from '@/fields/field'
import { fieldStates, type FieldState } from '@/fields/fieldStates'
import { isAttached } from '@/fields/kinds'
import { isProject, linkedModule } from '@/fields/links'
import { templateField } from '@/fields/templateFields'
import { APPROVER } from '@/shared/approvals'
import { same } from '@/shared/codes'
import { numberIfExact } from '@/shared/decimals'
import { isLink, savesRecord, type ApprovalField, type FlowNode, type RecordEntry } from '../approval'
import { CHOSEN, chosenIn } from '../form/recordValues'
import { filesIn, rawOf, sentValue } from '../form/sentValues'
import EditedRecord from './EditedRecord.vue'

/** The key under which a record's data are sent. */
const DATA = '#data'

/** The field kinds of older forms, besides records. */
const KNOWN = ['text', 'lines', 'option', 'address', 'date', 'number', 'files', 'images']

/** The fields of a template in the older form: records are chosen and filled in on separate pages. */
export const olderFields = (raws: ApprovalField[]): Field[] =>
  raws.flatMap((raw) => {
    if (savesRecord(raw)) return isProject(raw.type) ? [] : recordField(raw)
    const field = templateField(raw)
    return field && !isLink(raw) && KNOWN.includes(field.kind)
      ? [{ ...field, withTime: false, ...(field.uploads && { uploads: 'store', withoutDetails: true }) }]
      : []
  })

function recordField(raw: ApprovalField): Field[] {
  const module = linkedModule(raw.type)
  if (!module) return []
  const required = same(raw.required, 1)
  const chooser: Field = {
    key: CHOSEN,
    kind: 'link',
    label: `请选择${module.name}`,
    required,
    source: { module: String(raw.type) },
  }
  const editor: Field = {
    key: DATA,
    kind: 'text',
    label: '业务编辑',
    required: required && raw.mode !== 'EDIT',
    control: EditedRecord,
    raw,
    dependsOn: { key: CHOSEN, query: (id) => ({ id }) },
  }
  return [
    {
      key: String(raw.id),
      kind: 'record',
      label: module.name,
      raw,
      fields: [...(raw.mode === 'EDIT' ? [chooser] : []), editor],
    },
  ]
}

/** Returns the form's values as they are sent: files and records are in separate lists. */
export function olderAnswers(fields: Field[], values: Values) {
  const form = fieldStates(fields, values)
  const answered = form.filter(({ field }) => field.kind !== 'record' && !isAttached(field.kind))
  return {
    condition: Object.fromEntries(answered.map((each) => [rawOf(each.field).id, olderValue(each)])),
    bizAttachmentVoList: filesIn(form).map(({ dicKey, dicValue, fieldCode }) => ({ dicKey, dicValue, fieldCode })),
    businessData: form.filter(({ field }) => field.kind === 'record').map(recordEntry),
  }
}

/** Addresses consist only of the region: its names and code. */
function olderValue({ field, value }: FieldState) {
  if (field.kind === 'address')
    return String(sentValue({ field, value }) || ',')
      .split(',')
      .slice(0, 2)
      .join()
  return field.kind === 'number' ? numberIfExact(String(value ?? '')) : sentValue({ field, value })
}

function recordEntry({ field, value }: FieldState): RecordEntry {
  const { id: fieldId, type: businessCode = '', mode } = rawOf(field)
  const chosen = chosenIn(value)
  return {
    fieldId,
    businessCode,
    data: ((value as Values | undefined)?.[DATA] ?? {}) as Values,
    ...(mode === 'EDIT' && { businessId: chosen?.id ?? '', businessName: chosen?.text ?? '' }),
  }
}

/** The nodes whose users can be changed here. */
export const openNodes = (flows: FlowNode[]) =>
  flows.map((node): FlowNode =>
    node.approvalType === APPROVER.byRole
      ? { ...node, approvalType: APPROVER.chosenAtLaunch, choseRange: undefined }
      : node,
  )
