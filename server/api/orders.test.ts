/*
 * Follows orders, shipments and quotations through the API, seen by the firm that places or sends
 * them and by its partner. Every test creates its own app, signs in the users it needs and
 * compares the replies they get. `app.world` serves to find suitable records and to set up states
 * directly. `placeOrder` prepares the same order for the tests on shipments and on hidden prices.
 * The price field is shared between apps, so a test that restricts it has to restore it.
 */
import { expect, test } from 'vitest'
import { OFFER_STATE, ORDER_STATE } from '@/shared/dictionaries'
import { offersOf, orders, quotations, isOpenOrder } from '../data/orders'
import { ownFirm, partnerFirm, restrictedTo } from '../data/people'
import { products } from '../data/product'
import { dayFromNow, signedIn, testApp, type ReplyData, type TestApp } from '../testing'
import { priceField } from './trade'

test('an order reaches its supplier, both firms can discuss it, and shipments count towards it', async () => {
  const app = testApp()
  const [admin, partner] = [await signedIn(app, 'admin'), await signedIn(app, 'partner')]
  // Hides the imported table of the same name within this test. It reads the orders in one state,
  // either those placed (`Customer`) or those received (`Supplier`).
  const orders = async (page: typeof admin, side: string, orderState: string): Promise<ReplyData[]> =>
    (
      await page.json(`Api/ordermanagementInfo/query${side}List`, {
        orderState: [orderState],
        orderBy: 'receiveTime',
        page: 1,
        rows: 1000,
      })
    ).data.list

  const options: ReplyData[] = (await admin.get('Api/cooperativePartner/queryDropDownList')).data
  const seller = options.find(({ value }) => value === '禾岫云电子贸易有限公司')!
  const offers: ReplyData[] = (
    await admin.get('Api/ordermanagementPrice/selectPriceProductBySupplierName', { supplierName: seller.key })
  ).data
  // The same request must fail for the partner's user, who gets no offers with this key.
  expect(
    (await partner.get('Api/ordermanagementPrice/selectPriceProductBySupplierName', { supplierName: seller.key })).code,
  ).not.toBe(200)
  const fields: ReplyData[] = (await admin.get('Api/ordermanagementInfo/queryCustomerFieldConf')).data
  const products: ReplyData[] = fields.find(({ formCode }) => formCode === 'productId')!.dictionaryList
  // The options of a field have text keys, hence the conversion.
  expect(products.map(({ dicKey }) => dicKey)).toContain(String(offers[0].key))

  const [customer] = (await admin.get('Api/customer/queryDropDownList')).data
  const order = (infoDetailedList: object[]) => ({
    supplierName: seller.key,
    customerName: customer.key,
    estimateTime: dayFromNow(60),
    infoDetailedList,
  })
  const line = { productId: String(offers[0].key), number: '1000', price: '0.35' }
  // In turn: no lines, no pieces, no price, part of a piece, a price with too many decimal places,
  // one that is too large, and a product that the supplier does not offer. The last case shows
  // that one wrong line is enough to refuse the whole order.
  for (const wrong of [
    [],
    [{ ...line, number: '0' }],
    [{ ...line, price: '' }],
    [{ ...line, number: '0.5' }],
    [{ ...line, price: '0.00001' }],
    [{ ...line, price: '12345678901' }],
    [line, { ...line, productId: '99999' }],
  ]) {
    expect((await admin.json('Api/ordermanagementInfo/insert', order(wrong))).code).not.toBe(200)
  }
  // The same product may appear in two lines. They add up to 1000 × 0.35 + 3 × 0.0123 = 350.0369
  // for 1003 pieces, which also shows that the total is not rounded to cents.
  const { data: id } = await admin.json(
    'Api/ordermanagementInfo/insert',
    order([line, { ...line, number: '3', price: '0.0123' }]),
  )
  const [placed] = await orders(admin, 'Customer', ORDER_STATE.waiting)
  expect(placed).toMatchObject({
    id,
    customerName: customer.value,
    totalAmount: 350.0369,
    totalNumber: 1003,
    deliveredProportion: 0,
  })
  // To the supplier, the customer is the firm that placed the order, not the customer whom that
  // firm entered.
  expect((await orders(partner, 'Supplier', ORDER_STATE.waiting))[0]).toMatchObject({
    id,
    orderNumber: placed.orderNumber,
    customerName: '砚澜屿微电子有限公司',
  })
  // A received order must not turn up among those that the partner's firm has placed itself.
  expect(await orders(partner, 'Customer', ORDER_STATE.waiting)).toEqual([])
  // The comments refer to the order by its number, while `chatId` holds its id.
  const about = { businessCode: '1025', businessIdStr: placed.orderNumber, chatId: id }
  expect((await partner.json('Api/comment/save', { ...about, commentContent: '周五发货' })).code).toBe(200)
  expect((await admin.get('Api/comment/queryCrossPage', about)).data.list).toMatchObject([
    { commentContent: '周五发货', createUserName: '方既明' },
  ])
  // Mentioning user 202 must leave a message for that user, with the order number as its title.
  await partner.json('Api/comment/sendMessage', { ...about, commentContent: '@林阙 请安排', ids: [202] })
  const [mention] = (await (await signedIn(app, 'linque')).json('Api/workBench/queryMessagePage', { type: 15 })).data
    .list
  expect(mention.title).toBe(placed.orderNumber)

  // 502 of 1003 pieces make a proportion of about 0.5005, which is within the tolerance of 0.005
  // used below.
  await admin.json('Api/ordermanagementOutstock/insert', {
    customerName: customer.key,
    orderId: id,
    outstockDetailedList: [{ productId: line.productId, number: '502' }],
  })
  expect((await orders(admin, 'Customer', ORDER_STATE.waiting))[0].deliveredProportion).toBeCloseTo(0.5, 2)
})

