import { expect, test } from 'vitest'
import { orders } from '../data/orders'
import { signedIn, testApp, type ReplyData } from '../testing'

const UNSENT = '102400010001'
const SENT = '102400010002'
const WAITING = '102500010002'
const RECEIVED = '102500010003'

test('an order goes to the firm that sells, at the prices that it asks, and what is shipped for it counts', async () => {
  const app = testApp()
  const [admin, partner] = [await signedIn(app, 'admin'), await signedIn(app, 'partner')]
  const orders = async (who: typeof admin, side: string, orderState: string): Promise<ReplyData[]> =>
    (
      await who.json(`Api/ordermanagementInfo/query${side}List`, {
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
  expect(
    (await partner.get('Api/ordermanagementPrice/selectPriceProductBySupplierName', { supplierName: seller.key })).code,
  ).not.toBe(200)
  const fields: ReplyData[] = (await admin.get('Api/ordermanagementInfo/queryCustomerFieldConf')).data
  const products: ReplyData[] = fields.find(({ formCode }) => formCode === 'productId')!.dictionaryList
  expect(products.map(({ dicKey }) => dicKey)).toContain(String(offers[0].key))

  const [customer] = (await admin.get('Api/customer/queryDropDownList')).data
  const order = (infoDetailedList: object[]) => ({
    supplierName: seller.key,
    customerName: customer.key,
    estimateTime: '2027-03-01',
    infoDetailedList,
  })
  const line = { productId: String(offers[0].key), number: '1000', price: '0.35' }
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
  const { data: id } = await admin.json(
    'Api/ordermanagementInfo/insert',
    order([line, { ...line, number: '3', price: '0.1' }]),
  )
  const [placed] = await orders(admin, 'Customer', WAITING)
  expect(placed).toMatchObject({
    id,
    customerName: customer.value,
    totalAmount: 350.3,
    totalNumber: 1003,
    deliveredProportion: 0,
  })
  expect((await orders(partner, 'Supplier', WAITING))[0]).toMatchObject({
    id,
    orderNumber: placed.orderNumber,
    customerName: '砚澜屿微电子有限公司',
  })
  expect(await orders(partner, 'Customer', WAITING)).toEqual([])
  const about = { businessCode: '1025', businessIdStr: placed.orderNumber, chatId: id }
  expect((await partner.json('Api/comment/save', { ...about, commentContent: '周五发货' })).code).toBe(200)
  expect((await admin.get('Api/comment/queryCrossPage', about)).data.list).toMatchObject([
    { commentContent: '周五发货', createUserName: '方既明' },
  ])

  await admin.json('Api/ordermanagementOutstock/insert', {
    customerName: customer.key,
    orderId: id,
    outstockDetailedList: [{ productId: line.productId, number: '502' }],
  })
  expect((await orders(admin, 'Customer', WAITING))[0].deliveredProportion).toBeCloseTo(0.5, 2)

  const received = await orders(admin, 'Customer', RECEIVED)
  expect(received.length).toBeGreaterThan(200)
  expect(received.map(({ receiveTime }) => receiveTime)).toEqual(
    received
      .map(({ receiveTime }) => receiveTime)
      .sort()
      .reverse(),
  )
})

test('a new price waits to be sent; then the customer reads it', async () => {
  const app = testApp()
  const [admin, partner] = [await signedIn(app, 'admin'), await signedIn(app, 'partner')]
  const customers: ReplyData[] = (await admin.get('Api/customer/queryDropDownList')).data
  const customerName = customers.find(({ value }) => value === '禾岫云电子贸易有限公司')!.key
  const [product] = (await admin.get('Api/product/queryDropDownList')).data
  const quoted = async (who: typeof admin, side: string) =>
    (
      await who.json(`Api/ordermanagementShowPrice/queryListFor${side}`, {
        productId: [product.key],
        page: 1,
        rows: 100,
      })
    ).data.list as ReplyData[]
  const own = async (offerState: string) =>
    (
      await admin.json('Api/ordermanagementShowPrice/queryListForSupplier', {
        offerState: [offerState],
        customerName: [customerName],
        productId: [product.key],
      })
    ).data.list

  const priceList = [
    { price: '0.123', requirement: '首批\n10K以上', startTime: '2027-01-01 00:00:00', endTime: '2027-06-30 00:00:00' },
  ]
  await admin.json('Api/ordermanagementPrice/insertSpecialCasePrice', {
    customerName,
    productId: product.key,
    priceList,
  })
  const [{ id, specialCasePrice }] = await own(UNSENT)
  expect(specialCasePrice.at(-1)).toMatchObject({ price: 0.123, requirement: '首批\n10K以上' })
  expect((await quoted(partner, 'Terminal')).map((row) => row.id)).not.toContain(id)

  expect((await partner.json('Api/ordermanagementShowPrice/send', { id })).code).not.toBe(200)
  expect((await admin.json('Api/ordermanagementShowPrice/send', { id: String(id) })).code).toBe(200)
  expect((await admin.json('Api/ordermanagementShowPrice/send', { id: String(id) })).code).not.toBe(200)
  expect((await own(SENT))[0].id).toBe(id)
  expect((await quoted(partner, 'Terminal')).find((row) => row.id === id)).toMatchObject({
    customerName: '砚澜屿微电子有限公司',
  })
  expect(
    (await partner.json('Api/ordermanagementShowPrice/queryPriceList', { id })).data.specialCasePriceList[0],
  ).toMatchObject({ price: '0.123', state: '1' })
})

test('the figures of a product count what the user sees, and hide that there is anything else', async () => {
  const app = testApp()
  const { details } = app.world.table(orders).find(1)!
  const figures = async (account: string): Promise<ReplyData> =>
    (await (await signedIn(app, account)).get(`Api/product/getReportStatistics/${details[0].productId}`)).data
  const [admin, sales, engineer] = [await figures('admin'), await figures('sales'), await figures('engineer')]
  expect(admin.orderNum).toBeGreaterThan(sales.orderNum)
  expect(sales.bugNum).toBe('******')
  expect(engineer).toMatchObject({ bugNum: admin.bugNum, orderNum: '******', orderTotalAmount: '******' })
})
