/** What orders, shipments and quotations have in common: both firms see them, and most have lines of products. */
import { amountError } from '@/shared/amounts'
import { multiply, plainNumber } from '@/shared/decimals'
import { GROUP_TYPE, rightsOn, type FieldConf } from '@/shared/fieldConf'
import { ORDERS, PRODUCTS } from '@/shared/modules'
import { RIGHT } from '@/shared/rights'
import { customers } from '../data/customer'
import type { Line } from '../data/orders'
import { products } from '../data/product'
import type { Context, Input } from '../store/area'
import { columns, number, relation, required } from '../store/fields'
import { recordsIn, textIn } from '../store/input'
import { linkableTitles, titlesOf, type RecordModule } from '../store/module'
import { refuse } from '../store/outcome'
import { paged } from '../store/paging'
import { recordsOf } from '../store/records'
import { need } from '../store/rights'
import { testsOf } from '../store/search'
import type { Stored } from '../store/table'

export const firmName = ({ world }: Context, accKey: string) => world.firms.get(accKey)?.name ?? ''

/** Returns the records that other firms have sent to the user's firm, newest first. */
export const received = <R extends Stored>(
  ctx: Context,
  source: RecordModule<R>,
  isReceived: (record: R, ctx: Context) => boolean,
) =>
  ctx.world
    .table(source)
    .all()
    .filter((record) => record.accKey !== ctx.user.accKey && isReceived(record, ctx))
    .reverse()
export const isOwnFirm = (ctx: Context, name?: string) => name === firmName(ctx, ctx.user.accKey)

type ToReply<R> = (ctx: Context, record: R) => object

const isSeen = (field: FieldConf, { user }: Context) => rightsOn(field, user.id).isVisible

/** Returns a version of `toReply` that leaves out the fields that the user may not see. */
export function withVisibleFields<R extends Stored>(ctx: Context, { fields }: RecordModule<R>, toReply: ToReply<R>) {
  const closed = new Set(
    fields.filter((field) => !isSeen(field, ctx)).flatMap(({ formCode, tableCode }) => [formCode, tableCode]),
  )
  return (record: R) => Object.fromEntries(Object.entries(toReply(ctx, record)).filter(([key]) => !closed.has(key)))
}

/** Returns a page of records. The receiving firm sees the sender in place of the customer. */
export function recordPage<R extends Stored>(ctx: Context, source: RecordModule<R>, found: R[], toReply: ToReply<R>) {
  need(ctx, source.code + RIGHT.view)
  const seen = source.fields.filter((field) => isSeen(field, ctx))
  const titles = titlesOf(ctx)
  const tests = testsOf<object>(ctx, seen, ctx.input, (apiName, id) => firmName(ctx, String(id)) || titles(apiName, id))
  const withSender = (record: R) =>
    record.accKey === ctx.user.accKey ? record : { ...record, customerName: record.accKey }
  return paged(
    found.filter((record) => tests.every((test) => test(withSender(record)))),
    ctx.input,
    withVisibleFields(ctx, source, toReply),
  )
}

export const modelOf = ({ world }: Context, id: number) => world.table(products).find(id)?.productModel ?? ''
export const customerOf = ({ world }: Context, id: number) => world.table(customers).find(id)?.customerName ?? ''

/** Returns the name of the other firm: the customer's for the sender, the sender's for the customer. */
export const otherFirmName = (ctx: Context, { accKey, customerName }: Stored & { customerName: number }) =>
  accKey === ctx.user.accKey ? customerOf(ctx, customerName) : firmName(ctx, accKey)

// ---- the lines of orders and shipments

export const PRICE_PLACES = 4
/** Returns a posted quantity or price. Invalid amounts are refused, not rounded: orders and payments depend on them. */
export function amountIn(value: unknown, name: string, places = 0) {
  const amount = plainNumber(textIn(value, name)) ?? '0'
  const error = amountError(amount, places)
  return error ? refuse(`${name}：${error}`) : multiply(amount)
}

export const productField = (ctx: Context): FieldConf[] => {
  const [field] = columns(PRODUCTS, [relation('productId', 'productModel', '产品型号', 'product', required)])
  return [
    {
      ...field,
      dictionaryList: recordsOf<Stored & { productModel: string }>(ctx, products.code)
        .all()
        .map(({ id, productModel }) => ({ dicKey: String(id), dicValue: productModel })),
    },
  ]
}
export const detailField = (code: string, formCode: string, fieldName: string) =>
  columns(code, [{ fieldType: GROUP_TYPE.details, formCode, fieldName, ...required }])
export const quantityField = columns(ORDERS, [number('number', '数量', 0, required)])
export const priceField = columns(ORDERS, [number('price', '单价', PRICE_PLACES, required)])
export const priceRights = ({ user }: Context) => rightsOn(priceField[0], user.id)

/** Returns the posted lines; refuses incomplete ones. Lines of orders have a price, which `priceOf` returns. */
export function linesIn(ctx: Context, value: unknown, priceOf?: (line: Input) => string): Line[] {
  const titles = linkableTitles(ctx)
  const posted = recordsIn(value, '明细')
  if (!posted.length) refuse('请填写明细')
  return posted.map((line) => {
    const { productId, number } = line
    if (!titles('product', Number(productId))) refuse('产品已不存在，请重新选择')
    return {
      productId: Number(productId),
      number: amountIn(number, '数量'),
      ...(priceOf && { price: priceOf(line) }),
    }
  })
}
