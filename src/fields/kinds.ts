import { unsentError } from '@/shared/attachments'
import type { DictionaryItem } from '@/shared/fieldConf'
import { same } from '@/shared/codes'
import { localTime } from '@/shared/dates'
import { asStored, getText } from '@/shared/markup'
import { MASK } from '@/shared/masks'
import { areaText } from './address'
import { flatFields, type Field, type FieldKind, type ValueOf, type Values } from './field'
import { comparableNumber, numberError, normalizeNumber } from './numbers'
import { optionText } from './options'
import { activeFields } from './fieldStates'

export const isAttached = (kind?: FieldKind) => kind === 'files' || kind === 'images'
/**
 * Returns a function for the message at an empty required field. Files have the same message in all forms, `others`
 * provides those for other kinds.
 */
export const requiredMessage = (others: (field: Field) => string) => (field: Field) =>
  isAttached(field.kind) ? `请上传${field.label}` : others(field)

interface Kind<V> {
  isEmpty: (value: V, field: Field) => boolean
  /** The text shown for the value. */
  text: (value: V, field: Field) => string
  /** The error for an invalid value, or an empty text. */
  error?: (value: V, field: Field) => string
  /** Corrects the value when the field loses focus. */
  normalize?: (value: V, field: Field) => V
  /**
   * Converts a value for comparisons, if equal values may differ as JSON: records are compared by id, options in any
   * order. Returns `undefined` for empty values.
   */
  comparable?: (value: V, field: Field) => unknown
  /** Converts what the user has entered to the value of the form. */
  enter?: (entered: V, field: Field) => V
  /** The start of the message at an empty required field. */
  prompt: string
}

const asShown = (text: string, { mayHoldMarkup }: Field) => (mayHoldMarkup ? getText(text) : String(text))
const textRules: Kind<string> = {
  isEmpty: (text) => !String(text).trim(),
  text: asShown,
  comparable: asShown,
  enter(typed, { mayHoldMarkup, trimmed }) {
    const text = trimmed ? typed.trim() : typed
    return mayHoldMarkup ? asStored(text) : text
  },
  prompt: '请填写',
}
const hasNoId = ({ id }: ValueOf['link']) => same(id, 0) || same(id, '')
const linkRules: Kind<ValueOf['link']> = {
  isEmpty: hasNoId,
  text: ({ text }) => text,
  prompt: '请选择',
  // Without an id, the value is a title only, or one that only the field's own control understands.
  comparable: (record) =>
    hasNoId(record) ? record.text || undefined : record.id === undefined ? record : String(record.id),
}
/** Zero is the id of a record if there is one; otherwise, servers send it for "no record". */
const relationRules = { ...linkRules, isEmpty: (record: ValueOf['relation']) => hasNoId(record) && !record.text }
const fileRules: Kind<ValueOf['files']> = {
  isEmpty: (list) => !list.length,
  text: () => '',
  prompt: '请上传',
  error: unsentError,
  comparable: (list) => list.map(({ id, dicKey }) => String(id ?? dicKey)).sort(),
}

/** The first option of a question means "yes", the second "no". */
const answerTexts = ([yes, no]: DictionaryItem[] = []): Record<string, string | undefined> => ({
  1: yes?.dicValue ?? '是',
  0: no?.dicValue ?? '否',
})

/** The rules of each kind of field, independent of its control. */
const KINDS: { [K in FieldKind]: Kind<ValueOf[K]> } = {
  text: textRules,
  lines: textRules,
  number: {
    ...textRules,
    text: (typed, field) => (field.padded ? normalizeNumber(String(typed), field) : String(typed)),
    error: numberError,
    normalize: normalizeNumber,
    comparable: comparableNumber,
  },
  date: { isEmpty: (time) => !time, text: localTime, comparable: localTime, prompt: '请选择' },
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
    // The names of a region may contain blanks.
    comparable: ({ code, area, detail }) => [String(code || area || ''), detail ?? ''].join(' ').trim(),
  },
  relation: relationRules,
  link: linkRules,
  files: fileRules,
  images: fileRules,
  rows: { isEmpty: () => false, text: () => '', prompt: '请填写', comparable: comparableRows },
  record: {
    isEmpty: () => false,
    text: () => '',
    prompt: '请填写',
    comparable: (values, { fields }) => comparableValues(fields, values),
  },
}

/** The cast is safe: the values in forms match the kinds of their fields. */
const rulesOf = ({ kind }: Field) => KINDS[kind] as Kind<unknown>
const isGiven = (value: unknown) => value !== undefined && value !== null
/** Whether the rules of the kind apply: any field may hold the mask instead of a value. */
const isReadable = (value: unknown) => isGiven(value) && value !== MASK

/** The placeholder of an empty field. */
export const hintOf = (field: Field) => field.hint || (rulesOf(field).prompt === '请填写' ? '请输入' : '请选择')

export const isEmpty = (field: Field, value: unknown) =>
  !isGiven(value) || (value !== MASK && rulesOf(field).isEmpty(value, field))
export const textOf = (field: Field, value: unknown) =>
  isReadable(value) ? rulesOf(field).text(value, field) : value === MASK ? MASK : ''
export const normalize = (field: Field, value: unknown) =>
  (isReadable(value) && rulesOf(field).normalize?.(value, field)) || value

export function valueOf(field: Field, entered: unknown) {
  const { enter } = rulesOf(field)
  return enter && isReadable(entered) ? enter(entered, field) : entered
}

/** Converts the values of several fields for comparison. Returns `undefined` if all are empty. */
function comparableValues(fields: Field[] = [], values: Values) {
  const compared = flatFields(fields).map((field) => [field.key, comparable(values[field.key], field)] as const)
  return compared.some(([, value]) => value !== undefined) ? compared : undefined
}
/** A single empty row counts as no rows. */
function comparableRows(rows: ValueOf['rows'], { fields }: Field) {
  const compared = rows.map((row) => [String(row.id), comparableValues(row.fields ?? fields, row.values)])
  return compared.length === 1 && compared[0][1] === undefined ? undefined : compared
}
function comparable(value: unknown, field?: Field) {
  const bare = isReadable(value) && field ? (rulesOf(field).comparable ?? ((held) => held))(value, field) : value
  // A cleared field equals an untouched one.
  return bare === '' || bare === null || (Array.isArray(bare) && !bare.length) ? undefined : bare
}

/** Whether two values of a field are equal, by the rules of its kind. Without a field, their JSON is compared. */
export const isSameValue = (a: unknown, b: unknown, field?: Field) =>
  a === b || JSON.stringify(comparable(a, field)) === JSON.stringify(comparable(b, field))

/** Returns the error for an invalid value, or an empty text. */
export const parseError = (field: Field, value: unknown) =>
  (isReadable(value) && !field.readOnly && !field.isStored?.(value) && rulesOf(field).error?.(value, field)) || ''

/** Returns the error that prevents saving, or an empty text. An untouched switch is not missing: it is off. */
export function errorOf(field: Field, value: unknown) {
  if (field.readOnly) return ''
  const isMissing = field.required && field.kind !== 'switch' && isEmpty(field, value)
  return isMissing ? rulesOf(field).prompt + field.label : parseError(field, value)
}

/** Decides whether a check includes a field. */
export type FieldFilter = (field: Field, value: unknown) => boolean

/** Returns the first field that prevents saving, with its error. */
export function firstError(fields: Field[], values: Values, isIncluded: FieldFilter = () => true) {
  for (const { field, value } of activeFields(fields, values)) {
    const error = isIncluded(field, value) && errorOf(field, value)
    if (error) return { field, error, isMissing: isEmpty(field, value) }
  }
}
