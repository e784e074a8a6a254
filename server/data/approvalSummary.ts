import { FLOW_NODE } from '@/shared/approvals'
import { FIELD_TYPE, GROUP_TYPE, rightsOn } from '@/shared/fieldConf'
import type { Context } from '../store/area'
import { isFileField } from '../store/fields'
import { idOf, takesFiles, type Form } from './approvalAnswers'
import type { FlowStep } from './approvalFlow'
import { carriedTitle, fieldsBelow, isSuite, recordKindOf } from './approvalRecords'

const MAX_LINES = 3

/** What lists and cards show of an approval to the people of a step: the first filled-in fields that they may see. */
export function summaryOf(ctx: Context, form: Form, { rights, type }: FlowStep) {
  // The launcher's begins with what is theirs to fill in.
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

/** The whole form as people read it, line by line; files have no text. */
export function linesOf(ctx: Context, { answers, carried }: Form): Line[] {
  return answers.flatMap((answer) => {
    const { field, value } = answer
    const { id, label, type } = field
    const fieldId = idOf(answer)
    const line = (value: string): Line => ({ key: id, label, value, fieldId, configFieldId: id })
    const record = carried.find(({ answerId }) => answerId === fieldId)
    if (!record) return type === GROUP_TYPE.rows || takesFiles(field) ? [] : [line(answerText(type, value))]
    // What only some may see of the record is no part of what many read.
    const below = fieldsBelow(field)
      .filter((each) => !isFileField(each) && rightsOn(each).isSeen)
      .map((each): Line => ({
        key: each.fieldId + id,
        label: each.fieldName,
        value: recordKindOf(field).text(ctx, record, each),
        fieldId: `${fieldId}-${each.fieldId}`,
        configFieldId: id,
      }))
    return isSuite(field) && field.mode === 'ADD' ? below : [line(carriedTitle(ctx, record)), ...below]
  })
}

/** A value of a template's form as people read it. */
export function answerText(type: string, value: string) {
  if (type === FIELD_TYPE.answer) return ({ 1: '是', 0: '否' } as Record<string, string | undefined>)[value] ?? ''
  if (type !== FIELD_TYPE.address) return value
  const [area, , detail] = value.split(',')
  return [area, detail].filter(Boolean).join(' ')
}
