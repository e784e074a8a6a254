/** What differs between the forms for orders, shipments and prices. */
import { postedFiles, postedValues } from '@/business/form/recordForm'
import { rowsOf, type Field, type Values } from '@/fields/field'
import { moduleField, moduleFields, olderFormOverrides, writeField, type KindOverrides } from '@/fields/moduleFields'
import { knownOptions } from '@/fields/options'
import { fieldRights } from '@/kit/fieldRights'
import { FILE } from '@/shared/attachments'
import { same, type Code } from '@/shared/codes'
import { getNowFormatDate, type DateRange } from '@/shared/dates'
import { GROUP_TYPE, isFormField, type FieldConf } from '@/shared/fieldConf'
import { ORDERS, QUOTATIONS, SHIPMENTS } from '@/shared/modules'
import PeriodField from './PeriodField.vue'

/** The record that the new one belongs to, if any. */
export interface OwnerParam {
  businessCode?: string
  businessId?: Code
}

export interface TradeForm {
  /** The module of the new record. */
  code: string
  fields: string
  insert: string
  shows: (conf: FieldConf) => boolean
  /** The fields in each row. */
  details: string[]
  /** All fields of a row are required, regardless of the configuration. */
  wholeRows?: true
  /** Adapts a configured field to the form with these fields. */
  adapt?: (field: Field, fields: Field[]) => Field
  /** The initial values. */
  values?: () => Values
  body: (values: Values, fields: Field[]) => Values
  /** The supplier field. The supplier's price list fills in the prices. */
  supplier?: string
}

const isDetail = ({ fieldType }: FieldConf) => same(fieldType, GROUP_TYPE.details)

const rowOverrides: Record<string, Partial<Field> | undefined> = {
  validityTerm: { control: PeriodField },
  requirement: { kind: 'lines' },
}

/** Numbers are sent with all of their decimals. */
const kindOverrides: KindOverrides = { ...olderFormOverrides, number: { padded: true } }

/** Returns a field of a row. The product is a relation, but the server sends its options with the field. */
function detailField(conf: FieldConf): Field[] {
  const field = moduleField(conf, kindOverrides)
  const choices: Partial<Field> = conf.dictionaryList ? { kind: 'option', options: knownOptions(conf) } : {}
  return field ? [{ ...field, amount: field.kind === 'number', ...choices, ...rowOverrides[field.key] }] : []
}

/** Returns the fields that the user may edit: required ones and rows first, pictures and files last. */
export function tradeFields(
  { shows, details, wholeRows, adapt = (field) => field }: TradeForm,
  configured: FieldConf[],
): Field[] {
  const confs = configured.filter((conf) => fieldRights(conf).mayFill)
  const shown = confs.filter((conf) => !details.includes(conf.formCode) && shows(conf))
  const usual = moduleFields(
    shown.filter((conf) => !isDetail(conf)),
    kindOverrides,
  ).map((field, _, fields) => adapt(field, fields))
  const below = confs.filter(({ formCode }) => details.includes(formCode)).flatMap(detailField)
  const rows = shown.filter(isDetail).map(({ formCode: key, fieldName: label }): Field => ({
    key,
    kind: 'rows',
    label,
    addLabel: `新增${label}`,
    rowName: '明细',
    fields: wholeRows ? below.map((field) => ({ ...field, required: true })) : below,
  }))
  const rank = ({ kind, required }: Field) =>
    kind === 'images' ? 3 : kind === 'files' ? 4 : required ? 0 : kind === 'rows' ? 1 : 2
  return [...usual, ...rows].sort((a, b) => rank(a) - rank(b))
}

const usualBody = (values: Values, fields: Field[]): Values => ({
  ...postedValues(
    fields.filter(({ kind }) => kind !== 'rows'),
    values,
    '',
  ),
  bizAttachmentVoList: postedFiles(fields, values),
})

/**
 * Returns the rows as they are sent: ids as text, without empty values. `known` lists values that are sent even if the
 * user has no field for them.
 */
