import { isUnsent } from '@/shared/attachments'
import type { DictionaryItem } from '@/shared/fieldConf'
import { same } from '@/shared/codes'
import { areaText } from './address'
import { recordFields, rowsOf, type Field, type FieldKind, type ValueOf, type Values } from './field'
import { numberTrouble, settledNumber } from './numbers'
import { optionText } from './options'

export const isAttached = (kind?: FieldKind) => kind === 'files' || kind === 'images'
export const holdsFiles = ({ kind }: Pick<Field, 'kind'>) => isAttached(kind)

interface Kind<V> {
  isEmpty: (value: V, field: Field) => boolean
  /** The value as people read it. */
  text: (value: V, field: Field) => string
  /** What is wrong with what was written; empty when nothing is. */
  trouble?: (value: V, field: Field) => string
  /** The value as it stands once the field is left. */
  settled?: (value: V, field: Field) => V
  /** How a required field asks. */
  ask: string
}

const written: Kind<string> = { isEmpty: (text) => !String(text).trim(), text: String, ask: '请填写' }
const linked: Kind<ValueOf['link']> = {
  isEmpty: ({ id }) => same(id, 0) || same(id, ''),
  text: ({ text }) => text,
  ask: '请选择',
}
const attached: Kind<ValueOf['files']> = {
  isEmpty: (list) => !list.length,
  text: () => '',
  ask: '请上传',
  trouble: (list) => (list.some(isUnsent) ? '有未上传的内容，请重新上传或删除' : ''),
}

/** The first option of a question means yes, the second no. */
const answerTexts = ([yes, no]: DictionaryItem[] = []): Record<string, string | undefined> => ({
  1: yes?.dicValue ?? '是',
  0: no?.dicValue ?? '否',
})

/** The rules of every kind of field, without a view. */
export const KINDS: { [K in FieldKind]: Kind<ValueOf[K]> } = {
  text: written,
  lines: written,
  number: {
    ...written,
    text: (typed, field) => (field.padded ? settledNumber(String(typed), field) : String(typed)),
    trouble: numberTrouble,
    settled: settledNumber,
  },
  date: { ...written, ask: '请选择' },
  option: { isEmpty: (key) => key === '', text: (key, { options }) => optionText(key, options), ask: '请选择' },
  options: {
    isEmpty: (keys) => !keys.length,
    text: (keys, { options }) => keys.map((key) => optionText(key, options)).join(';'),
    ask: '请选择',
  },
  switch: { isEmpty: () => false, text: (value) => (same(value, 1) ? '是' : '否'), ask: '请选择' },
  answer: {
    isEmpty: (answer) => answer === '',
    text: (answer, { options }) => answerTexts(options)[answer] ?? '',
    ask: '请选择',
  },
  address: {
    isEmpty: ({ code, detail }, { street }) => !code || (!!street && !detail?.trim()),
    text: (address) => [areaText(address), address.detail].filter(Boolean).join(' '),
    ask: '请选择',
  },
  relation: linked,
  link: linked,
  files: attached,
  images: attached,
  rows: { isEmpty: () => false, text: () => '', ask: '请填写' },
  record: { isEmpty: () => false, text: () => '', ask: '请填写' },
}

/** The rules fit the field's kind: the values that forms hold do, too. */
const rulesOf = ({ kind }: Field) => KINDS[kind] as Kind<unknown>
const isGiven = (value: unknown) => value !== undefined && value !== null

/** What stands in an empty field. */
export const hintOf = (field: Field) => field.hint || (rulesOf(field).ask === '请填写' ? '请输入' : '请选择')

export const isEmpty = (field: Field, value: unknown) => !isGiven(value) || rulesOf(field).isEmpty(value, field)
export const textOf = (field: Field, value: unknown) => (isGiven(value) ? rulesOf(field).text(value, field) : '')
export const settled = (field: Field, value: unknown) =>
  (isGiven(value) && rulesOf(field).settled?.(value, field)) || value

/** What was written and cannot be read, in words. */
export const misread = (field: Field, value: unknown) =>
  (isGiven(value) && !field.fixed && rulesOf(field).trouble?.(value, field)) || ''

/** What is wrong with a field when the form is to be saved. A switch that nobody has touched is seen to be off. */
export function troubleOf(field: Field, value: unknown) {
  if (field.fixed) return ''
  const isMissing = field.required && field.kind !== 'switch' && isEmpty(field, value)
  return isMissing ? rulesOf(field).ask + field.label : misread(field, value)
}

/** A field together with the values it stands among. */
export interface Placed {
  field: Field
  value: unknown
}

/** Every field that can be filled in now, with those below a yes, in the rows and of records within the form. */
export function placedFields(fields: Field[], values: Values): Placed[] {
  return fields.flatMap((field): Placed[] => {
    const value = values[field.key]
    if (field.kind === 'rows') {
      return rowsOf(value).flatMap((row) => placedFields(row.fields ?? field.fields ?? [], row.values))
    }
    if (field.kind === 'record')
      return placedFields(recordFields(field, (value ?? {}) as Values), (value ?? {}) as Values)
    return [
      { field, value },
      ...(field.kind === 'answer' && same(value, 1) ? placedFields(field.fields ?? [], values) : []),
    ]
  })
}

/** The first field that keeps the form from being saved, and why. */
export function firstTrouble(fields: Field[], values: Values, counts: (field: Field) => boolean = () => true) {
  for (const { field, value } of placedFields(fields, values)) {
    const trouble = counts(field) && troubleOf(field, value)
    if (trouble) return { field, trouble, isMissing: isEmpty(field, value) }
  }
}
