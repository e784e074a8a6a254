import { splitNameAndSize } from '@/shared/attachments'
import { same } from '@/shared/codes'
import { amountTrouble } from '@/shared/amounts'
import { exactly, multiply, plainNumber } from '@/shared/decimals'
import { OFFER_STATE, ORDER_STATE, SHIPMENT_STATE } from '@/shared/dictionaries'
import { FIELD_TYPE, GROUP_TYPE, rightsOn, type FieldConf } from '@/shared/fieldConf'
import { ORDERS, PRODUCTS, QUOTATIONS, SHIPMENTS } from '@/shared/modules'
import { RIGHT } from '@/shared/rights'
import { customers } from '../data/customer'
import {
  amountOf,
  COURIERS,
  offersOf,
  orderNumber,
  orders,
  quotations,
  shipmentNumber,
  shipments,
  shippedOf,
  totalAmount,
  totalNumber,
  type Line,
  type Order,
  type Price,
  type Quotation,
  type Shipment,
} from '../data/orders'
import { partners } from '../data/partner'
import { products } from '../data/product'
import { area, type Ask } from '../store/area'
import { columns, date, lines, number, relation, required } from '../store/fields'
import { dateIn, recordsIn, textIn } from '../store/input'
import { linkableTitles, type RecordModule } from '../store/module'
import { done, refuse } from '../store/outcome'
import { paged } from '../store/paging'
import { readOnly, recordsOf } from '../store/records'
import { need } from '../store/rights'
import { add } from '../store/saving'
import { testsOf } from '../store/search'
import type { Stored, StoredFile } from '../store/table'

const firmName = ({ world }: Ask, accKey: string) => world.firms.find((firm) => firm.accKey === accKey)?.name ?? ''

/** What other firms have sent to the person's own. */
const received = <R extends Stored>(ask: Ask, source: RecordModule<R>, isReceived: (record: R, ask: Ask) => boolean) =>
  ask.world
    .table(source)
    .all()
    .filter((record) => record.accKey !== ask.user.accKey && isReceived(record, ask))
    .reverse()
const isOwn = (ask: Ask, name?: string) => name === firmName(ask, ask.user.accKey)

type AsTold<R> = (ask: Ask, record: R) => object

const isSeen = (field: FieldConf, { user }: Ask) => rightsOn(field, user.id).isSeen

/** Leaves out of what is told of a record the fields that are closed to the user. */
function openValues<R extends Stored>(ask: Ask, { fields }: RecordModule<R>, told: AsTold<R>) {
  const closed = new Set(
    fields.filter((field) => !isSeen(field, ask)).flatMap(({ formCode, tableCode }) => [formCode, tableCode]),
  )
  return (record: R) => Object.fromEntries(Object.entries(told(ask, record)).filter(([key]) => !closed.has(key)))
}

/** A page of records, as both sides see them. */
function listed<R extends Stored>(ask: Ask, source: RecordModule<R>, found: R[], told: AsTold<R>) {
  need(ask, source.code + RIGHT.view)
  const seen = source.fields.filter((field) => isSeen(field, ask))
  const tests = testsOf<R>(ask, seen, ask.input)
  return paged(
    found.filter((record) => tests.every((test) => test(record))),
    ask.input,
    openValues(ask, source, told),
  )
}

const modelOf = ({ world }: Ask, id: number) => world.table(products).find(id)?.productModel ?? ''
const customerOf = ({ world }: Ask, id: number) => world.table(customers).find(id)?.customerName ?? ''

/** Each firm reads the other's name: the one who ships or quotes its customer's, the customer the sender's. */
const nameFor = (ask: Ask, { accKey, customerName }: Stored & { customerName: number }) =>
  accKey === ask.user.accKey ? customerOf(ask, customerName) : firmName(ask, accKey)

// ---- the lines of orders and shipments

const PRICE_PLACES = 4
/** Something is ordered and paid for by it: what does not fit is refused, not rounded. */
function amountIn(value: unknown, name: string, places = 0) {
  const amount = plainNumber(textIn(value, name)) ?? '0'
  const trouble = amountTrouble(amount, places)
  return trouble ? refuse(`${name}：${trouble}`) : multiply(amount)
}

