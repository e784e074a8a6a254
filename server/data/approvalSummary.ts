import { FLOW_NODE } from '@/shared/approvals'
import { FIELD_TYPE, GROUP_TYPE, rightsOn } from '@/shared/fieldConf'
import type { Context } from '../store/area'
import { isFileField } from '../store/fields'
import { idOf, takesFiles, type Form } from './approvalAnswers'
import type { FlowStep } from './approvalFlow'
import { entryTitle, fieldsBelow, savesRecord, recordKindOf } from './approvalRecords'

const MAX_LINES = 3

/** Returns the first filled-in fields that the users of a step can see, for lists and cards. */
export function summaryOf(ctx: Context, form: Form, { rights, type }: FlowStep) {
  // The launcher's summary shows the fields that they filled in.
  const shows = (key: string) => (type === FLOW_NODE.launcher ? rights.get(key) === 'W' : rights.get(key) !== 'H')
  const lines = linesOf(ctx, form)
    .filter(({ key, value }) => value && shows(key))
    .slice(0, MAX_LINES)
  return JSON.stringify(
    lines.map(({ label, value, fieldId, configFieldId }) => ({ label, value, fieldId, configFieldId })),
  )
}

interface Line {
  key: string
  label: string
  value: string
  fieldId: string
  configFieldId: string
}

/** Returns the whole form as lines of display text, without files. */
export function linesOf(ctx: Context, { answers, entries }: Form): Line[] {
  return answers.flatMap((answer) => {
    const { field, value } = answer
    const { id, label, type } = field
    const fieldId = idOf(answer)
    const line = (value: string): Line => ({ key: id, label, value, fieldId, configFieldId: id })
    const record = entries.find(({ answerId }) => answerId === fieldId)
    if (!record) return type === GROUP_TYPE.rows || takesFiles(field) ? [] : [line(answerText(type, value))]
    // The summary goes to many users, so restricted fields are left out.
    const below = fieldsBelow(field)
      .filter((each) => !isFileField(each) && rightsOn(each).isVisible)
      .map((each): Line => ({
        key: each.fieldId + id,
        label: each.fieldName,
        value: recordKindOf(field).text(ctx, record, each),
        fieldId: `${fieldId}-${each.fieldId}`,
        configFieldId: id,
      }))
    return savesRecord(field) && field.mode === 'ADD' ? below : [line(entryTitle(ctx, record)), ...below]
  })
}

/** Returns the display text of an answer. */
export function answerText(type: string, value: string) {
  if (type === FIELD_TYPE.answer) return ({ 1: '是', 0: '否' } as Record<string, string | undefined>)[value] ?? ''
  if (type !== FIELD_TYPE.address) return value
  const [area, , detail] = value.split(',')
  return [area, detail].filter(Boolean).join(' ')
}
