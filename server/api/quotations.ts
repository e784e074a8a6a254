/** Quotations: those that the user's firm has made, and those that it has received. */
import { same } from '@/shared/codes'
import { multiply } from '@/shared/decimals'
import { OFFER_STATE } from '@/shared/dictionaries'
import { FIELD_TYPE } from '@/shared/fieldConf'
import { QUOTATIONS } from '@/shared/modules'
import { RIGHT } from '@/shared/rights'
import { offersOf, quotations, type Price, type Quotation } from '../data/orders'
import type { Product } from '../data/product'
import { area, type Context } from '../store/area'
import { columns, date, lines, number, required } from '../store/fields'
import { checkPeriod, dateIn, recordsIn, textIn } from '../store/input'
import { linkableTitles } from '../store/module'
import { done, refuse } from '../store/outcome'
import { readOnly, recordsOf } from '../store/records'
import { need } from '../store/rights'
import { edit } from '../store/transaction'
import {
  amountIn,
  customerOf,
  detailField,
  firmName,
  isOwnFirm,
  recordPage,
  modelOf,
  otherFirmName,
  PRICE_PLACES,
  priceRights,
  received,
} from './trade'

/** The current price is the last one. */
const current = (prices: Price[]) => prices.at(-1) && Number(prices.at(-1)!.price)
/**
 * Times are compared as text. A price without an end time never ends, and one whose end equals the
 * present moment has not ended yet.
 */
const hasEnded = ({ endTime }: Price, now: string) => !!endTime && endTime < now
/**
 * A missing start time becomes an empty string, which sorts before any time, so such a price is
 * valid from the outset.
 */
const isValid = (price: Price, now: string) => !hasEnded(price, now) && (price.startTime ?? '') <= now

/**
 * Turns a stored quotation into a list row. The state code is replaced by its label, so each code
 * in use must be in the field's dictionary. Quotation and discount show just their last price,
 * undefined when there is none, whereas several special case prices can apply side by side: every
 * one that has not ended is returned, even if it has yet to start.
 */
function quotationReply(ctx: Context, quotation: Quotation) {
  const { id, productId, offerState, updateTime, quotationPriceList, discountPriceList, specialCasePriceList } =
    quotation
  return {
    id,
    productId,
    updateTime,
    customerName: otherFirmName(ctx, quotation),
    productModel: modelOf(ctx, productId),
    offerState: quotations.fields
      .find(({ formCode }) => formCode === 'offerState')!
      .dictionaryList!.find(({ dicKey }) => dicKey === offerState)!.dicValue,
    quotationPrice: current(quotationPriceList),
    discountPrice: current(discountPriceList),
    specialCasePrice: specialCasePriceList
      .filter((price) => !hasEnded(price, ctx.world.now()))
      .map((price) => ({ ...price, price: Number(price.price) })),
  }
}

/** Sorts the quotations by their last change, newest first. */
const sortByChange = (found: Quotation[]) => found.sort((a, b) => b.updateTime.localeCompare(a.updateTime))

/** Returns a quotation as its customer sees it, without changes that have not been sent. */
const sentVersion = (quotation: Quotation) => (quotation.offerState === OFFER_STATE.sent ? quotation : quotation.sent)

/**
 * Despite its name, customerName holds the id of a customer, as addPrices stores it; customerOf
 * resolves it before the comparison with the user's firm.
 */
const isForUs = ({ customerName }: Quotation, ctx: Context) => isOwnFirm(ctx, customerOf(ctx, customerName))
/**
 * A quotation that was never sent has no sent version; the empty array makes flatMap drop it.
 */
const quotedHere = (ctx: Context) =>
  received(ctx, quotations, isForUs).flatMap((quotation) => sentVersion(quotation) ?? [])
/** Whether another firm has quoted its product to the user's firm. */
export const isQuotedHere = ({ id }: Product, ctx: Context) =>
  ctx.world
    .table(quotations)
    .where('productId', id)
    .some((quotation) => sentVersion(quotation) && isForUs(quotation, ctx))

