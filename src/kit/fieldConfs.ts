import type { FieldConf } from '@/shared/fieldConf'
import type { AjaxRet } from './requests'

/** A field as the server sends it, which may leave out anything. */
type SentField = Partial<FieldConf>

/** Completes a field, so that forms and lists can rely on its codes: the codes that are there stand in for the others. */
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
export const fieldConfs = async (asked: Promise<AjaxRet<SentField[]> | undefined>) =>
  (await asked)?.data?.map(completeField)
