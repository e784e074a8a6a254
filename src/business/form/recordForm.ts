import { holdsFiles, KINDS, kindOf } from '@/fields/kinds'
import { GENERIC_KINDS } from '@/fields/tags'
import { fieldRights } from '@/kit/fieldRights'
import { sort, type FieldConf } from '@/shared/fieldConf'
import { businessTitleMap, commonBusinessData } from '@/shared/modules'
import { api } from '@/kit/requests'
import { attachmentsOf } from '@/shared/attachments'
import { same, type Code } from '@/shared/codes'
import type { ModuleRecord } from '../record'

/** A record's values by `formCode`; a field of files or pictures has its list. */
export type Values = Record<string, unknown>

export const valuesOf = (fields: FieldConf[], record: ModuleRecord): Values => Object.fromEntries(fields.map((field) =>
  [field.formCode, holdsFiles(field) ? attachmentsOf(record.bizAttachmentList, field.formCode) : record[field.formCode] ?? '']))

export const hasControl = (field: FieldConf) => GENERIC_KINDS.has(kindOf(field)!)

export const mayFill = (field: FieldConf) => fieldRights(field).mayFill

/** Pictures come behind all else, files behind the pictures. */
const turnOf = (field: FieldConf) => ['images', 'files'].indexOf(kindOf(field)!)
const inTurn = (fields: FieldConf[]) => [...fields].sort((a, b) => turnOf(a) - turnOf(b))

const isRequired = ({ ifRequired }: FieldConf) => same(ifRequired, 1)

/** The first required field that still waits for an answer. */
export const firstEmpty = (fields: FieldConf[], values: Values) =>
  fields.find((field) => isRequired(field) && KINDS[kindOf(field)!].isEmpty(values[field.formCode], field))

/** What to say then. */
export function missing(fields: FieldConf[], values: Values, ask: (field: FieldConf) => string = () => '请完善必填项目') {
  const empty = firstEmpty(inTurn(fields), values)
  return empty && (holdsFiles(empty) ? `请上传${empty.fieldName}` : ask(empty))
}

/** What a form for a new record is opened with. */
export interface FormParam {
  /** The module's word in the server's paths. */
  type: string
  /** The module's code, where the form goes by it. */
  pageBusinessCode?: string
  /** The record that a copy starts from. */
  id?: Code
  /** The record that the new one belongs to, and that record's module. */
  businessId?: Code
  businessCode?: string
}

/** What sets one form for new records apart from the others. */
export interface AddForm {
  paths: (param: FormParam) => { queryFieldConf: string; add: string }
  shows: (field: FieldConf) => boolean
  order: (a: FieldConf, b: FieldConf) => number
  /** What is posted for a field that nobody has touched; without it, such a field is left out. */
  untouched?: ''
  /** How a required field is asked for by name. */
  ask?: (field: FieldConf) => string
  /** The field that must not say what another record of the module says already. */
  uniqueTitle?: (param: FormParam) => string | undefined
  /** The button below the fields that saves; without it, the window's header has one. */
  button?: string
  /** What is asked for besides the fields, by the module's word. */
  extras?: Record<string, 'readers' | 'contacts' | undefined>
}

/** A part of a form that is no field. */
export interface FormExtra {
  missing?: () => string | undefined
  body: () => Values
}

/** Some fields ahead of the others, pictures and files behind all. */
export const leadingFirst = (leads: (field: FieldConf) => boolean) => (a: FieldConf, b: FieldConf) =>
  turnOf(a) - turnOf(b) || (holdsFiles(a) ? 0 : Number(leads(b)) - Number(leads(a)))

/** Customers, contacts and partners, by the module's word. */
const word: AddForm = {
  paths: ({ type }) => ({ queryFieldConf: api`Api/${type}/queryFieldConf`, add: api`Api/${type}/save` }),
  shows: ({ ifEnabled, isAllowCustom, formCode }) => same(ifEnabled, 1) && same(isAllowCustom, 1) && formCode !== 'demandState',
  order: leadingFirst(isRequired),
  untouched: '',
  extras: { wiki: 'readers' },
}

/** Demands, bugs, wiki entries and products, by the module's code. */
const code: AddForm = {
  paths: ({ pageBusinessCode }) => commonBusinessData[pageBusinessCode!]!,
  shows: ({ ifSystem }) => !same(ifSystem, 1),
  order: sort,
  ask: ({ fieldName }) => `${fieldName} 必填`,
  uniqueTitle: ({ pageBusinessCode }) => businessTitleMap[pageBusinessCode!],
  button: '确定',
}

const withContacts: AddForm = { ...word, order: (a, b) => turnOf(a) - turnOf(b) || sort(a, b), button: '提交', extras: { ...word.extras, customer: 'contacts' } }

export const addForms = { word, code, withContacts }
export type FormName = keyof typeof addForms

export const fieldsOf = ({ shows, order }: AddForm, fields: FieldConf[]) =>
  fields.filter((field) => shows(field) && hasControl(field) && mayFill(field)).sort(order)

/** A copy starts with all that the other record says. */
export const copyOf = (fields: FieldConf[], record: ModuleRecord): Values =>
  Object.fromEntries(Object.entries(valuesOf(fields, record)).filter(([, value]) => value !== ''))

/** What the windows are called, by the module's word. */
export const formTitles: Record<string, string | undefined> = {
  product: '新增产品',
  demand: '新增需求',
  project: '新增项目',
  projectTask: '新增任务',
  customer: '新增客户',
  cooperativePartner: '原厂',
  original: '原厂',
  agent: '代理商',
  bugList: '新增Buglist',
  wiki: '新增Wiki',
  workReport: '写工作报告',
  statis: '统计',
  routineFollowUpRecord: '跟进记录',
  linkman: '联系人',
  ordermanagementInfo: '新增订单',
}

/** What is posted for a new record. A switch that nobody has touched is seen to be off. */
export function bodyOf({ untouched }: AddForm, fields: FieldConf[], values: Values, { businessCode, businessId }: FormParam): Values {
  const written = fields.filter((field) => !holdsFiles(field))
  const attached = inTurn(fields).filter(holdsFiles)
  return {
    ...Object.fromEntries(written.map((field) => [field.formCode, values[field.formCode] ?? (kindOf(field) === 'switch' ? '0' : untouched)])),
    bizAttachmentVoList: attached.flatMap(({ formCode }) => values[formCode] ?? []),
    businessCode,
    businessId,
  }
}
