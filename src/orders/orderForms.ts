/** What sets the forms of orders, shipments and prices apart from each other. */
import { postedFiles, postedValues } from '@/business/form/recordForm'
import { rowsOf, type Field, type Values } from '@/fields/field'
import { moduleField, moduleFields, writeField, type FormWays } from '@/fields/moduleFields'
import { isOffered, knownOptions } from '@/fields/options'
import { fieldRights } from '@/kit/fieldRights'
import { FILE } from '@/shared/attachments'
import { same, type Code } from '@/shared/codes'
import { getNowFormatDate, type DateRange } from '@/shared/dates'
import { GROUP_TYPE, type FieldConf } from '@/shared/fieldConf'
import { ORDERS, QUOTATIONS, SHIPMENTS } from '@/shared/modules'
import PeriodField from './PeriodField.vue'

/** The record that the new one belongs to, where there is one. */
export interface OwnerParam {
  businessCode?: string
  businessId?: Code
}

export interface TradeForm {
  /** The module of what it makes. */
  code: string
  fields: string
  insert: string
  shows: (conf: FieldConf) => boolean
  /** The fields of each row of the detail field. */
  details: string[]
  /** All of a row has to be filled in, whatever the configuration says. */
  wholeRows?: true
  own?: (field: Field) => Field
  /** What it begins with. */
  values?: () => Values
  body: (values: Values, fields: Field[]) => Values
  /** The field with the supplier, whose price list fills in the prices. */
  supplier?: string
}

const isShown = ({ ifEnabled, isAllowCustom }: FieldConf) => same(ifEnabled, 1) && same(isAllowCustom, 1)
const isDetail = ({ fieldType }: FieldConf) => same(fieldType, GROUP_TYPE.details)

const ownWays: Record<string, Partial<Field> | undefined> = {
  validityTerm: { control: PeriodField },
  requirement: { kind: 'lines' },
}

/** Numbers are posted with all of their decimals. */
const ways: FormWays = { number: { padded: true } }

/** A field of a row. The product's choices come with it, though it is a relation. */
function detailField(conf: FieldConf): Field[] {
  const field = moduleField(conf, ways)
  const choices: Partial<Field> = conf.dictionaryList
    ? { kind: 'option', options: isOffered(conf.fieldCode) ? knownOptions(conf) : [] }
    : {}
  return field ? [{ ...field, amount: field.kind === 'number', ...choices, ...ownWays[field.key] }] : []
}

/**
 * The fields of a form that the user may fill in: the required ones and the rows first, pictures and files last.
 */
export function tradeFields(
  { shows, details, wholeRows, own = (field) => field }: TradeForm,
  configured: FieldConf[],
): Field[] {
  const confs = configured.filter((conf) => fieldRights(conf).mayFill)
  const asked = confs.filter((conf) => !details.includes(conf.formCode) && shows(conf))
  const usual = moduleFields(
    asked.filter((conf) => !isDetail(conf)),
    ways,
  ).map(own)
  const below = confs.filter(({ formCode }) => details.includes(formCode)).flatMap(detailField)
  const rows = asked.filter(isDetail).map(({ formCode: key, fieldName: label }): Field => ({
    key,
    kind: 'rows',
    label,
    addLabel: `新增${label}`,
    rowName: '明细',
    fields: wholeRows ? below.map((field) => ({ ...field, required: true })) : below,
  }))
  const turn = ({ kind, required }: Field) =>
    kind === 'images' ? 3 : kind === 'files' ? 4 : required ? 0 : kind === 'rows' ? 1 : 2
  return [...usual, ...rows].sort((a, b) => turn(a) - turn(b))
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
 * The rows of the detail field as they are posted: ids as texts, without empty values. `known` names values that are posted even if the user
 * has no field for them.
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

/** Files go to the server, those of prices as a shipment's; only an order's lie in the object store. Pictures always do. */
const toServer = (field: Field): Field =>
  field.kind === 'files'
    ? { ...field, uploads: 'server', about: { fileType: FILE.fileType, businessCode: SHIPMENTS }, withoutSize: true }
    : field

const order: TradeForm = {
  code: ORDERS,
  fields: 'Api/ordermanagementInfo/queryCustomerFieldConf',
  insert: 'Api/ordermanagementInfo/insert',
  shows: isShown,
  details: ['productId', 'number', 'price'],
  wholeRows: true,
  supplier: 'supplierName',
  values: () => ({ estimateTime: getNowFormatDate() }),
  body: (values, fields) => ({ ...usualBody(values, fields), infoDetailedList: postedRows(values, fields, ['price']) }),
}

/** The form offers the orders of the chosen customer. */
const ofCustomer: Field['within'] = {
  key: 'customerName',
  query: (customerName) => ({ customerName }),
  first: '请先选择客户',
}

const shipment: TradeForm = {
  code: SHIPMENTS,
  fields: 'Api/ordermanagementOutstock/querySupplierFieldConf',
  insert: 'Api/ordermanagementOutstock/insert',
  shows: isShown,
  details: ['productId', 'number'],
  wholeRows: true,
  own: (field) => (field.key === 'orderId' ? { ...field, within: ofCustomer } : toServer(field)),
  body: (values, fields) => ({ ...usualBody(values, fields), outstockDetailedList: postedRows(values, fields) }),
}

const QUOTED = ['customerName', 'productId']

/** Prices that hold under a condition and for a time. */
const specialPrice: TradeForm = {
  code: QUOTATIONS,
  fields: 'Api/ordermanagementShowPrice/querySupplierFieldConf',
  insert: 'Api/ordermanagementPrice/insertSpecialCasePrice',
  shows: (conf) => (QUOTED.includes(conf.formCode) && isShown(conf)) || conf.formCode === 'specialCasePrice',
  details: ['price', 'requirement', 'validityTerm'],
  own: toServer,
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
    (QUOTED.includes(conf.formCode) && isShown(conf)) || (conf.formCode === 'price' && same(conf.ifEnabled, 1)),
  details: [],
  own: (field) => (field.key === 'price' ? { ...field, label: '优惠价格', amount: true } : toServer(field)),
  body(values, fields) {
    const body = usualBody(values, fields)
    const price = body.price || undefined
    return { ...body, price, priceList: [{ price }] }
  },
}

export const orderForms = { order, shipment, specialPrice, discount }