/** Places an order as `sales`, for 30,000 pieces of one product and 5 of another. */
async function placeOrder(app: TestApp) {
  const sales = await signedIn(app, 'sales')
  const [customer, other]: ReplyData[] = (await sales.get('Api/customer/queryDropDownList')).data
  const suppliers: ReplyData[] = (await sales.get('Api/cooperativePartner/queryDropDownList')).data
  // Takes the first supplier with offers. It needs at least three of them, since the ids of three
  // products are returned.
  const supplierName = suppliers.find(({ key }) => offersOf(app.world, key).length)!.key
  // The third product is left out of the order, so that a test can try to ship something that was
  // not ordered.
  const [first, second, third] = offersOf(app.world, supplierName)
  const { data: id } = await sales.json('Api/ordermanagementInfo/insert', {
    supplierName,
    customerName: customer.key,
    estimateTime: dayFromNow(60),
    infoDetailedList: [
      { productId: first.id, number: '30000', price: '0.35' },
      { productId: second.id, number: '5', price: '2' },
    ],
  })
  // Asks the server again on each call, so that tests see the effect of a shipment in between.
  const getOrder = async (): Promise<ReplyData> =>
    (await sales.json('Api/ordermanagementInfo/queryOrderDetail', { id })).data
  /** Returns the products of the supplier as the form offers them, with their prices. */
  const choices = async (): Promise<string[]> =>
    (await sales.get('Api/ordermanagementPrice/selectPriceProductBySupplierName', { supplierName })).data.map(
      ({ value }: ReplyData) => value,
    )
  return {
    id,
    customer,
    other,
    supplierName,
    choices,
    products: [first, second, third].map((product) => product.id),
    getOrder,
  }
}

