import { rowsOf, type Field, type Values } from '@/fields/field'
import { writeTemplate } from '@/fields/templateFields'
import { same } from '@/shared/codes'
import { chosenIn, idWithin, writeWithin } from './carried'
import type { ApprovalField, ConfigField } from './records'

/** What the form says in a field on which the flow depends. */
export interface ConditionValue {
  configFieldId: string
  value: unknown
}

const depends = ({ isRelCondition, isConditon, conditionSuperiorFlowIds }: ConfigField) =>
  same(isRelCondition, 1) || same(isConditon, 1) || !!conditionSuperiorFlowIds?.length

/** The keys of those fields: their ids; for one of a carried record "<carrier>,<field>". */
export const conditionKeys = (fields?: ConfigField[]) =>
  new Set(
    (fields ?? []).flatMap((field) => [
      ...(depends(field) ? [String(field.id)] : []),
      ...(field.fields ?? []).filter(depends).map(({ id, fieldId }) => `${field.id},${fieldId ?? id}`),
    ]),
  )

/** Fields of an approval under way are known by those of the template. */
const keyOf = ({ configFieldId, id }: ApprovalField) => String(configFieldId ?? id)

/** Of rows only the first counts. */
export const conditionValues = (fields: Field[], values: Values, keys: Set<string>): ConditionValue[] =>
  fields.flatMap((field) => {
    const raw = field.raw as ApprovalField
    const key = keyOf(raw)
    const value = values[field.key]
    const [first] = field.kind === 'rows' ? rowsOf(value) : []
    if (first) return conditionValues(first.fields ?? field.fields ?? [], first.values, keys)
    const isRecord = field.kind === 'record'
    return [
      ...(keys.has(key) || same(raw.isRelCondition, 1)
        ? [{ configFieldId: key, value: isRecord ? (chosenIn(value)?.id ?? '') : writeTemplate(field, value) }]
        : []),
      ...(field.kind === 'answer' ? conditionValues(field.fields ?? [], values, keys) : []),
      ...(isRecord ? valuesWithin(key, field.fields, value as Values | undefined, keys) : []),
    ]
  })

const valuesWithin = (carrier: string, fields: Field[] = [], values: Values = {}, keys: Set<string>) =>
  fields
    .filter(({ raw }) => raw)
    .flatMap((field) => {
      const configFieldId = `${carrier},${idWithin(field)}`
      return keys.has(configFieldId) ? [{ configFieldId, value: writeWithin(field, values[field.key]) }] : []
    })
