import { kindOf, type FieldConf, type KindName } from '@/shared/fieldConf'
import { same } from '@/shared/codes'
import { isBlank } from '@/shared/text'
import { dateTest, isDate } from './dates'
import { searchIn, textIn } from './input'
import { refuse } from './outcome'
import { fullRegionName } from './regions'

/** The value of a field: a key, code, id, number or text; empty text if there is none. */
export type Value = string | number

/** Returns the title of another module's record. */
export type Titles = (apiName: string, id: Value) => string

/** The properties of a field that are needed to show its values, and to parse them. */
export type ShownField = Pick<FieldConf, 'fieldType' | 'dictionaryList' | 'apiRest'>
type ParsedField = ShownField & Pick<FieldConf, 'fieldName'>

interface Kind {
  /** Converts a posted value to the stored one; refuses invalid values. */
  parse: (posted: string, field: ParsedField, titles: Titles) => Value
  /** Returns the display text; numbers stay numbers, so that lists can format them. */
  show: (value: Value, field: ShownField, titles: Titles) => Value
  /** Returns a test for values that match a filter. */
  test: (wanted: unknown, today: Date) => (value: Value) => boolean
}

const unchanged = <V extends Value>(value: V) => value

const wantedKeys = (wanted: unknown) => new Set((Array.isArray(wanted) ? wanted : [wanted]).map(String))
const oneOf = (wanted: unknown) => {
  const keys = wantedKeys(wanted)
  return (value: Value) => keys.has(String(value))
}

const options = (field: ShownField) => field.dictionaryList ?? []
const optionWith = (key: string, field: ShownField) => options(field).find(({ dicKey }) => same(dicKey, key))
const optionText = (field: ShownField, key: string) => optionWith(key, field)?.dicValue ?? key

/** Returns the key of an option. Some forms send its text instead. */
function optionKey(posted: string, field: ParsedField) {
  const option = optionWith(posted, field) ?? options(field).find(({ dicValue }) => dicValue === posted)
  return option?.dicKey ?? refuse(`${field.fieldName}没有此选项`)
}

/** Long numbers and those with a leading zero (phone and article numbers) stay texts, so that no digit is lost. */
const numberOrText = (posted: string) => (/^0\d|\d{16}/.test(posted) ? posted : Number(posted))

/** The forms of approvals and projects send "name,code,street". */
const regionCode = (written: string) => (written.includes(',') ? written.split(',')[1] : written)

const apiNameOf = ({ apiRest }: ShownField) => /Api\/(\w+)\//.exec(apiRest ?? '')?.[1] ?? ''

const text: Kind = {
  parse: unchanged,
  show: unchanged,
  test: (wanted) => (Array.isArray(wanted) ? oneOf(wanted) : searchIn(wanted)),
}

/** Forms send booleans in several ways. */
const yesOrNo: Kind = {
  parse: (posted) => (['1', 'true', '是'].includes(posted) ? '1' : '0'),
  show: (value) => (same(value, 1) ? '是' : '否'),
  test: oneOf,
}

const KINDS: Record<KindName, Kind> = {
  text,
  lines: text,
  option: { parse: optionKey, show: (value, field) => optionText(field, String(value)), test: oneOf },
  options: {
    parse: (posted, field) =>
      posted
        .split(';')
        .map((key) => optionKey(key, field))
        .join(';'),
    show: (value, field) =>
      String(value)
        .split(';')
        .map((key) => optionText(field, key))
        .join(';'),
    test: (wanted) => {
      const keys = wantedKeys(wanted)
      return (value) =>
        String(value)
          .split(';')
          .some((key) => keys.has(key))
    },
  },
  address: {
    parse(posted, field) {
      const code = regionCode(posted)
      return !code || fullRegionName(code) ? code : refuse(`${field.fieldName}有误`)
    },
    show: (value) => fullRegionName(String(value)),
    test(wanted) {
      const {
        prov = '',
        city = '',
        dist = '',
      } = typeof wanted === 'object' ? (wanted as Record<string, string>) : { prov: String(wanted) }
      const code = dist || city || prov
      return (value) => regionCode(String(value)).startsWith(code)
    },
  },
  date: {
    parse: (posted, field) => (isDate(posted) ? posted : refuse(`${field.fieldName}不是有效的日期`)),
    show: unchanged,
    test(wanted, today) {
      const fits = dateTest(wanted, today)
      return (value) => fits(String(value))
    },
  },
  number: {
    parse: (posted, field) =>
      posted.trim() && Number.isFinite(Number(posted))
        ? numberOrText(posted)
        : refuse(`${field.fieldName}不是有效的数字`),
    show: unchanged,
    test: oneOf,
  },
  relation: {
    parse: (posted, field, titles) =>
      titles(apiNameOf(field), posted) ? Number(posted) : refuse(`${field.fieldName}已不存在，请重新选择`),
    show: (value, field, titles) => titles(apiNameOf(field), value),
    test: oneOf,
  },
  switch: yesOrNo,
  answer: yesOrNo,
  // The values of these kinds are stored elsewhere: as linked records and as files.
  link: text,
  files: text,
  images: text,
}

/** Columns without a kind, such as the lines of an order, are treated as text. */
const rulesOf = (field: ShownField) => KINDS[kindOf(field) ?? 'text']

export const parseValue = (posted: unknown, field: ParsedField, titles: Titles): Value => {
  const typed = textIn(posted, field.fieldName, kindOf(field) === 'lines' ? 100_000 : 1000)
  return typed === '' ? '' : rulesOf(field).parse(typed, field, titles)
}

export const showValue = (value: Value | undefined, field: ShownField, titles: Titles): Value =>
  value === undefined || value === '' ? '' : rulesOf(field).show(value, field, titles)

export const showText = (value: Value | undefined, field: ShownField, titles: Titles) =>
  String(showValue(value, field, titles))

/** Returns `undefined` for invalid JSON. */
export function parseJson(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    return undefined
  }
}

/** In a query, lists and records arrive as JSON. */
const parseQueryValue = (wanted: unknown) =>
  typeof wanted === 'string' && /^(\[.*\]|\{.*\})$/s.test(wanted) ? (parseJson(wanted) ?? wanted) : wanted

/** Returns a test for values that match a filter; `undefined` if the filter is empty. */
export function valueTest(given: unknown, field: ShownField, today: Date) {
  const kind = rulesOf(field)
  const wanted = kind === text ? given : parseQueryValue(given)
  const isEmpty = isBlank(wanted) || (typeof wanted === 'object' && Object.values(wanted!).every(isBlank))
  return isEmpty ? undefined : kind.test(wanted, today)
}