const postedRows = (values: Values, fields: Field[], known: string[] = []) =>
  fields
    .filter(({ kind }) => kind === 'rows')
    .flatMap(({ key, fields: below = [] }) =>
      rowsOf(values[key]).map((row) =>
        Object.fromEntries(
          [
            ...known.map((key) => [key, row.values[key] ?? '']),
            ...below.map((field) => [field.key, writeField(field, row.values[field.key])]),
          ]
            .filter(([, value]) => value !== '')
            .map(([key, value]) => [key, typeof value === 'number' ? String(value) : value]),
        ),
      ),
    )
    .filter((row) => Object.keys(row).length)

/**
 * Pictures, and the files of orders, go to the object store; other files go to the server, those of prices as a
 * shipment's.
 */
const toServer = (field: Field): Field =>
  field.kind === 'files'
    ? {
        ...field,
        uploads: 'server',
        attachmentInfo: { fileType: FILE.fileType, businessCode: SHIPMENTS },
        withoutSize: true,
        withoutDetails: undefined,
      }
    : field

const order: TradeForm = {
  code: ORDERS,
  fields: 'Api/ordermanagementInfo/queryCustomerFieldConf',
  insert: 'Api/ordermanagementInfo/insert',
  shows: isFormField,
  details: ['productId', 'number', 'price'],
  wholeRows: true,
  supplier: 'supplierName',
  values: () => ({ estimateTime: getNowFormatDate() }),
  body: (values, fields) => ({ ...usualBody(values, fields), infoDetailedList: postedRows(values, fields, ['price']) }),
}

/** Offers only the chosen customer's orders. Without a field for the customer, all orders are offered. */
const ofCustomer: NonNullable<Field['dependsOn']> = {
  key: 'customerName',
  query: (customerName) => ({ customerName }),
  hint: '请先选择客户',
}

const shipment: TradeForm = {
  code: SHIPMENTS,
  fields: 'Api/ordermanagementOutstock/querySupplierFieldConf',
  insert: 'Api/ordermanagementOutstock/insert',
  shows: isFormField,
  details: ['productId', 'number'],
  wholeRows: true,
  adapt: (field, fields) =>
    field.key === 'orderId' && fields.some(({ key }) => key === ofCustomer.key)
      ? { ...field, dependsOn: ofCustomer }
      : toServer(field),
  body: (values, fields) => ({ ...usualBody(values, fields), outstockDetailedList: postedRows(values, fields) }),
}

const QUOTED = ['customerName', 'productId']

/** Prices with a condition and a period of validity. */
const specialPrice: TradeForm = {
  code: QUOTATIONS,
  fields: 'Api/ordermanagementShowPrice/querySupplierFieldConf',
  insert: 'Api/ordermanagementPrice/insertSpecialCasePrice',
  shows: (conf) => (QUOTED.includes(conf.formCode) && isFormField(conf)) || conf.formCode === 'specialCasePrice',
  details: ['price', 'requirement', 'validityTerm'],
  adapt: toServer,
  body: (values, fields) => ({
    ...usualBody(values, fields),
    priceList: postedRows(values, fields).map(({ validityTerm, ...price }) => {
      const { startDate: startTime, endDate: endTime } = (validityTerm ?? {}) as Partial<DateRange>
      return { ...price, startTime, endTime }
    }),
  }),
}

/** One price for a customer and a product. */
const discount: TradeForm = {
  ...specialPrice,
  insert: 'Api/ordermanagementPrice/insertDiscountPrice',
  shows: (conf) =>
    (QUOTED.includes(conf.formCode) && isFormField(conf)) || (conf.formCode === 'price' && same(conf.ifEnabled, 1)),
  details: [],
  adapt: (field) => (field.key === 'price' ? { ...field, label: '优惠价格', amount: true } : toServer(field)),
  body(values, fields) {
    const body = usualBody(values, fields)
    const price = body.price || undefined
    return { ...body, price, priceList: [{ price }] }
  },
}

export const orderForms = { order, shipment, specialPrice, discount }
