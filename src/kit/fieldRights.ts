import { same } from '@/shared/codes'
import { rightsOn, type FieldConf } from '@/shared/fieldConf'
import { getUserInfo } from './prefs'

/** What the signed-in user may do with a field. */
export const fieldRights = (field: FieldConf) => rightsOn(field, getUserInfo()?.id)

/** The fields that the signed-in user may see, each marked with whether this user may edit it. */
export function filterFieldsForJur<T extends FieldConf>(fields: T[]): T[] {
  const userId = getUserInfo()?.id
  return fields.filter((field) => {
    if (!same(field.isShowField, 1)) return false
    const { isSeen, isEditor } = rightsOn(field, userId)
    field.canEdit = isEditor
    return isSeen
  })
}
