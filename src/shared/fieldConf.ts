import { same, type Code } from './codes'

/** One choice of a select field. */
export interface DictionaryItem {
  /** What is stored: a code or an id, as the server writes it. */
  dicKey: Code
  /** What is shown. */
  dicValue?: string
}

/** The `visibleState` of a field that is hidden from everybody whom its list of authorities does not name. */
export const FIELD_HIDDEN = 2
/** Whom an authority names: its `correlationType`. */
export const AUTHORITY_FOR = { department: 1, user: 2 } as const
/** What an authority allows: its `operationType`. */
export const FIELD_OPERATION = { view: 1, edit: 2 } as const

/** Who may see or edit a field. */
export interface AccountFieldAuthority {
  /** Counts in the first element of a list. */
  visibleState?: number | string
  correlationType?: number | string
  correlationId: number | string
  /** The people of the named department. */
  allUserIdList?: (number | string)[]
  operationType?: number | string
}

/**
 * The kinds of fields. Their codes travel as `fieldType` of a module's configuration and as `type` of a template's fields.
 *
 * A new kind needs its code here and in `ValueOf`, `fields/field.ts`, what a form holds in it. The compiler then asks for its
 * control and its rules, in the app and on the server. Sample data make such fields with a line in `server/store/fields.ts`.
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
  /** A question whose yes brings up further fields. */
  answer: '12',
  /** A record of another module. */
  link: '1000',
} as const
export type KindName = keyof typeof FIELD_TYPE

/** What stands among fields under a type of its own, but is not a value that the field's own control could hold. */
export const GROUP_TYPE = {
  /** Where a follow-up was written: the form has a control of its own for it. */
  visit: '15',
  /** A heading over several columns. */
  columns: '66',
  /** The lines of an order, a shipment or a price. */
  details: '88',
  /** Fields of a template that can be repeated. */
  rows: '2000',
} as const

const KINDS = new Map(Object.entries(FIELD_TYPE).map(([kind, type]): [string, KindName] => [type, kind as KindName]))

/** What a form allows with a field: "W" fill it in, "R" read it, "H" not even see it. */
export type FieldRight = 'W' | 'R' | 'H'

/** One field of a module as the firm configured it. Flags are "1" or "0". */
export interface FieldConf {
  fieldId: number | string
  /** One of `FIELD_TYPE` or `GROUP_TYPE`. */
  fieldType: string
  fieldClass?: string
  fieldCode: string
  /** The key under which a form posts the value. */
  formCode: string
  /** The key under which a record holds the text to show. */
  tableCode: string
  fieldName: string
  fieldWidth?: number
  appFieldWidth?: number
  /** A column of lists, when `isShowField` is set too. */
  ifShow?: string
  isShowField?: string
  showSort?: number
  appShowSort?: number
  /** Offered in the filter panel, when `isFilterField` and `ifEnabled` are set too. */
  ifFilter?: string
  isFilterField?: string
  filterSort?: number
  ifEnabled?: string
  /** Stands with the required fields, ahead of the others. */
  ifFrequentlyUsed?: string
  ifRequired?: string
  /** Shown in add and edit forms. */
  isAllowCustom?: string
  ifSort?: string
  isDetailField?: string
  ifSystem?: string
  /** Where a relation field reads its choices. */
  apiRest?: string
  /** The placeholder. */
  inputPrompt?: string
  /** The format of a date: "yyyy-MM-dd" and the like. */
  format?: string
  decimalPointNum?: number
  sort?: number
  textLength?: number
  dictionaryList?: DictionaryItem[]
  confAccountFieldAuthorityList?: AccountFieldAuthority[]
  /** The columns under a group column. */
  sonFields?: FieldConf[]
  /** "1": numbers show with commas between the thousands. */
  ifMicrometer?: string
  /** Set by `filterFieldsForJur`. */
  canEdit?: boolean
}

type NamedField = Partial<FieldConf> & Pick<FieldConf, 'fieldCode' | 'fieldName'>

let created = 0

/** A field that the server does not configure, with every setting that is not given. */
export function createFields<T extends NamedField>(field: T, extra?: Partial<FieldConf>): FieldConf & T {
  if (!field.fieldCode || !field.fieldName) throw new Error('fieldCode,fieldName is required.')
  return {
    // Far below the server's ids, and never the same twice: lists tell their columns apart by it.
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
 * Whether somebody may see a field, and whether the firm has named them among those who edit it. Whoever may write a
 * module's records may fill in all their fields, but for those where the firm has named who.
 */
export function rightsOn(
  { confAccountFieldAuthorityList: authorities }: Pick<FieldConf, 'confAccountFieldAuthorityList'>,
  userId?: Code,
) {
  const own = (authorities ?? []).filter(({ correlationType, correlationId, allUserIdList }) =>
    same(correlationType, AUTHORITY_FOR.user)
      ? same(correlationId, userId)
      : same(correlationType, AUTHORITY_FOR.department) && !!allUserIdList?.some((id) => same(id, userId)),
  )
  const isEditor = own.some(({ operationType }) => same(operationType, FIELD_OPERATION.edit))
  return {
    isVisible: own.length > 0 || !same(authorities?.[0]?.visibleState, FIELD_HIDDEN),
    isEditor,
    mayFill: isEditor || !authorities?.length,
  }
}

/** The kind of a configured field; `undefined` for what is no field of its own: a suite, a group of rows. */
export const kindOf = ({ fieldType }: { fieldType?: Code }) => KINDS.get(String(fieldType))

/** Orders fields as forms and detail pages show them: `fields.sort(sort)`. */
export const sort = (a: { sort?: number }, b: { sort?: number }) => (a.sort ?? 0) - (b.sort ?? 0)
