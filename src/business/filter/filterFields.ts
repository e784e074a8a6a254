/** The fields that a list can be filtered by, for the filter sheet as well as for filter panels. */
import { knownOptions } from '@/fields/options'
import { fieldRights } from '@/kit/fieldRights'
import { kindOf, type DictionaryItem, type FieldConf, type KindName } from '@/shared/fieldConf'
import { same, type Code } from '@/shared/codes'
import { PERIOD, RANGE_TYPE } from '@/shared/dates'
import { SHOW_TYPES } from '@/shared/dictionaries'
import { FIELD_WITHOUT_CHOICES } from '@/shared/fieldIds'

/** A field that a list can be filtered by. */
export interface FilterField extends FieldConf {
  /** Accepts one value instead of a list. */
  isSingle?: boolean
  /** The choice can be changed but not cleared. */
  isNotCancel?: boolean
}

export const PERIOD_NAMES: Record<number, string> = {
  [PERIOD.today]: '今天',
  [PERIOD.yesterday]: '昨天',
  [PERIOD.thisWeek]: '本周',
  [PERIOD.lastWeek]: '上周',
  [PERIOD.thisMonth]: '本月',
  [PERIOD.lastMonth]: '上月',
  [PERIOD.thisQuarter]: '本季度',
  [PERIOD.thisYear]: '本年',
}
/** Returns the names of the periods from one position to another. */
export const periodNames = (first: number, last: number) =>
  Object.fromEntries(Object.entries(PERIOD_NAMES).filter(([period]) => +period >= first && +period <= last))
/** The `type` of each period in a date filter, which has no quarters and years. */
export const PERIOD_TYPES = Object.fromEntries(
  Object.entries(periodNames(PERIOD.today, PERIOD.lastMonth)).map(([period, name]) => [`0${period}`, name]),
)

export interface RangeValue {
  type?: string
  beginTime?: string
  endTime?: string
}

/** Codes or names of a province, a city and a district, down to the chosen level. */
export interface RegionChoice {
  prov?: string
  city?: string
  dist?: string
}

/** Whether a value restricts the list: empty texts, lists and objects do not. */
export const isFilterSet = (value: unknown): boolean =>
  typeof value === 'object' && value !== null
    ? Object.values(value).some(isFilterSet)
    : value !== undefined && value !== null && value !== ''

/** How a field's value is chosen: chips on the sheet itself, or a drawer over it. */
type Control = 'chips' | 'drawer' | 'date' | 'address'
export interface Group {
  field: FilterField
  control: Control
  options: DictionaryItem[]
}

const MOST_CHIPS = 12
const SENT_STATES = SHOW_TYPES.map((dicValue, i): DictionaryItem => ({ dicKey: String(i), dicValue }))
/**
 * How each kind of field is filtered: by its options, by records or texts from the server, by a period or a region.
 * `undefined` excludes a kind from all filters.
 */
const FILTERED_BY: Record<KindName, 'choices' | 'records' | 'texts' | 'date' | 'address' | undefined> = {
  text: 'texts',
  lines: undefined,
  option: 'choices',
  address: 'address',
  date: 'date',
  files: undefined,
  images: undefined,
  number: undefined,
  relation: 'records',
  switch: undefined,
  options: undefined,
  answer: undefined,
  link: undefined,
}
export function filteredBy(field: Pick<FieldConf, 'fieldType'>) {
  const kind = kindOf(field)
  return kind && FILTERED_BY[kind]
}
/** Filter panels do not offer text fields. */
export const isInPanel = (field: Pick<FieldConf, 'fieldType'>) => ![undefined, 'texts'].includes(filteredBy(field))

function controlOf(field: FilterField, options: DictionaryItem[]): Control | undefined {
  const isStatistics = field.formCode === 'statistics'
  const by = filteredBy(field)
  if (by === 'choices' || (isStatistics && options.length)) return options.length > MOST_CHIPS ? 'drawer' : 'chips'
  if (by === 'date' || by === 'address') return by
  const isLookedUp = isStatistics || by === 'records' || (by === 'texts' && !!field.apiRest)
  return isLookedUp && !same(field.fieldId, FIELD_WITHOUT_CHOICES) ? 'drawer' : undefined
}

/** The fields that the filter sheet offers to the user, in display order. */
export const groupsOf = (fields: FilterField[]): Group[] =>
  fields
    .filter((field) => !same(field.isFilterField, 0) && fieldRights(field).isVisible)
    .sort((a, b) => (a.showSort ?? 0) - (b.showSort ?? 0))
    .flatMap((field) => {
      const options = field.formCode === 'showType' ? SENT_STATES : knownOptions(field)
      const control = controlOf(field, options)
      return control ? [{ field, control, options }] : []
    })

export const asList = <T>(value: unknown) => (Array.isArray(value) ? value : isFilterSet(value) ? [value] : []) as T[]

/** An empty key is a valid option, too: it means "all". */
export const isChosen = (value: unknown, key: Code) =>
  same(value, key) || asList<Code>(value).some((chosen) => same(chosen, key))

/** Returns the value after an option has been tapped. */
export function toggled({ isSingle, isNotCancel }: FilterField, value: unknown, key: Code) {
  const taken = isChosen(value, key)
  if (taken && isNotCancel) return value
  if (isSingle) return taken ? '' : key
  const keys = asList<Code>(value)
  return taken ? keys.filter((chosen) => !same(chosen, key)) : [...keys, key]
}

const DAY = { beginTime: ' 00:00:00', endTime: ' 23:59:59' }
const WRONG_ORDER = { beginTime: '开始时间不能大于结束时间', endTime: '结束时间不能小于开始时间' }
export type RangeEnd = keyof typeof DAY

/** Changes one end of a custom date range. Returns an error message if the range becomes invalid. */
export function withEnd({ beginTime, endTime }: RangeValue, end: RangeEnd, day: string): RangeValue | string {
  const range = { type: RANGE_TYPE.custom, beginTime, endTime, [end]: day + DAY[end] }
  const { beginTime: from, endTime: to } = range
  return from && to && from > to ? WRONG_ORDER[end] : range
}