test('a shipment can only contain the open quantities of an open order of its customer', async () => {
  const app = testApp()
  const [admin, { id: orderId, customer, other, products, getOrder }] = [
    await signedIn(app, 'admin'),
    await placeOrder(app),
  ]
  // Products are given by their position in `products`, and `more` replaces parts of the request.
  // The message is returned for success and refusal alike.
  const ship = async (lines: [product: number, pieces: number][], more: object = {}) => {
    const outstockDetailedList = lines.map(([i, number]) => ({ productId: products[i], number: String(number) }))
    const about = { customerName: customer.key, orderId, outstockDetailedList, ...more }
    return (await admin.json('Api/ordermanagementOutstock/insert', about)).msg
  }
  // Returns the ids of the orders that the shipment form offers for a customer.
  const open = async (customerName: string) =>
    (await admin.get('Api/ordermanagementInfo/queryDropDownList', { customerName })).data.map(
      ({ key }: ReplyData) => key,
    )
  expect(await open(String(customer.key))).toContain(orderId)
  expect(await open(String(other.key))).not.toContain(orderId)

  // The three refusals are for an order of another customer, for a missing order and for a product
  // that is not in the order.
  expect(await ship([[0, 1]], { customerName: other.key })).toMatch('该客户')
  expect(await ship([[0, 1]], { orderId: '' })).toMatch('未完成的订单')
  expect(await ship([[2, 1]])).toMatch('订单中没有')
  // Lines for the same product count together: each of these would fit alone, but 15,000 + 15,001
  // is one more than the 30,000 ordered.
  expect(
    await ship([
      [0, 15_000],
      [0, 15_001],
    ]),
  ).toMatch('30000')
  // Leaves a single piece of the first product open and completes the second.
  expect(
    await ship([
      [0, 29_999],
      [1, 5],
    ]),
  ).toMatch('成功')
  // Shipments do not start the countdown; the supplier has not received this order yet.
  expect(await getOrder()).toMatchObject({ estimateTimeCountdown: '未开始' })
  expect((await getOrder()).deliveredProportion).toBeLessThan(1)
  // Two pieces are refused because one is open. Shipping that one completes the order, which then
  // disappears from the choice for new shipments.
  expect(await ship([[0, 2]])).toMatch('未出货数量为1')
  expect(await ship([[0, 1]])).toMatch('成功')
  expect(await getOrder()).toMatchObject({ estimateTimeCountdown: '已发齐', deliveredProportion: 1 })
  expect(await open(String(customer.key))).not.toContain(orderId)

  // The countdown needs a received order with open pieces, so one is taken from the data and its
  // date is overwritten directly.
  const received = app.world
    .table(orders)
    .all()
    .find((order) => order.orderState === ORDER_STATE.received && isOpenOrder(app.world, order))!
  const countdown = async (estimateTime: string) => {
    Object.assign(received, { estimateTime })
    return (await admin.json('Api/ordermanagementInfo/queryOrderDetail', { id: received.id })).data
      .estimateTimeCountdown
  }
  // The calls have to run one after the other, since both change the date of the same order.
  expect([await countdown(dayFromNow(-2)), await countdown(dayFromNow(3))]).toEqual(['已超期2天', '倒计时3天'])

  const revoked = app.world
    .table(orders)
    .all()
    .find(({ orderState }) => orderState === ORDER_STATE.revoked)!
  const { customerName, details } = revoked
  // The shipment names the customer and a product of the revoked order itself, so that its state
  // is the reason for the refusal.
  const outstockDetailedList = [{ productId: details[0].productId, number: '1' }]
  expect(await ship([], { orderId: revoked.id, customerName, outstockDetailedList })).toMatch('未完成的订单')
})

test('users who may not see prices order at those of the supplier, and no total reveals them', async () => {
  const app = testApp()
  // This object belongs to the module, not to the app, so changes to it outlast the test.
  const [field] = priceField
  try {
    // Leaves the price to user 101. `sales`, who places the order, can then neither see nor set
    // it.
    Object.assign(field, restrictedTo({ editors: [101] }))
    const { id, supplierName, choices, getOrder } = await placeOrder(app)
    // The choice consists of the bare product model, without the price that it would otherwise
    // show.
    expect(await choices()).toContain(offersOf(app.world, supplierName)[0].productModel)
    const { details } = app.world.table(orders).find(id)!
    // `placeOrder` posts 0.35 and 2, but the unit prices of the products are stored instead.
    expect(details.map(({ price }) => Number(price))).toEqual(
      details.map(({ productId }) => app.world.table(products).find(productId)!.unitPrice),
    )
    const order = await getOrder()
    // Looks at the keys of the order and of its lines at once, as a total in either would let the
    // price be worked out.
    expect([order, ...order.orderDetailed].flatMap(Object.keys)).not.toContain('totalAmount')
    expect(order.orderDetailed[0]).toMatchObject({ number: 30_000 })
    expect(order.orderDetailed[0]).not.toHaveProperty('price')
  } finally {
    // Restores the field even if an expectation has failed, because other tests rely on visible
    // prices.
    field.confAccountFieldAuthorityList = undefined
  }
})

