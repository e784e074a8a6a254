import type { Field, Values } from '@/fields/field'
import { fieldStates, type FieldState } from '@/fields/fieldStates'
import { textOf } from '@/fields/kinds'
import { same, type Code } from '@/shared/codes'
import type { ApprovalField, ConditionField } from '../approval'
import { enteredRecord } from '../form/sentRecords'
import { idOf, rawOf, sentValue, sentValueWithin } from '../form/sentValues'

/** The value of a field on which the flow depends. */
export interface ConditionValue {
  configFieldId: string
  value: unknown
}

const depends = ({ isRelCondition, isConditon, conditionSuperiorFlowIds }: ConditionField) =>
  same(isRelCondition, 1) || same(isConditon, 1) || !!conditionSuperiorFlowIds?.length

const keysWithin = ({ id: recordField, fields = [] }: ConditionField, counts: (field: ConditionField) => boolean) =>
  fields.filter(counts).map(({ id, fieldId }) => `${recordField},${fieldId ?? id}`)

/**
 * Returns the keys of the fields on which a template's flow depends: their ids; for a field of a record, "<record
 * field>,<field>".
 */
export const conditionKeys = (fields: ConditionField[] = []) =>
  new Set(fields.flatMap((field) => [...(depends(field) ? [String(field.id)] : []), ...keysWithin(field, depends)]))

/**
 * Returns the keys of the fields on which the flow of an active approval depends. Fields of records count only if they
 * affect one of the `nodes`: the current and the next.
 */
export const upcomingConditionKeys = (fields: ConditionField[] = [], nodes: Code[]) =>
  new Set(
    fields.flatMap((field) =>
      field.fields
        ? keysWithin(
            field,
            ({ isRelCondition, isConditon, conditionSuperiorFlowIds = [] }) =>
              same(isRelCondition, 1) ||
              same(isConditon, 1) ||
              conditionSuperiorFlowIds.some((id) => nodes.some((node) => same(node, id))),
          )
        : same(field.isRelCondition, 1) && field.conditionSuperiorFlowIds
          ? [String(field.id)]
          : [],
    ),
  )

/** Fields of a launched approval are identified by those of the template. */
const keyOf = ({ configFieldId, id }: ApprovalField) => String(configFieldId ?? id)

/** Returns the values of these fields. Of rows, only the first counts during the launch. */
export function conditionValues(fields: Field[], values: Values, keys: Set<string>, isLaunch = false) {
  const form = fieldStates(fields, values)
  const toCondition = (each: FieldState): ConditionValue => ({
    configFieldId: keyOf(rawOf(each.field)),
    value: valueOf(each),
  })
  return form.flatMap((each): ConditionValue[] => {
    const [first] = isLaunch ? each.rows : []
    return [
      ...[each, ...(each.field.kind === 'answer' ? each.below : [])]
        .map(toCondition)
        .filter(({ configFieldId }) => keys.has(configFieldId)),
      ...(first?.fields ?? []).filter(({ field }) => same(rawOf(field).isRelCondition, 1)).map(toCondition),
      ...(each.field.kind === 'record' ? valuesWithin(each, keys) : []),
    ]
  })
}

function valueOf(each: FieldState) {
  const { field, value } = each
  if (field.kind === 'record') return String(enteredRecord(each).chosen?.id ?? '')
  return field.kind === 'answer' ? textOf(field, value) : sentValue(each)
}

const valuesWithin = (record: FieldState, keys: Set<string>): ConditionValue[] =>
  enteredRecord(record)
    .inputs.map((each) => ({
      configFieldId: `${keyOf(rawOf(record.field))},${idOf(each.field)}`,
      value: sentValueWithin(each),
    }))
    .filter(({ configFieldId }) => keys.has(configFieldId))