const productField = (ask: Ask): FieldConf[] => {
  const [field] = columns(PRODUCTS, [relation('productId', 'productModel', '产品型号', 'product', required)])
  return [
    {
      ...field,
      dictionaryList: recordsOf<Stored & { productModel: string }>(ask, products.code)
        .all()
        .map(({ id, productModel }) => ({ dicKey: String(id), dicValue: productModel })),
    },
  ]
}
const detailField = (code: string, formCode: string, fieldName: string) =>
  columns(code, [{ fieldType: GROUP_TYPE.details, formCode, fieldName, ...required }])
const quantityField = columns(ORDERS, [number('number', '数量', 0, required)])
const priceField = columns(ORDERS, [number('price', '单价', PRICE_PLACES, required)])

/** The posted lines. All of them have to be complete. */
function linesIn(ask: Ask, value: unknown, withPrice: boolean): Line[] {
  const titles = linkableTitles(ask)
  const posted = recordsIn(value, '明细')
  if (!posted.length) refuse('请填写明细')
  return posted.map(({ productId, number, price }) => {
    if (!titles('product', Number(productId))) refuse('产品已不存在，请重新选择')
    return {
      productId: Number(productId),
      number: amountIn(number, '数量'),
      ...(withPrice && { price: amountIn(price, '单价', PRICE_PLACES) }),
    }
  })
}

// ---- orders

function countdown({ world }: Ask, { estimateTime, orderState }: Order, share: number) {
  if (share >= 1) return '已发齐'
  if (orderState !== ORDER_STATE.received) return '未开始'
  const days = Math.round((Date.parse(estimateTime) - Date.parse(world.today.format('YYYY-MM-DD'))) / 86_400_000)
  return days < 0 ? `已超期${-days}天` : `倒计时${days}天`
}

function orderAsTold(ask: Ask, order: Order) {
  const { id, accKey, supplierName, estimateTime, remark, createTime, receiveTime, receiveUser, details } = order
  const ordered = totalNumber(order)
  const deliveredProportion = Number(ordered)
    ? Number((Number(shippedOf(ask.world, order)) / Number(ordered)).toFixed(4))
    : 0
  return {
    id,
    orderNumber: order.orderNumber,
    orderState: order.orderState,
    estimateTime,
    remark,
    createTime,
    receiveTime,
    customerName: nameFor(ask, order),
    supplierName: ask.world.table(partners).find(supplierName)?.companyName ?? firmName(ask, accKey),
    receiveUserName: ask.world.nameOf(receiveUser),
    deliveredProportion,
    totalAmount: exactly(totalAmount(order)),
    totalNumber: exactly(ordered),
    estimateTimeCountdown: countdown(ask, order, deliveredProportion),
    orderDetailed: details.map((line) => ({
      productId: line.productId,
      productModel: modelOf(ask, line.productId),
      price: exactly(multiply(line.price)),
      number: exactly(line.number),
      totalAmount: exactly(amountOf(line)),
    })),
  }
}

const inOrder = ({ input }: Ask, found: Order[]) =>
  input.orderBy === 'receiveTime' ? found.sort((a, b) => b.receiveTime.localeCompare(a.receiveTime)) : found

const isOrderedHere = ({ supplierName, orderState }: Order, ask: Ask) =>
  orderState !== ORDER_STATE.unsent && isOwn(ask, ask.world.table(partners).find(supplierName)?.companyName)

