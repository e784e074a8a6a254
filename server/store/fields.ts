import { entryOf } from '@/shared/codes'
import { keysOf } from '@/shared/dictionaries'
import { FIELD_TYPE, kindOf, type FieldConf, type KindName } from '@/shared/fieldConf'

export const isFileField = (field: Pick<FieldConf, 'fieldType'>) => ['files', 'images'].includes(kindOf(field) ?? '')

/** A field before it has its place in a module. */
type Row = Partial<FieldConf> &
  Pick<FieldConf, 'fieldType' | 'formCode' | 'fieldName'> & { dictionary?: number; options?: string[] }
type More = Partial<FieldConf>

const row =
  (kind: KindName) =>
  (formCode: string, fieldName: string, more: More = {}): Row => ({
    fieldType: FIELD_TYPE[kind],
    formCode,
    fieldName,
    ...more,
  })

export const text = row('text')
export const lines = row('lines')
export const region = row('address')
export const date = row('date')
export const files = row('files')
export const pictures = row('images')
export const toggle = row('switch')
/** Stands above several columns of numbers in a list. */
export const group = row('options')

export const number = (formCode: string, fieldName: string, decimalPointNum: number, more?: More): Row => ({
  ...row('number')(formCode, fieldName, more),
  decimalPointNum,
})

/** One of the module's dictionaries: its number and its values, in the order of their keys. */
type Dictionary = [dictionary: number, ...options: string[]]
const choice =
  (kind: KindName) =>
  (formCode: string, fieldName: string, [dictionary, ...options]: Dictionary, more?: More): Row => ({
    ...row(kind)(formCode, fieldName, more),
    dictionary,
    options,
  })

export const select = choice('option')
export const choices = choice('options')

/** The id of another record; its title shows under `tableCode`. `word` is the other module's path word. */
export const relation = (formCode: string, tableCode: string, fieldName: string, word: string, more?: More): Row => ({
  ...row('relation')(formCode, fieldName, more),
  tableCode,
  fieldCode: tableCode,
  apiRest: `/Api/${word}/queryDropDownList`,
})

export const required: More = { ifRequired: '1', ifFrequentlyUsed: '1' }
export const frequent: More = { ifFrequentlyUsed: '1' }
/** Kept by the server: shown, but never filled in. */
export const system: More = { ifSystem: '1', isAllowCustom: '0' }
export const notInLists: More = { ifShow: '0' }

const systemRows = [
  relation('createUser', 'createUserName', '创建人', 'user', system),
  date('createTime', '创建时间', { ...system, format: 'yyyy-MM-dd hh:mm' }),
  date('updateTime', '最后更新时间', { ...system, ...notInLists, format: 'yyyy-MM-dd hh:mm' }),
]

/** How wide lists show a field, until somebody drags its edge. The first column names the record. */
const TITLE_WIDTH = 140
const WIDTHS: Record<KindName, number | undefined> = {
  text: 100,
  lines: 140,
  option: undefined,
  address: 120,
  date: 96,
  files: undefined,
  images: undefined,
  number: 88,
  relation: 100,
  switch: undefined,
  options: undefined,
  answer: undefined,
  link: undefined,
}

/** A module's field configuration. */
export const fieldsOf = (code: string, rows: Row[]) => columns(code, [...rows, ...systemRows])

/** The fields of a table that nobody fills in. Ids, dictionary keys and places follow from the order given. */
export const columns = (code: string, rows: Row[]): FieldConf[] =>
  rows.map(({ dictionary, options, ...given }, i) => ({
    fieldId: `${code}${2001 + i}`,
    fieldClass: '2',
    fieldCode: given.formCode,
    tableCode: given.formCode,
    fieldWidth: 100,
    appFieldWidth: i ? entryOf(WIDTHS, kindOf(given)) : TITLE_WIDTH,
    ifShow: '1',
    isShowField: '1',
    showSort: i + 1,
    appShowSort: i + 1,
    ifFilter: '1',
    isFilterField: '1',
    filterSort: i + 1,
    ifEnabled: '1',
    ifFrequentlyUsed: '0',
    ifRequired: '0',
    isAllowCustom: '1',
    ifSort: '1',
    isDetailField: '1',
    ifSystem: '0',
    apiRest: '',
    inputPrompt: '',
    format: kindOf(given) === 'date' ? 'yyyy-MM-dd' : '',
    sort: i + 1,
    dictionaryList: options?.map((dicValue, n) => ({ dicKey: keysOf(code)(dictionary!, n + 1), dicValue })),
    ...given,
  }))

/** The key of a choice, by the text that people read. */
export const keyOf = (fields: FieldConf[], formCode: string, text: string) =>
  String(
    fields.find((field) => field.formCode === formCode)!.dictionaryList!.find(({ dicValue }) => dicValue === text)!
      .dicKey,
  )
