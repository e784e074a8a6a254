import type { FieldConf } from '@/shared/fieldConf'
import { isBlank } from '@/shared/text'
import type { Code } from '@/shared/codes'
import type { Fields } from './http'
import { listOf } from './reply'
import type { Page } from './page'
import type { Options } from './requests'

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

/** Loads the fields that a module is configured with. Returns `undefined` on failure; the user has been notified. */
export const fieldConfs = async (page: Pick<Page, 'ajaxGet'>, path: string, query?: Fields, options?: Options) =>
  (await listOf(page.ajaxGet<SentField[]>(path, query, options)))?.map(completeField)