test('the customer sees a quotation as it was sent until its new prices are sent, too', async () => {
  const app = testApp()
  const [admin, partner] = [await signedIn(app, 'admin'), await signedIn(app, 'partner')]
  const customers: ReplyData[] = (await admin.get('Api/customer/queryDropDownList')).data
  const customerName = customers.find(({ value }) => value === partnerFirm.name)!.key
  // A product without a quotation.
  const { id: productId, productModel } = app.world
    .table(products)
    .all()
    .find(({ id }) => !app.world.table(quotations).where('productId', id).length)!
  // Returns the quotations for the one product, as the sender (`Supplier`) or the customer
  // (`Terminal`) sees them.
  const list = async (page: typeof admin, side: string, more: object = {}): Promise<ReplyData[]> => {
    const about = { productId: [productId], page: 1, rows: 100, ...more }
    return (await page.json(`Api/ordermanagementShowPrice/queryListFor${side}`, about)).data.list
  }
  const add = (kind: string, ...priceList: object[]) =>
    admin.json(`Api/ordermanagementPrice/insert${kind}Price`, { customerName, productId, priceList })
  // The periods are relative to the current year, so the test does not depend on when it runs.
  const year = new Date().getFullYear()
  /** A price that holds from the start of one year to that of another, counted from the current one. */
  const special = (price: string, from: number, to: number) => ({
    price,
    requirement: '首批\n10K以上',
    startTime: `${year + from}-01-01 00:00:00`,
    endTime: `${year + to}-01-01 00:00:00`,
  })

  // One price has expired, one holds today and one starts in two years. The list leaves out the
  // expired one, so 0.2 and 0.1 remain.
  await add('SpecialCase', special('0.3', -2, -1), special('0.2', -1, 2), special('0.1', 2, 3))
  const [{ id, specialCasePrice }] = await list(admin, 'Supplier', { offerState: [OFFER_STATE.unsent] })
  expect(specialCasePrice).toMatchObject([{ price: 0.2, requirement: '首批\n10K以上' }, { price: 0.1 }])
  expect(await list(partner, 'Terminal')).toEqual([])

  const send = (page: typeof admin) => page.json('Api/ordermanagementShowPrice/send', { id: String(id) })
  // The customer cannot send the quotation. The sender can do so once; the second attempt fails
  // because nothing has changed since.
  expect([(await send(partner)).code, (await send(admin)).code, (await send(admin)).code]).toEqual([500, 200, 500])
  const history = async (page: typeof admin) =>
    (await page.json('Api/ordermanagementShowPrice/queryPriceList', { id })).data
  // Unlike the list, the history keeps the expired price. The latest period comes first.
  expect((await history(partner)).specialCasePriceList, 'the price of today is marked').toMatchObject([
    { price: '0.1', state: '0' },
    { price: '0.2', state: '1' },
    { price: '0.3', state: '0' },
  ])

  // A new price makes the quotation unsent again for its sender, while the customer still sees the
  // state that was sent, without the discount.
  await add('Discount', { price: '0.05' })
  expect(await list(admin, 'Supplier')).toMatchObject([{ offerState: '未发送', discountPrice: 0.05 }])
  expect(await list(partner, 'Terminal')).toMatchObject([{ id, offerState: '已发送' }])
  expect((await history(partner)).discountPriceList).toEqual([])
  await send(admin)
  expect(await list(partner, 'Terminal')).toMatchObject([{ id, discountPrice: 0.05 }])

  // The customer searches and filters by the sender and its products.
  const senders: ReplyData[] = (await partner.get('Api/ordermanagementPrice/queryDropDownList')).data
  const models: ReplyData[] = (await partner.get('Api/product/queryDropDownList')).data
  expect(models).toContainEqual({ key: productId, value: productModel })
  // The customer has received exactly one quotation, so a search finds either that one or nothing.
  const isFound = async (more: object) => (await list(partner, 'Terminal', more)).length === 1
  expect(await isFound({ seachkey: productModel })).toBe(true)
  expect(await isFound({ seachkey: ownFirm.name })).toBe(true)
  // For the customer, the name in the list is that of the sender; a search for its own name finds
  // nothing.
  expect(await isFound({ seachkey: partnerFirm.name })).toBe(false)
  expect(await isFound({ customerName: [senders.find(({ value }) => value === ownFirm.name)!.key] })).toBe(true)
})

test('the figures of a product count only what the user can see, and are masked without the right', async () => {
  const app = testApp()
  // Order 1 ensures that the product has at least one order to count.
  const { details } = app.world.table(orders).find(1)!
  const figures = async (account: string): Promise<ReplyData> =>
    (await (await signedIn(app, account)).get(`Api/product/getReportStatistics/${details[0].productId}`)).data
  const [admin, sales, engineer] = [await figures('admin'), await figures('sales'), await figures('engineer')]
  expect(admin.orderNum).toBeGreaterThan(sales.orderNum)
  // Figures without the right are masked, not left out. `sales` lacks the right to the bugs and
  // `engineer` that to the orders, whereas `admin` has both and serves for comparison.
  expect(sales.bugNum).toBe('******')
  expect(engineer).toMatchObject({ bugNum: admin.bugNum, orderNum: '******', orderTotalAmount: '******' })
})
