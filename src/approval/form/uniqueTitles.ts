import type { Field, Values } from '@/fields/field'
import { fieldStates } from '@/fields/fieldStates'
import type { Page } from '@/kit/page'
import { CONTACTS, moduleOf } from '@/shared/modules'
import { isCreatedAtLaunch, moduleIn, type ApprovalField } from '../approval'
import { rawOf } from './sentValues'

/**
 * Returns the titles of the records that the approval will create. They must be unique within their module, except for
 * contacts.
 */
export const newTitles = (fields: Field[], values: Values) =>
  fieldStates(fields, values)
    .flatMap((each) => [each, ...each.rows.flatMap((row) => row.fields)])
    .filter(({ field }) => field.kind === 'record' && isToCreate(rawOf(field)))
    .flatMap(({ field, below }) => {
      const raw = rawOf(field)
      const module = moduleIn(raw)
      const key = moduleOf(module)?.title
      const titleKey = below.find((each) => each.field.key === key && !each.field.readOnly)?.value
      return titleKey && titleKey !== raw.earlier?.title ? [{ businessCode: module, titleKey }] : []
    })

/** Records that are created at the launch already exist afterwards. */
const isToCreate = (raw: ApprovalField) =>
  raw.mode === 'ADD' && moduleIn(raw) !== CONTACTS && !(raw.configFieldId && isCreatedAtLaunch(raw))

/**
 * Checks that no other record has one of these titles, and notifies the user otherwise. Returns `undefined` on failure.
 */
export async function areTitlesFree(page: Page, titles: { businessCode: string; titleKey: unknown }[]) {
  const replies = await Promise.all(
    titles.map((title) => page.ajaxGet<boolean>('Api/businessConf/decideRepeatByBusinessCode', title)),
  )
  if (replies.some((reply) => !reply)) return
  const isFree = replies.every((reply) => !reply!.data)
  if (!isFree) page.toast('提交失败，此业务的标题/名称已在列表中存在')
  return isFree
}
