import { same } from '@/shared/codes'
import { rightsOn, type FieldConf } from '@/shared/fieldConf'
import { getUserInfo } from './prefs'

/** The current user's rights on a field. */
export const fieldRights = (field: FieldConf) => rightsOn(field, getUserInfo()?.id)

/**
 * Returns the columns that the current user may see, each marked as editable or not. Unlike in forms and details, a
 * field without a list of authorities is always a column.
 */
export function filterFieldsForJur<T extends FieldConf>(fields: T[]): T[] {
  const userId = getUserInfo()?.id
  return fields.filter((field) => {
    if (!same(field.isShowField, 1)) return false
    const { isVisible, isEditor } = rightsOn({ ...field, visibleState: undefined }, userId)
    field.canEdit = isEditor
    return isVisible
  })
}
