import type { Field, Values } from '@/fields/field'
import { isProject, linkedModule } from '@/fields/links'
import { templateField } from '@/fields/templateFields'
import { APPROVER } from '@/shared/approvals'
import { same } from '@/shared/codes'
import { rawOf } from './body'
import { CHOSEN, chosenIn } from './carried'
import EditedRecord from './EditedRecord.vue'
import { isLink, isSuite, type ApprovalBusinessData, type ApprovalField, type ApprovalFlow } from './records'

/** Where a carried record's data stand, as they are posted. */
const DATA = '#data'

/** The kinds of fields that older forms know besides records. */
const KNOWN = ['text', 'lines', 'option', 'address', 'date', 'number', 'files', 'images']

/** The fields of a template as the older form shows them: records are chosen and filled in elsewhere. */
export const olderFields = (raws: ApprovalField[]): Field[] =>
  raws.flatMap((raw) => {
    if (isSuite(raw)) return isProject(raw.type) ? [] : recordField(raw)
    const field = templateField(raw)
    return field && !isLink(raw) && KNOWN.includes(field.kind)
      ? [{ ...field, withTime: false, ...(field.uploads && { uploads: 'store' }) }]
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
    within: { key: CHOSEN, query: (id) => ({ id }) },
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

export function carriedEntry(field: Field, record: Values): ApprovalBusinessData {
  const { id: fieldId, type: businessCode = '', mode } = rawOf(field)
  const chosen = chosenIn(record)
  return {
    fieldId,
    businessCode,
    data: (record[DATA] ?? {}) as Values,
    ...(mode === 'EDIT' && { businessId: chosen?.id ?? '', businessName: chosen?.text ?? '' }),
  }
}

/** The people of these nodes can be changed here, whoever they are. */
export const openNodes = (flows: ApprovalFlow[]) =>
  flows.map((node): ApprovalFlow =>
    node.approvalType === APPROVER.byRole
      ? { ...node, approvalType: APPROVER.chosenAtLaunch, choseRange: undefined }
      : node,
  )