readOnly('ordermanagementShowPrice', quotations)
  .get('querySupplierFieldConf', () => [
    ...quotations.fields.filter(({ formCode }) => formCode !== 'validityTerm'),
    ...detailField(QUOTATIONS, 'specialCasePrice', '特案价'),
    ...columns(QUOTATIONS, [
      number('price', '价格', PRICE_PLACES, required),
      lines('requirement', '条件', { fieldType: FIELD_TYPE.text, inputPrompt: '请输入价格适用的条件' }),
      date('validityTerm', '有效期', required),
    ]),
  ])
  .post('queryListForSupplier', (ctx) => recordPage(ctx, quotations, sortByChange(ctx.all()), quotationReply))
  .post('queryListForTerminal', (ctx) => recordPage(ctx, quotations, sortByChange(quotedHere(ctx)), quotationReply))
  .post('queryPriceList', (ctx) => {
    need(ctx, quotations.code + RIGHT.view)
    const { input, all } = ctx
    // Quotations received from others are searched in their sent version, so a customer who asks
    // for the price history does not get prices that are still unsent.
    const found = [...all(), ...quotedHere(ctx)].find(({ id }) => same(id, input.id)) ?? refuse('报价不存在或已被删除')
    // The state is set before the order is turned, and map has made a new array by then, so
    // reverse leaves the stored list alone. Prices 10 and 12 come back as 12 with state '1', then
    // 10 with '0'.
    const latestFirst = (prices: Price[], isCurrent: (price: Price) => boolean) =>
      prices.map((price) => ({ ...price, state: isCurrent(price) ? '1' : '0' })).reverse()
    const { quotationPriceList, specialCasePriceList, discountPriceList } = found
    const now = ctx.world.now()
    return {
      quotationPriceList: latestFirst(quotationPriceList, (price) => price === quotationPriceList.at(-1)),
      specialCasePriceList: latestFirst(specialCasePriceList, (price) => isValid(price, now)),
      discountPriceList: latestFirst(discountPriceList, (price) => price === discountPriceList.at(-1)),
    }
  })
  .post('send', (ctx) => {
    need(ctx, quotations.code + RIGHT.edit)
    const quotation = ctx.one()
    if (quotation.offerState === OFFER_STATE.sent) refuse('该报价已发送')
    // The copy in sent is dropped because, in the sent state, sentVersion returns the quotation
    // itself.
    Object.assign(edit(quotation), {
      offerState: OFFER_STATE.sent,
      sent: undefined,
      updateTime: ctx.world.now(),
      updateUser: ctx.user.id,
    })
    return done('发送成功')
  })

/**
 * Returns the latest end day. Days sort correctly as text, and prices without an end sort first as
 * empty strings, so they count only when no price has an end. Ends on the 3rd, none and the 9th
 * give the 9th; an empty list gives an empty string.
 */
const lastDay = (prices: Price[]) =>
  prices
    .map(({ endTime = '' }) => endTime.slice(0, 10))
    .sort()
    .at(-1) ?? ''

/**
 * Adds prices to the quotation for a customer and a product; there is only one. Until it is sent again, the customer
 * sees its previous version.
 */
