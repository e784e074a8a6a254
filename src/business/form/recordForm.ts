import type { Field, Values } from '@/fields/field'
import { askFor, holdsFiles } from '@/fields/kinds'
import { writeField, type FormWays } from '@/fields/moduleFields'
import { fieldRights } from '@/kit/fieldRights'
import type { Page } from '@/kit/page'
import { api } from '@/kit/requests'
import { same, type Code } from '@/shared/codes'
import { kindOf, sort, type FieldConf } from '@/shared/fieldConf'
import { commonBusinessData, moduleCodeOf, moduleOf } from '@/shared/modules'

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

/** What a form asks for besides the fields that the firm has configured. */
export interface MoreFields {
  fields: (page: Page) => Promise<Field[]>
  /** What is posted of them. */
  body: (values: Values, fields: Field[]) => Values
}

/** What sets one form for new records apart from the others. */
export interface AddForm {
  /** The module's code. */
  code: (param: FormParam) => string | undefined
  paths: (param: FormParam) => { queryFieldConf: string; add: string }
  shows: (conf: FieldConf) => boolean
  order: (a: FieldConf, b: FieldConf) => number
  ways?: FormWays
  /** What is posted for a field that nobody has touched; without it, such a field is left out. */
  untouched?: ''
  /** How a required field is asked for by name. */
  ask?: (field: Field) => string
  /** The field that must not say what another record of the module says already. */
  uniqueTitle?: (param: FormParam) => string | undefined
  /** The button below the fields that saves; without it, the window's header has one. */
  button?: string
  /** By the module's word. */
  more?: Record<string, MoreFields | undefined>
}

const isRequired = ({ ifRequired }: FieldConf) => same(ifRequired, 1)

/** Pictures come behind all else, files behind the pictures. */
const FILES_LAST: (string | undefined)[] = ['images', 'files']
const turnOf = (field: FieldConf) => FILES_LAST.indexOf(kindOf(field))

/** Some fields ahead of the others, pictures and files behind all. */
export const leadingFirst =
  (leads = isRequired) =>
  (a: FieldConf, b: FieldConf) =>
    turnOf(a) - turnOf(b) || (turnOf(a) < 0 ? Number(leads(b)) - Number(leads(a)) : 0)
export const filesLast = (a: FieldConf, b: FieldConf) => turnOf(a) - turnOf(b) || sort(a, b)

/** Demands, bugs, wiki entries and products, by the module's code. */
export const byCode: AddForm = {
  code: ({ pageBusinessCode }) => pageBusinessCode,
  paths: ({ pageBusinessCode }) => commonBusinessData[pageBusinessCode!]!,
  shows: ({ ifSystem }) => !same(ifSystem, 1),
  order: sort,
  ask: askFor(({ label }) => `${label} 必填`),
  uniqueTitle: ({ pageBusinessCode }) => moduleOf(pageBusinessCode)?.title,
  button: '确定',
}

/** Any module, by its word. */
export const byWord: AddForm = {
  code: ({ type }) => moduleCodeOf(type),
  paths: ({ type }) => ({ queryFieldConf: api`Api/${type}/queryFieldConf`, add: api`Api/${type}/save` }),
  shows: ({ ifEnabled, isAllowCustom, formCode }) =>
    same(ifEnabled, 1) && same(isAllowCustom, 1) && formCode !== 'demandState',
  order: leadingFirst(),
  ways: { number: { padded: true } },
  ask: askFor(() => '请完善必填项目'),
  untouched: '',
}

/** What the form asks for: nobody is asked for what they may not fill in. */
export const confsOf = ({ shows, order }: Pick<AddForm, 'shows' | 'order'>, confs: FieldConf[]) =>
  confs.filter((conf) => shows(conf) && fieldRights(conf).mayFill).sort(order)

/** The files of all fields in one list, pictures first. */
export const postedFiles = (fields: Field[], values: Values) =>
  ['images', 'files'].flatMap((kind) =>
    fields.filter((field) => field.kind === kind).flatMap(({ key }) => values[key] ?? []),
  )

/**
 * The values of fields as they are posted, each under its key. A switch that nobody has touched is seen to be off. Files are
 * posted in a list of their own: their field counts as untouched.
 */
export const postedValues = (fields: Field[], values: Values, untouched?: ''): Values =>
  Object.fromEntries(
    fields.map((field) => {
      const value = holdsFiles(field) ? undefined : (values[field.key] ?? (field.kind === 'switch' ? '0' : undefined))
      return [field.key, value === undefined ? untouched : writeField(field, value)]
    }),
  )

/** What is posted for a new record. */
export const bodyOf = (
  { untouched }: AddForm,
  fields: Field[],
  values: Values,
  { businessCode, businessId }: FormParam,
): Values => ({
  ...postedValues(fields, values, untouched),
  bizAttachmentVoList: postedFiles(fields, values),
  businessCode,
  businessId,
})
