import type { FieldConf } from '@/shared/fieldConf'
import { isBlank } from '@/shared/text'
import type { Code } from '@/shared/codes'
import { listOf, type AjaxRet } from './http'

/** A field as the server sends it: any key may be missing, and numbers may be text. */
type SentField = Partial<Omit<FieldConf, 'decimalPointNum' | 'sonFields'>> & {
  decimalPointNum?: Code
  sonFields?: SentField[]
}

/** Fills in missing codes of a field from those that are present, so that forms and lists can rely on all of them. */
export function completeField(sent: SentField): FieldConf {
  const { fieldId = '', fieldCode, formCode, tableCode, fieldName = '', fieldType = '' } = sent
  const code = formCode ?? fieldCode ?? tableCode ?? fieldId
  return {
    ...sent,
    fieldId,
    fieldCode: String(fieldCode ?? code),
    formCode: String(code),
    tableCode: String(tableCode ?? code),
    fieldName: String(fieldName),
    fieldType: String(fieldType),
    decimalPointNum: isBlank(sent.decimalPointNum) ? undefined : Number(sent.decimalPointNum),
    // A column of a group without a `tableCode` shows a value of the group.
    sonFields: sent.sonFields?.map((son) => ({ ...completeField(son), tableCode: son.tableCode ?? '' })),
  }
}

/** Returns the fields that a module is configured with, or `undefined` on failure. */
export const fieldConfs = async (request: Promise<AjaxRet<SentField[]> | undefined>) =>
  (await listOf(request))?.map(completeField)