function addPrices(ctx: Context, list: 'specialCasePriceList' | 'discountPriceList', prices: Price[]) {
  need(ctx, quotations.code + RIGHT.add)
  const { world, user, input } = ctx
  const titles = linkableTitles(ctx)
  if (!titles('customer', Number(input.customerName)) || !titles('product', Number(input.productId)))
    refuse('客户或产品已不存在，请重新选择')
  const table = world.table(quotations)
  // An existing quotation of the firm for this pair is reused, whatever its state. Otherwise a new
  // one starts unsent with empty lists, and the code below treats both alike.
  const quotation =
    table
      .ofFirm(user.accKey)
      .find(
        ({ customerName, productId }) => same(customerName, input.customerName) && same(productId, input.productId),
      ) ??
    table.add({
      accKey: user.accKey,
      createUser: user.id,
      createTime: world.now(),
      customerName: Number(input.customerName),
      productId: Number(input.productId),
      offerState: OFFER_STATE.unsent,
      validityTerm: '',
      quotationPriceList: [],
      specialCasePriceList: [],
      discountPriceList: [],
    })
  // Must be read before the state changes to unsent below. After a quotation with price 10 was
  // sent, adding 9 keeps a copy with 10; adding 8 then finds the state unsent and carries that
  // same version on. The customer sees 10 until the next sending, while the list holds 10, 9, 8.
  const sent = sentVersion(quotation)
  // The copy is shallow and shares its price lists with the quotation. The new prices therefore go
  // into a new array; pushing them onto the old one would show them to the customer at once.
  Object.assign(edit(quotation), {
    sent: sent && { ...sent },
    [list]: [...quotation[list], ...prices],
    offerState: OFFER_STATE.unsent,
    updateTime: world.now(),
    updateUser: user.id,
  })
  // Runs after the new prices are in place so that they count. Discounts have no influence on the
  // term.
  quotation.validityTerm = lastDay(quotation.specialCasePriceList)
  return done('新增成功')
}

area('ordermanagementPrice')
  .get('selectPriceProductBySupplierName', (ctx) => {
    const {
      world,
      input: { supplierName },
    } = ctx
    if (!linkableTitles(ctx)('cooperativePartner', Number(supplierName))) refuse('供应商已不存在，请重新选择')
    // Users without the right to see prices still get the offers to choose from, but with the
    // model alone as the text.
    const seesPrices = priceRights(ctx).isVisible
    return offersOf(world, supplierName).map(({ id, productModel, unitPrice }) => ({
      key: id,
      value: seesPrices ? `${productModel}--${multiply(unitPrice)}` : productModel,
    }))
  })
  /** Returns the customers with a quotation, and the firms that have sent one. */
  .get('queryDropDownList', (ctx) => {
    need(ctx, quotations.code + RIGHT.view)
    // The sets reduce several quotations to one entry: a customer with three of them is listed
    // once, and so is a firm that has sent three.
    const quoted = new Set(
      recordsOf<Quotation>(ctx, quotations.code)
        .all()
        .map(({ customerName }) => customerName),
    )
    const senders = new Set(quotedHere(ctx).map(({ accKey }) => accKey))
    return [
      ...[...quoted].map((key) => ({ key, value: customerOf(ctx, key) })),
      ...[...senders].map((key) => ({ key, value: firmName(ctx, key) })),
    ]
  })
  .post('insertSpecialCasePrice', (ctx) => {
    const updateTime = ctx.world.now()
    const prices = recordsIn(ctx.input.priceList, '价格').map(({ price, requirement, startTime, endTime }): Price => ({
      price: amountIn(price, '价格', PRICE_PLACES),
      requirement: textIn(requirement, '条件'),
      startTime: dateIn(startTime, '开始时间'),
      endTime: dateIn(endTime, '结束时间'),
      updateTime,
    }))
    if (!prices.length) refuse('请填写价格')
    // Every period is checked before anything is stored, so one wrong period keeps the whole
    // request from adding prices.
    for (const { startTime = '', endTime = '' } of prices) checkPeriod(startTime, endTime)
    return addPrices(ctx, 'specialCasePriceList', prices)
  })
  .post('insertDiscountPrice', (ctx) => {
    // Only the first entry is used. The default object lets an empty list reach amountIn as a
    // missing price, where destructuring would otherwise throw.
    const [{ price } = {}] = recordsIn(ctx.input.priceList, '价格')
    const given = amountIn(price, '价格', PRICE_PLACES)
    return addPrices(ctx, 'discountPriceList', [{ price: given, updateTime: ctx.world.now() }])
  })
