import { type Field, type Values } from '@/fields/field'
import { holdsFiles } from '@/fields/kinds'
import { isProject } from '@/fields/links'
import type { BizAttachment } from '@/shared/attachments'
import { same } from '@/shared/codes'
import { answersOf, ownFields, rawOf, recordBody } from './body'
import { toldOf } from './carried'
import { isSuite, moduleIn, type ApprovalBusinessData, type ApprovalDetail } from './records'

/** What is posted when somebody who decides has changed the form. `before` is what it said when it was loaded. */
export const editsBody = (approval: ApprovalDetail, fields: Field[], values: Values, before: Values) => ({
  modelId: approval.id,
  ...answersOf(fields, values, (field, record) =>
    changedRecord(approval, field, record, (before[field.key] ?? {}) as Values),
  ),
})

/** The server gets the record as it knows it, with what the form says now. */
function changedRecord(approval: ApprovalDetail, field: Field, record: Values, before: Values): ApprovalBusinessData {
  const raw = rawOf(field)
  const told = toldOf(approval.businessData, raw)
  const keys = toldOf(approval.oldBusinessData, raw)?.data ?? {}
  const body = recordBody(field, record, isProject(moduleIn(raw)) ? (keys.data as Values) : keys)
  const known = {
    approvalId: approval.id,
    configFieldId: raw.configFieldId,
    businessId: told?.businessId,
    businessName: told?.businessName,
  }
  if (!isSuite(raw)) return { ...body, ...known }
  if (isProject(moduleIn(raw)))
    return {
      ...body,
      ...known,
      ...(raw.mode === 'ADD' && { fields: told?.fields ?? body.fields, data: { ...told?.data, ...body.data } }),
    }
  const files = ownFields(field).filter(holdsFiles)
  return {
    ...body,
    ...known,
    data: {
      ...Object.fromEntries(Object.entries(body.data!).filter(([, value]) => value !== null)),
      // A field for files is named by its own code.
      ...Object.fromEntries(files.map(({ key }) => [key, key])),
      ...(same(raw.addCondition, 1) && {
        bizAttachmentVoList: files.flatMap(({ key }) => changedFiles(before[key], record[key])),
        bizAttachmentList: [],
      }),
    },
  }
}

/** Of a record that exists already the server takes changes: a file with an id goes, one without is new. */
function changedFiles(before: unknown = [], now: unknown = []) {
  const [old, kept] = [before, now] as BizAttachment[][]
  return [...old.filter(({ id }) => !kept.some((file) => same(file.id, id))), ...kept.filter(({ id }) => !id)]
}
