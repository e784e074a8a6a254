import { entryOf } from '@/shared/codes'
import { keysOf } from '@/shared/dictionaries'
import { FIELD_TYPE, kindOf, type FieldConf, type KindName } from '@/shared/fieldConf'

export const isFileField = (field: Pick<FieldConf, 'fieldType'>) => ['files', 'images'].includes(kindOf(field) ?? '')

/** A field before its id and its position in the module are known. */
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
/** A heading above several number columns of a list. */
export const group = row('options')

export const number = (formCode: string, fieldName: string, decimalPointNum: number, more?: More): Row => ({
  ...row('number')(formCode, fieldName, more),
  decimalPointNum,
})

/** The number of a dictionary in its module, and its options in the order of their keys. */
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

/**
 * A field that holds the id of another record; its title is sent under `tableCode`. `apiName` is that of the other
 * module.
 */
export const relation = (
  formCode: string,
  tableCode: string,
  fieldName: string,
  apiName: string,
  more?: More,
): Row => ({
  ...row('relation')(formCode, fieldName, more),
  tableCode,
  fieldCode: tableCode,
  apiRest: `/Api/${apiName}/queryDropDownList`,
})

export const required: More = { ifRequired: '1', ifFrequentlyUsed: '1' }
export const frequent: More = { ifFrequentlyUsed: '1' }
/** Lists can be filtered by the texts that their records contain in this field. */
export const filteredByText: More = { apiRest: '/Api/userConf/queryFieldValueList' }
/** Maintained by the server; users cannot edit it. */
export const system: More = { ifSystem: '1', isAllowCustom: '0' }
export const notInLists: More = { ifShow: '0' }
/** Places the column next to the title in lists. */
export const early: More = { appShowSort: 1 }
/** Places a column with user names next to the title. */
export const earlyName: More = { ...early, appFieldWidth: 72 }

const systemRows = [
  relation('createUser', 'createUserName', '创建人', 'user', system),
  date('createTime', '创建时间', { ...system, format: 'yyyy-MM-dd hh:mm' }),
  date('updateTime', '最后更新时间', { ...system, ...notInLists, format: 'yyyy-MM-dd hh:mm' }),
]

/** The initial column widths in lists; users can change them. The first column is the record's title. */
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

/** Returns the field configuration of a module, including the system fields. */
export const fieldsOf = (code: string, rows: Row[]) => columns(code, [...rows, ...systemRows])

/**
 * Returns the fields of a read-only table. Ids, dictionary keys and positions follow from the order of the rows. The ids
 * begin above those with a special meaning (`shared/fieldIds.ts`).
 */
export const columns = (code: string, rows: Row[]): FieldConf[] =>
  rows.map(({ dictionary, options, ...given }, i) => ({
    fieldId: `${code}${3001 + i}`,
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

/** Returns the key of an option by its text. */
export const keyOf = (fields: FieldConf[], formCode: string, text: string) =>
  String(
    fields.find((field) => field.formCode === formCode)!.dictionaryList!.find(({ dicValue }) => dicValue === text)!
      .dicKey,
  )
