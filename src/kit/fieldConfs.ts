import type { FieldConf } from '@/shared/fieldConf'
import type { AjaxRet } from './http'

/** A field as the server sends it: any key may be missing. */
type SentField = Partial<FieldConf>

/** Fills in missing codes of a field from those that are present, so that forms and lists can rely on all of them. */
export function completeField(sent: SentField): FieldConf {
  const { fieldId = '', fieldCode, formCode, tableCode, fieldName = '', fieldType = '', sonFields } = sent
  const code = formCode ?? fieldCode ?? tableCode ?? fieldId
  return {
    ...sent,
    fieldId,
    fieldCode: String(fieldCode ?? code),
    formCode: String(code),
    tableCode: String(tableCode ?? code),
    fieldName: String(fieldName),
    fieldType: String(fieldType),
    sonFields: sonFields?.map(completeField),
  }
}

/** Returns the fields that a module is configured with, or `undefined` on failure. */
export const fieldConfs = async (request: Promise<AjaxRet<SentField[]> | undefined>) =>
  (await request)?.data?.map(completeField)
