/** Quotations with their prices, those made and those received. */
import { same } from '@/shared/codes'
import { multiply } from '@/shared/decimals'
import { OFFER_STATE } from '@/shared/dictionaries'
import { FIELD_TYPE } from '@/shared/fieldConf'
import { QUOTATIONS } from '@/shared/modules'
import { RIGHT } from '@/shared/rights'
import { offersOf, quotations, type Price, type Quotation } from '../data/orders'
import { area, type Ask } from '../store/area'
import { columns, date, lines, number, required } from '../store/fields'
import { dateIn, recordsIn, textIn } from '../store/input'
import { linkableTitles } from '../store/module'
import { done, refuse } from '../store/outcome'
import { readOnly, recordsOf } from '../store/records'
import { need } from '../store/rights'
import { PRICE_PLACES, amountIn, customerOf, detailField, isOwn, listed, modelOf, nameFor, received } from './trade'

/** The price that holds now is the last one. */
const current = (prices: Price[]) => prices.at(-1) && Number(prices.at(-1)!.price)

function quotationAsTold(ask: Ask, quotation: Quotation) {
  const { id, productId, offerState, updateTime, quotationPriceList, discountPriceList, specialCasePriceList } =
    quotation
  return {
    id,
    productId,
    updateTime,
    customerName: nameFor(ask, quotation),
    productModel: modelOf(ask, productId),
    offerState: quotations.fields
      .find(({ formCode }) => formCode === 'offerState')!
      .dictionaryList!.find(({ dicKey }) => dicKey === offerState)!.dicValue,
    quotationPrice: current(quotationPriceList),
    discountPrice: current(discountPriceList),
    specialCasePrice: specialCasePriceList.map((special) => ({ ...special, price: Number(special.price) })),
  }
}

/** Whoever has just set or sent a price finds it at the top. */
const lastFirst = (found: Quotation[]) => found.sort((a, b) => b.updateTime.localeCompare(a.updateTime))

const quotedHere = (ask: Ask) =>
  received(
    ask,
    quotations,
    ({ customerName, offerState }) => offerState === OFFER_STATE.sent && isOwn(ask, customerOf(ask, customerName)),
  )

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
  .post('queryListForSupplier', (ask) => listed(ask, quotations, lastFirst(ask.all()), quotationAsTold))
  .post('queryListForTerminal', (ask) => listed(ask, quotations, lastFirst(quotedHere(ask)), quotationAsTold))
  .post('queryPriceList', (ask) => {
    need(ask, quotations.code + RIGHT.view)
    const { input, all } = ask
    const found = [...all(), ...quotedHere(ask)].find(({ id }) => same(id, input.id)) ?? refuse('报价不存在或已被删除')
    const latestFirst = (prices: Price[]) =>
      prices.map((price, i) => ({ ...price, state: i === prices.length - 1 ? '1' : '0' })).reverse()
    const { quotationPriceList, specialCasePriceList, discountPriceList } = found
    return {
      quotationPriceList: latestFirst(quotationPriceList),
      specialCasePriceList: latestFirst(specialCasePriceList),
      discountPriceList: latestFirst(discountPriceList),
    }
  })
  .post('send', (ask) => {
    need(ask, quotations.code + RIGHT.edit)
    const quotation = ask.one()
    if (quotation.offerState === OFFER_STATE.sent) refuse('该报价已发送')
    Object.assign(quotation, { offerState: OFFER_STATE.sent, updateTime: ask.world.now(), updateUser: ask.user.id })
    return done('发送成功')
  })

/** The quotation that a new price belongs to: there is one for each customer and product. A new price has to be sent. */
function quotationFor(ask: Ask) {
  need(ask, quotations.code + RIGHT.add)
  const { world, user, input } = ask
  const titles = linkableTitles(ask)
  if (!titles('customer', Number(input.customerName)) || !titles('product', Number(input.productId)))
    refuse('客户或产品已不存在，请重新选择')
  const table = world.table(quotations)
  const quotation =
    table
      .of(user.accKey)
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
  Object.assign(quotation, { offerState: OFFER_STATE.unsent, updateTime: world.now(), updateUser: user.id })
  return quotation
}

area('ordermanagementPrice')
  .get('selectPriceProductBySupplierName', (ask) => {
    const {
      world,
      input: { supplierName },
    } = ask
    if (!linkableTitles(ask)('cooperativePartner', Number(supplierName))) refuse('供应商已不存在，请重新选择')
    return offersOf(world, supplierName).map(({ id, productModel, unitPrice }) => ({
      key: id,
      value: `${productModel}--${multiply(unitPrice)}`,
    }))
  })
  .get('queryDropDownList', (ask) => {
    const quoted = new Set(
      recordsOf<Quotation>(ask, quotations.code)
        .all()
        .map(({ customerName }) => customerName),
    )
    return [...quoted].map((key) => ({ key, value: customerOf(ask, key) }))
  })
  .post('insertSpecialCasePrice', (ask) => {
    const updateTime = ask.world.now()
    const prices = recordsIn(ask.input.priceList, '价格').map(({ price, requirement, startTime, endTime }): Price => ({
      price: amountIn(price, '价格', PRICE_PLACES),
      requirement: textIn(requirement, '条件'),
      startTime: dateIn(startTime, '开始时间'),
      endTime: dateIn(endTime, '结束时间'),
      updateTime,
    }))
    if (!prices.length) refuse('请填写价格')
    const quotation = quotationFor(ask)
    quotation.specialCasePriceList.push(...prices)
    quotation.validityTerm = quotation.specialCasePriceList
      .map(({ endTime = '' }) => endTime.slice(0, 10))
      .sort()
      .at(-1)!
    return done('新增成功')
  })
  .post('insertDiscountPrice', (ask) => {
    const [{ price } = {}] = recordsIn(ask.input.priceList, '价格')
    const given = amountIn(price, '价格', PRICE_PLACES)
    quotationFor(ask).discountPriceList.push({ price: given, updateTime: ask.world.now() })
    return done('新增成功')
  })
