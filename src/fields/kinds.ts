import { isUnsent } from '@/shared/attachments'
import type { DictionaryItem } from '@/shared/fieldConf'
import { same } from '@/shared/codes'
import { MASK } from '@/shared/text'
import { areaText } from './address'
import { flatFields, type Field, type FieldKind, type ValueOf, type Values } from './field'
import { comparableNumber, numberError, normalizeNumber } from './numbers'
import { optionText } from './options'
import { activeFields } from './fieldStates'

export const isAttached = (kind?: FieldKind) => kind === 'files' || kind === 'images'
export const holdsFiles = ({ kind }: Pick<Field, 'kind'>) => isAttached(kind)
/** Words the request for a required field. Files are asked for by name in every form; each form has its own words for the rest. */
export const requiredMessage = (others: (field: Field) => string) => (field: Field) =>
  holdsFiles(field) ? `请上传${field.label}` : others(field)

interface Kind<V> {
  isEmpty: (value: V, field: Field) => boolean
  /** The value as people read it. */
  text: (value: V, field: Field) => string
  /** What is wrong with what was written; empty when nothing is. */
  error?: (value: V, field: Field) => string
  /** The value as it stands once the field is left. */
  normalize?: (value: V, field: Field) => V
  /**
   * What decides whether two values are the same, where their JSON may differ all the same: a record's id and not its title,
   * options in whatever order. `undefined` for a value that says nothing.
   */
  comparable?: (value: V, field: Field) => unknown
  /** How a required field asks. */
  prompt: string
}

const written: Kind<string> = { isEmpty: (text) => !String(text).trim(), text: String, prompt: '请填写' }
const hasNoId = ({ id }: ValueOf['link']) => same(id, 0) || same(id, '')
const linked: Kind<ValueOf['link']> = {
  isEmpty: hasNoId,
  text: ({ text }) => text,
  prompt: '请选择',
  // Without an id there is a title alone, or a value that only the field's own control knows.
  comparable: (record) =>
    hasNoId(record) ? record.text || undefined : record.id === undefined ? record : String(record.id),
}
const attached: Kind<ValueOf['files']> = {
  isEmpty: (list) => !list.length,
  text: () => '',
  prompt: '请上传',
  error: (list) => (list.some(isUnsent) ? '有未上传的内容，请重新上传或删除' : ''),
  comparable: (list) => list.map(({ id, dicKey }) => String(id ?? dicKey)).sort(),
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
    text: (typed, field) => (field.padded ? normalizeNumber(String(typed), field) : String(typed)),
    error: numberError,
    normalize: normalizeNumber,
    comparable: comparableNumber,
  },
  date: { ...written, prompt: '请选择' },
  option: {
    isEmpty: (key) => key === '',
    text: (key, { options }) => optionText(key, options),
    prompt: '请选择',
    comparable: String,
  },
  options: {
    isEmpty: (keys) => !keys.length,
    text: (keys, { options }) => keys.map((key) => optionText(key, options)).join(';'),
    prompt: '请选择',
    comparable: (keys) => keys.map(String).sort(),
  },
  switch: {
    isEmpty: () => false,
    text: (value) => (same(value, 1) ? '是' : '否'),
    prompt: '请选择',
    comparable: (value) => same(value, 1) || undefined,
  },
  answer: {
    isEmpty: (answer) => answer === '',
    text: (answer, { options }) => answerTexts(options)[answer] ?? '',
    prompt: '请选择',
    comparable: String,
  },
  address: {
    isEmpty: ({ code, detail }, { street }) => !code || (!!street && !detail?.trim()),
    text: (address) => [areaText(address), address.detail].filter(Boolean).join(' '),
    prompt: '请选择',
    // The names of a region are spelled with blanks or without.
    comparable: ({ code, area, detail }) => [String(code || area || ''), detail ?? ''].join(' ').trim(),
  },
  relation: linked,
  link: linked,
  files: attached,
  images: attached,
  rows: { isEmpty: () => false, text: () => '', prompt: '请填写', comparable: comparableRows },
  record: {
    isEmpty: () => false,
    text: () => '',
    prompt: '请填写',
    comparable: (values, { fields }) => comparableValues(fields, values),
  },
}

/** The rules fit the field's kind: the values that forms hold do, too. */
const rulesOf = ({ kind }: Field) => KINDS[kind] as Kind<unknown>
const isGiven = (value: unknown) => value !== undefined && value !== null
/** A field of any kind may hold the mask in place of its value: the rules of its kind do not apply to that. */
const isReadable = (value: unknown) => isGiven(value) && value !== MASK

/** What stands in an empty field. */
export const hintOf = (field: Field) => field.hint || (rulesOf(field).prompt === '请填写' ? '请输入' : '请选择')

export const isEmpty = (field: Field, value: unknown) =>
  !isGiven(value) || (value !== MASK && rulesOf(field).isEmpty(value, field))
export const textOf = (field: Field, value: unknown) =>
  isReadable(value) ? rulesOf(field).text(value, field) : value === MASK ? MASK : ''
export const normalize = (field: Field, value: unknown) =>
  (isReadable(value) && rulesOf(field).normalize?.(value, field)) || value

/** What the values of some fields come to when they are compared; `undefined` when none of them says anything. */
function comparableValues(fields: Field[] = [], values: Values) {
  const compared = flatFields(fields).map((field) => [field.key, comparable(values[field.key], field)] as const)
  return compared.some(([, value]) => value !== undefined) ? compared : undefined
}
/** A single row that nobody has filled in is none. */
function comparableRows(rows: ValueOf['rows'], { fields }: Field) {
  const told = rows.map((row) => [String(row.id), comparableValues(row.fields ?? fields, row.values)])
  return told.length === 1 && told[0][1] === undefined ? undefined : told
}
function comparable(value: unknown, field?: Field) {
  const bare = isReadable(value) && field ? (rulesOf(field).comparable ?? ((held) => held))(value, field) : value
  // A field that was emptied again is as empty as one that nobody has touched.
  return bare === '' || bare === null || (Array.isArray(bare) && !bare.length) ? undefined : bare
}

/** Whether two values of a field say the same, by the rules of its kind; without a field, whether they are written alike. */
export const isSameValue = (a: unknown, b: unknown, field?: Field) =>
  a === b || JSON.stringify(comparable(a, field)) === JSON.stringify(comparable(b, field))

/** What was written and cannot be read, in words. */
export const parseError = (field: Field, value: unknown) =>
  (isReadable(value) && !field.readOnly && rulesOf(field).error?.(value, field)) || ''

/** What is wrong with a field when the form is to be saved. A switch that nobody has touched is seen to be off. */
export function errorOf(field: Field, value: unknown) {
  if (field.readOnly) return ''
  const isMissing = field.required && field.kind !== 'switch' && isEmpty(field, value)
  return isMissing ? rulesOf(field).prompt + field.label : parseError(field, value)
}

/** Whether a check considers a field with what it holds. */
export type FieldFilter = (field: Field, value: unknown) => boolean

/** The first field that keeps the form from being saved, and why. */
export function firstError(fields: Field[], values: Values, counts: FieldFilter = () => true) {
  for (const { field, value } of activeFields(fields, values)) {
    const error = counts(field, value) && errorOf(field, value)
    if (error) return { field, error, isMissing: isEmpty(field, value) }
  }
}
