import type { Field, Values } from '@/fields/field'
import { requiredMessage, isAttached } from '@/fields/kinds'
import { olderFormOverrides, writeField, type KindOverrides } from '@/fields/moduleFields'
import { fieldRights } from '@/kit/fieldRights'
import type { Page } from '@/kit/page'
import { api } from '@/kit/http'
import { same, type Code } from '@/shared/codes'
import { isFormField, kindOf, sort, type FieldConf } from '@/shared/fieldConf'
import { moduleCodeOf, moduleOf } from '@/shared/modules'
import { commonBusinessData } from '@/shared/modulePaths'

/** The parameters of a form for a new record. */
export interface FormParam {
  /** The module's name in operation paths. */
  type: string
  /** The module's code, for forms that are identified by it. */
  pageBusinessCode?: string
  /** The record to copy. */
  id?: Code
  /** The record that the new one belongs to, and its module. */
  businessId?: Code
  businessCode?: string
}

/** Additional fields besides the configured ones. */
export interface MoreFields {
  /** Returns `undefined` on failure; the user has been notified. */
  fields: (page: Page) => Promise<Field[] | undefined>
  /** Returns their part of the request body. */
  body: (values: Values, fields: Field[]) => Values
}

/** What differs between the forms for new records. */
export interface AddForm {
  /** The module's code. */
  code: (param: FormParam) => string | undefined
  paths: (param: FormParam) => { queryFieldConf: string; add: string }
  shows: (conf: FieldConf) => boolean
  order: (a: FieldConf, b: FieldConf) => number
  kindOverrides?: KindOverrides
  /** The value to send for untouched fields. If it is not set, they are omitted. */
  untouched?: ''
  /** The message for an empty required field. */
  ask?: (field: Field) => string
  /** The title field, if titles must be unique within the module. */
  uniqueTitle?: (param: FormParam) => string | undefined
  /** The label of a save button below the fields. Without one, the window's header has the button. */
  button?: string
  /** Additional fields, by the module's name. */
  more?: Record<string, MoreFields | undefined>
}

const isRequired = ({ ifRequired }: FieldConf) => same(ifRequired, 1)

/** Pictures come after all other fields, files after the pictures. */
const FILES_LAST: (string | undefined)[] = ['images', 'files']
const rankOf = (field: FieldConf) => FILES_LAST.indexOf(kindOf(field))

/** Sorts the given fields first, pictures and files last. */
export const leadingFirst =
  (leads = isRequired) =>
  (a: FieldConf, b: FieldConf) =>
    rankOf(a) - rankOf(b) || (rankOf(a) < 0 ? Number(leads(b)) - Number(leads(a)) : 0)
export const filesLast = (a: FieldConf, b: FieldConf) => rankOf(a) - rankOf(b) || sort(a, b)

/** Demands, bugs, wiki entries and products; identified by the module's code. */
export const byCode: AddForm = {
  code: ({ pageBusinessCode }) => pageBusinessCode,
  paths: ({ pageBusinessCode }) => commonBusinessData[pageBusinessCode!]!,
  shows: ({ ifSystem }) => !same(ifSystem, 1),
  order: sort,
  ask: requiredMessage(({ label }) => `${label} 必填`),
  uniqueTitle: ({ pageBusinessCode }) => moduleOf(pageBusinessCode)?.title,
  button: '确定',
}

/** All other modules; identified by their name in operation paths. */
export const byApiName: AddForm = {
  code: ({ type }) => moduleCodeOf(type),
  paths: ({ type }) => ({ queryFieldConf: api`Api/${type}/queryFieldConf`, add: api`Api/${type}/save` }),
  shows: (conf) => isFormField(conf) && conf.formCode !== 'demandState',
  order: leadingFirst(),
  kindOverrides: { ...olderFormOverrides, number: { padded: true } },
  ask: requiredMessage(() => '请完善必填项目'),
  untouched: '',
}

/** The fields of the form. Leaves out fields that the user may not edit. */
export const confsOf = ({ shows, order }: Pick<AddForm, 'shows' | 'order'>, confs: FieldConf[]) =>
  confs.filter((conf) => shows(conf) && fieldRights(conf).mayFill).sort(order)

/** Returns the files of all fields in one list, pictures first. */
export const postedFiles = (fields: Field[], values: Values) =>
  ['images', 'files'].flatMap((kind) =>
    fields.filter((field) => field.kind === kind).flatMap(({ key }) => values[key] ?? []),
  )

/**
 * Returns the values of fields for the request, by their keys. An untouched switch counts as off. Files are sent in a
 * separate list, so their fields count as untouched.
 */
export const postedValues = (fields: Field[], values: Values, untouched?: ''): Values =>
  Object.fromEntries(
    fields.map((field) => {
      const value = isAttached(field.kind)
        ? undefined
        : (values[field.key] ?? (field.kind === 'switch' ? '0' : undefined))
      return [field.key, value === undefined ? untouched : writeField(field, value)]
    }),
  )

/** Builds the request body for a new record. */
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
