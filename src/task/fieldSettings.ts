/*
 * Computes which fields of a new task are free, required or hidden, and keeps the two checkboxes
 * for all fields in step with them. `readSettings` builds the first state from the current fields
 * and earlier choices. The functions that change it return a new state and leave the given one as
 * it is, so calls can be chained.
 */
import { same } from '@/shared/codes'
import { TASK_FIELD, type TaskFieldAuthority, type TaskFieldSetting } from '@/shared/nodes'

const { free: FREE, required: REQUIRED, hidden: HIDDEN } = TASK_FIELD

/** Which fields of a new task are required or hidden, and the two checkboxes for all of them. */
export interface Settings {
  fields: { fieldCode: string; fieldName: string; authority: TaskFieldSetting }[]
  checkAll: { requiredCheckAll: boolean; hideFieldsAll: boolean }
}

/** These are never hidden. */
export const mustShowCode = ['labelColor', 'labelTag', 'taskPriority', 'taskRemark']
const mustShow = (fieldCode: string) => mustShowCode.includes(fieldCode)

type Field = Settings['fields'][number]
const set = (fields: Settings['fields'], authority: (field: Field) => TaskFieldSetting) =>
  fields.map((field) => ({ ...field, authority: authority(field) }))

export function readSettings(
  confs: { fieldCode: string; fieldName: string }[],
  authorities: TaskFieldAuthority[],
  checkAll: Settings['checkAll'],
): Settings {
  // Looks for `REQUIRED` first, so a field that is listed with both values becomes required. One
  // without a match ends up free.
  const known = (code: string) =>
    [REQUIRED, HIDDEN].find((one) =>
      authorities.some(({ fieldCode, authority }) => fieldCode === code && same(authority, one)),
    )
  return {
    checkAll,
    fields: confs.map(({ fieldCode, fieldName }) => ({ fieldCode, fieldName, authority: known(fieldCode) ?? FREE })),
  }
}

export function requireAll({ fields, checkAll: { requiredCheckAll, hideFieldsAll } }: Settings): Settings {
  const is = !requiredCheckAll
  return {
    fields: set(fields, () => (is ? REQUIRED : FREE)),
    checkAll: { requiredCheckAll: is, hideFieldsAll: hideFieldsAll && !is },
  }
}

export function hideAll({ fields, checkAll: { requiredCheckAll, hideFieldsAll } }: Settings): Settings {
  const is = !hideFieldsAll
  // Switching on frees the four permanent fields, even required ones, and hides the others.
  // Switching off frees only the others, because a permanent field may have been required since.
  return {
    fields: set(fields, ({ fieldCode, authority }) =>
      !mustShow(fieldCode) ? (is ? HIDDEN : FREE) : is ? FREE : authority,
    ),
    checkAll: { requiredCheckAll: requiredCheckAll && !is, hideFieldsAll: is },
  }
}

/** Toggles one field and updates the checkboxes for all fields. */
export function toggleField({ fields, checkAll }: Settings, code: string, to: TaskFieldSetting): Settings {
  // Choosing the value that a field already has takes it back, so the field becomes free.
  const is = fields.some(({ fieldCode, authority }) => fieldCode === code && authority === to)
  const changed = set(fields, ({ fieldCode, authority }) => (fieldCode !== code ? authority : is ? FREE : to))
  const { requiredCheckAll, hideFieldsAll } = checkAll
  if (to === REQUIRED) {
    // Tests the changed fields, so that requiring the last free one also checks the box.
    const all = !is && changed.every(({ authority }) => authority === REQUIRED)
    return {
      fields: changed,
      checkAll: {
        requiredCheckAll: !is && (requiredCheckAll || all),
        hideFieldsAll: hideFieldsAll && (is || mustShow(code)),
      },
    }
  }
  // With the four permanent fields and two others, hiding one leaves five shown and the box
  // unchecked. Hiding the second leaves four, which checks it.
  const shown = changed.filter(({ authority }) => authority !== HIDDEN).length
  return {
    fields: changed,
    checkAll: {
      requiredCheckAll: requiredCheckAll && is,
      hideFieldsAll: !is && (hideFieldsAll || shown <= mustShowCode.length),
    },
  }
}
