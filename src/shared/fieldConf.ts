import { same, type Code } from './codes'

/** One choice of a select field. */
export interface DictionaryItem {
  /** The stored value: a code or an id, as the server sent it. */
  dicKey: Code
  /** The text shown. */
  dicValue?: string
}

/** The `visibleState` of a field that only the users in its list of authorities can see; without a list, nobody can. */
export const FIELD_HIDDEN = 2
/** Whom an authority applies to, by `correlationType`. */
export const AUTHORITY_FOR = { department: 1, user: 2 } as const
/** What an authority allows, by `operationType`. */
export const FIELD_OPERATION = { view: 1, edit: 2 } as const

/** Allows a user or a department to see or edit a field. */
export interface AccountFieldAuthority {
  /** Only read from the first element of a list. */
  visibleState?: number | string
  correlationType?: number | string
  correlationId: number | string
  /** The users of the department. */
  allUserIdList?: (number | string)[]
  operationType?: number | string
}

/**
 * The kinds of fields. The codes are the `fieldType` of a module's fields and the `type` of a template's fields.
 *
 * To add a kind, add its code here and its value type to `ValueOf` in `fields/field.ts`. The compiler then reports the
 * missing control and rules, in the app and on the server. Sample data create such fields with a line in
 * `server/store/fields.ts`. Do not use code 13: servers send it for template fields that no form shows.
 */
export const FIELD_TYPE = {
  text: '1',
  lines: '2',
  option: '3',
  address: '4',
  date: '5',
  files: '6',
  images: '7',
  number: '8',
  relation: '9',
  switch: '10',
  options: '11',
  /** A yes-no question. "Yes" shows further fields. */
  answer: '12',
  /** A record of another module. */
  link: '1000',
} as const
export type KindName = keyof typeof FIELD_TYPE

/** Types of entries in a field list that have no value of their own. */
export const GROUP_TYPE = {
  /** The visit of a follow-up, which has its own control in the form. */
  visit: '15',
  /** A heading over several columns. */
  columns: '66',
  /** The lines of an order, a shipment or a price list. */
  details: '88',
  /** A group of template fields that can be repeated. */
  rows: '2000',
} as const

const KINDS = new Map(Object.entries(FIELD_TYPE).map(([kind, type]): [string, KindName] => [type, kind as KindName]))

/** The right to a field of a form: "W" write, "R" read, "H" hidden. */
export type FieldRight = 'W' | 'R' | 'H'

/** A field of a module as the firm has configured it. Flags are "1" or "0". */
export interface FieldConf {
  fieldId: number | string
  /** One of `FIELD_TYPE` or `GROUP_TYPE`. */
  fieldType: string
  fieldClass?: string
  fieldCode: string
  /** The key of the value in requests. */
  formCode: string
  /** The key of the text in records. */
  tableCode: string
  fieldName: string
  fieldWidth?: number
  appFieldWidth?: number
  /** Whether lists show the field as a column. `isShowField` must be set, too. */
  ifShow?: string
  isShowField?: string
  showSort?: number
  appShowSort?: number
  /** Whether the filter panel offers the field. `isFilterField` and `ifEnabled` must be set, too. */
  ifFilter?: string
  isFilterField?: string
  filterSort?: number
  ifEnabled?: string
  /** Whether forms show the field among the required ones, before the others. */
  ifFrequentlyUsed?: string
  ifRequired?: string
  /** Whether add and edit forms show the field. */
  isAllowCustom?: string
  ifSort?: string
  isDetailField?: string
  ifSystem?: string
  /** The path from which a relation field loads its choices. */
  apiRest?: string
  /** The placeholder. */
  inputPrompt?: string
  /** The format of a date, for example "yyyy-MM-dd". */
  format?: string
  decimalPointNum?: number
  sort?: number
  textLength?: number
  dictionaryList?: DictionaryItem[]
  /** Applies if there is no list of authorities. */
  visibleState?: Code
  confAccountFieldAuthorityList?: AccountFieldAuthority[]
  /** The columns under a group column. */
  sonFields?: FieldConf[]
  /** "1": shows numbers with thousands separators. */
  ifMicrometer?: string
  /** Set by `filterFieldsForJur`. */
  canEdit?: boolean
}

type NamedField = Partial<FieldConf> & Pick<FieldConf, 'fieldCode' | 'fieldName'>

let created = 0

/** Creates a field that the server does not configure, with defaults for all other settings. */
export function createFields<T extends NamedField>(field: T, extra?: Partial<FieldConf>): FieldConf & T {
  if (!field.fieldCode || !field.fieldName) throw new Error('fieldCode,fieldName is required.')
  return {
    // Lists tell columns apart by this id, so it must be unique. Ids from the server are much larger.
    fieldId: created++,
    fieldType: FIELD_TYPE.text,
    fieldClass: '2',
    formCode: field.fieldCode,
    tableCode: field.fieldCode,
    ifShow: '1',
    isShowField: '1',
    showSort: 1,
    ifFilter: '1',
    isFilterField: '1',
    filterSort: 1,
    ifEnabled: '1',
    ifFrequentlyUsed: '0',
    ifRequired: '1',
    isAllowCustom: '1',
    ifSort: '1',
    isDetailField: '1',
    ifSystem: '1',
    apiRest: '',
    inputPrompt: '',
    format: 'yyyy-MM-dd',
    sort: 1,
    ...field,
    ...extra,
  }
}

/**
 * Returns a user's rights to a field. Users who may edit a record may fill in all of its fields, except those with a
 * list of authorities: only the editors named there can change them.
 */
export function rightsOn(
  { visibleState, confAccountFieldAuthorityList }: Pick<FieldConf, 'visibleState' | 'confAccountFieldAuthorityList'>,
  userId?: Code,
) {
  const authorities = confAccountFieldAuthorityList ?? []
  const granted = authorities.filter(({ correlationType, correlationId, allUserIdList }) =>
    same(correlationType, AUTHORITY_FOR.user)
      ? same(correlationId, userId)
      : same(correlationType, AUTHORITY_FOR.department) && !!allUserIdList?.some((id) => same(id, userId)),
  )
  const isEditor = granted.some(({ operationType }) => same(operationType, FIELD_OPERATION.edit))
  const state = authorities.length ? authorities[0].visibleState : visibleState
  const isVisible = granted.length > 0 || !same(state, FIELD_HIDDEN)
  return { isVisible, isEditor, mayFill: isEditor || (isVisible && !authorities.length) }
}

/** Whether add and edit forms show the field. */
export const isFormField = ({ ifEnabled, isAllowCustom }: Pick<FieldConf, 'ifEnabled' | 'isAllowCustom'>) =>
  same(ifEnabled, 1) && same(isAllowCustom, 1)

/** Returns the kind of a configured field, or `undefined` for group types. */
export const kindOf = ({ fieldType }: { fieldType?: Code }) => KINDS.get(String(fieldType))

/** Compares fields by their position in forms and detail pages: `fields.sort(sort)`. */
export const sort = (a: { sort?: number }, b: { sort?: number }) => (a.sort ?? 0) - (b.sort ?? 0)