readOnly('ordermanagementInfo', {
  ...orders,
  receivedBy: isOrderedHere,
  wholeOf: (id, { world }) =>
    world
      .table(orders)
      .all()
      .find(({ orderNumber }) => orderNumber === String(id))?.id,
})
  .get('queryCustomerFieldConf', (ask) => [
    ...orders.fields,
    ...detailField(ORDERS, 'orderDetailed', '订单明细'),
    ...productField(ask),
    ...quantityField,
    ...priceField,
  ])
  .post('queryCustomerList', (ask) => listed(ask, orders, inOrder(ask, ask.all()), orderAsTold))
  .post('querySupplierList', (ask) =>
    listed(ask, orders, inOrder(ask, received(ask, orders, isOrderedHere)), orderAsTold),
  )
  .post('queryOrderDetail', (ask) =>
    openValues(
      ask,
      orders,
      orderAsTold,
    )(
      ask.input.id
        ? ask.one()
        : ask.one(ask.all().find(({ orderNumber }) => same(orderNumber, ask.input.orderNumber))?.id),
    ),
  )
  .post('queryAttachmentList', (ask) => {
    const { stored, one, input } = ask
    const files = stored(one()).bizAttachmentList as (StoredFile & { createUser: number; createTime: string })[]
    return paged(
      files,
      { rows: 1000, ...input },
      ({ showName, dicValue, fileType, fileSize, dicKey, createUser, createTime }) => ({
        showName: showName || splitNameAndSize(dicValue).name,
        fileType,
        fileSize,
        dicKey,
        physicalPath: dicKey,
        createTime,
        createUserName: ask.world.nameOf(createUser),
      }),
    )
  })
  .post('insert', (ask) => {
    need(ask, orders.code + RIGHT.add)
    const details = linesIn(ask, ask.input.infoDetailedList, true)
    const { world } = ask
    const number = orderNumber(world.now(), world.table(orders).all().length + 1)
    // What somebody submits goes to the supplier at once.
    const { id } = add(
      {
        ...orders,
        complete: () => ({
          orderNumber: number,
          orderState: ORDER_STATE.waiting,
          receiveTime: '',
          receiveUser: '' as const,
          details,
        }),
      },
      ask,
    )
    return done('新增成功，等待供应商接收', id)
  })

/** The columns of an order's lines, as the person may see them. */
area('ordermanagementPlaceOrder').get('queryFieldConf', (ask) => [
  ...productField(ask),
  ...quantityField,
  ...priceField,
])

// ---- shipments

function shipmentAsTold(ask: Ask, note: Shipment) {
  const { id, shipmentState, createTime, sendTime, receiveTime, receiveUser, details } = note
  return {
    id,
    shipmentNumber: note.shipmentNumber,
    shipmentState,
    createTime,
    sendTime,
    receiveTime,
    customerName: nameFor(ask, note),
    receiveUserName: ask.world.nameOf(receiveUser),
    deliveryDetailed: details.map(({ productId, number }) => ({
      productId,
      productModel: modelOf(ask, productId),
      number: Number(number),
    })),
  }
}

const isShippedHere = ({ customerName, shipmentState }: Shipment, ask: Ask) =>
  shipmentState !== SHIPMENT_STATE.unsent && isOwn(ask, customerOf(ask, customerName))

readOnly('ordermanagementOutstock', shipments)
  .get('querySupplierFieldConf', (ask) => [
    ...shipments.fields,
    ...detailField(SHIPMENTS, 'deliveryDetailed', '出货明细'),
    ...productField(ask),
    ...quantityField,
  ])
  .get('queryCourierCompany', () =>
    COURIERS.map((value, i) => ({
      key: shipments.fields.find(({ formCode }) => formCode === 'freightCompanyId')!.dictionaryList![i].dicKey,
      value,
    })),
  )
  .post('querySupplierList', (ask) => listed(ask, shipments, ask.all(), shipmentAsTold))
  .post('queryCustomerList', (ask) => listed(ask, shipments, received(ask, shipments, isShippedHere), shipmentAsTold))
  .post('insert', (ask) => {
    need(ask, shipments.code + RIGHT.add)
    const details = linesIn(ask, ask.input.outstockDetailedList, false)
    const { world } = ask
    const { id } = add(
      {
        ...shipments,
        complete: ({ orderId }) => {
          const order = world.table(orders).find(orderId)
          return {
            shipmentNumber: shipmentNumber(
              order?.orderNumber ?? orderNumber(world.now(), world.table(shipments).all().length + 1),
              world.table(shipments).below('orderId', order?.id).length,
            ),
            shipmentState: SHIPMENT_STATE.waiting,
            sendTime: world.now(),
            receiveTime: '',
            receiveUser: '' as const,
            details,
          }
        },
      },
      ask,
    )
    return done('新增成功，等待客户接收', id)
  })

area('ordermanagementShipment').get('queryFieldConf', (ask) => [...productField(ask), ...quantityField])

// ---- quotations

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
