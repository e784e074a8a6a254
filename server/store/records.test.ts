/*
 * Tests the record API through HTTP requests of signed-in users: lists, filters, forms, saving,
 * rights, links and lookups. The tests share one app and its data, so what one of them saves,
 * edits or deletes is still there for the next. They therefore look up ids and counts when they
 * start, or restore what they changed, and mostly compare replies with lists read before. A
 * refusal shows in the `code` and `msg` of the reply.
 */
import { beforeAll, expect, test } from 'vitest'
import { FIELD_TYPE, type FieldConf } from '@/shared/fieldConf'
import { signedIn, testApp, type Browser, type ReplyData, type TestApp } from '../testing'
import { columns, required, text } from './fields'
import { recordModuleOf } from './module'

let app: TestApp
let admin: Browser
let sales: Browser

beforeAll(async () => {
  app = testApp()
  admin = await signedIn(app, 'admin')
  sales = await signedIn(app, 'sales')
})

/**
 * Asks for 1000 rows so that one page holds the whole list; the comparisons of lengths and ids
 * below rely on that.
 */
const list = async (page: Browser, apiName: string, body: object = {}): Promise<ReplyData[]> =>
  (await page.json(`Api/${apiName}/queryList`, { page: 1, rows: 1000, ...body })).data.list

test('a list is paged, newest first, and has an end', async () => {
  const first = (await admin.json('Api/customer/queryList', { page: 1, rows: 90 })).data
  expect(first).toMatchObject({ total: 200, totalResult: 200, totalPage: 3 })
  const ids = await Promise.all(
    [1, 2, 3, 4].map(async (page) =>
      (await admin.get('Api/customer/queryPage', { page: String(page), rows: '90' })).data.list.map(
        ({ id }: ReplyData) => id,
      ),
    ),
  )
  // 200 records at 90 per page fill two pages and leave 20 for the third. The page after the last
  // is empty, not an error.
  expect(ids.map((page) => page.length)).toEqual([90, 90, 20, 0])
  // 200 different ids across the pages mean that no record is repeated or skipped at a page
  // boundary.
  expect(new Set(ids.flat()).size).toBe(200)
  const times = (await list(admin, 'customer')).map(({ createTime }) => createTime)
  // The times are compared as text. The copy is needed because `sort` and `reverse` change their
  // array in place, which would make the comparison pass for any order.
  expect(times).toEqual([...times].sort().reverse())
})

// Each case takes one record as its model. `filter` builds the request from its list row, which
// holds display texts, and from its stored form, which holds codes; `fits` works out from list
// rows alone which records should come back. The expectation thus does not depend on the filter
// code under test.
test.each<
  [
    what: string,
    apiName: string,
    filter: (row: ReplyData, stored: ReplyData) => object,
    fits: (row: ReplyData, like: ReplyData) => boolean,
  ]
>([
  [
    'a list of keys',
    'customer',
    (_, { customerIndustry }) => ({ customerIndustry: [customerIndustry] }),
    (row, like) => row.customerIndustry === like.customerIndustry,
  ],
  [
    'one key',
    'customer',
    (_, { cooperationState }) => ({ cooperationState }),
    (row, like) => row.cooperationState === like.cooperationState,
  ],
  [
    'users by id',
    'customer',
    ({ chargeUser }) => ({ chargeUser: [String(chargeUser)] }),
    (row, like) => row.chargeUserName === like.chargeUserName,
  ],
  [
    'one of several choices',
    'customer',
    (_, { productLines }) => ({ productLines: [productLines.split(';')[0]] }),
    (row, like) => row.productLines.includes(like.productLines.split(';')[0]),
  ],
  [
    'a province',
    'customer',
    (_, { customerAddressCode }) => ({ customerAddressCode: { prov: customerAddressCode.slice(0, 4) } }),
    (row, like) => row.customerAddressCode.slice(0, 2) === like.customerAddressCode.slice(0, 2),
  ],
  [
    'a region code',
    'customer',
    (_, { customerAddressCode }) => ({ customerAddressCode }),
    (row, like) => row.customerAddressCode === like.customerAddressCode,
  ],
  [
    'a range of days',
    'demand',
    ({ createTime }) => ({
      createTime: {
        type: '08',
        beginTime: `${createTime.slice(0, 10)} 00:00:00`,
        endTime: `${createTime.slice(0, 10)} 23:59:59`,
      },
    }),
    (row, like) => row.createTime.slice(0, 10) === like.createTime.slice(0, 10),
  ],
  [
    'the same range as text',
    'demand',
    ({ createTime }) => ({ createTime: `${createTime.slice(0, 10)}#_#${createTime.slice(0, 10)}` }),
    (row, like) => row.createTime.slice(0, 10) === like.createTime.slice(0, 10),
  ],
  [
    'a search text',
    'demand',
    ({ customerName }) => ({ seachkey: customerName }),
    (row, like) => row.customerName === like.customerName,
  ],
])('a filter by %s returns exactly the matching records', async (_, apiName, filter, fits) => {
  // Builds the name of the form's route: `customer` is read from `findCustomer`.
  const Name = apiName[0].toUpperCase() + apiName.slice(1)
  const all = await list(admin, apiName)
  const like = all[3]
  const stored = (await admin.get(`Api/${apiName}/${like.id}/find${Name}`)).data
  const expected = all.filter((row) => fits(row, like)).map(({ id }) => id)
  // Comparing the ids as arrays also checks that a filter keeps the order of the list.
  expect((await list(admin, apiName, filter(like, stored))).map(({ id }) => id)).toEqual(expected)
  // If every record fitted, a filter that the server ignores would pass as well.
  expect(expected.length).toBeLessThan(all.length)
})

test('a form gets codes, with the texts to display', async () => {
  const [{ id }] = await list(admin, 'demand', { seachkey: '待机' })
  const form = (await admin.get(`Api/demand/${id}/findDemand`)).data
  const customer = (await admin.get(`Api/customer/${form.customerId}/findCustomer`)).data
  // The state is a code here, while the customer's name comes along as text and must equal the
  // title in the customer's own form.
  expect(form).toMatchObject({
    demandState: expect.stringMatching(/^10020002\d{4}$/),
    customerName: customer.customerName,
  })
  const contacts = (
    await admin.get('Api/linkman/queryDropDownList', { businessId: String(form.customerId), businessCode: '1003' })
  ).data
  // The form's contact must be among the choices for its customer, with the same id and name, or
  // the picker could not show the current value.
  expect(contacts).toContainEqual({ key: form.linkmanId, value: form.linkmanName })
})

test('the contact of a demand always belongs to its customer', async () => {
  const [{ id }, ...others] = await list(admin, 'demand')
  const find = async (of = id) => (await admin.get(`Api/demand/${of}/findDemand`)).data
  const { customerId, linkmanId } = await find()
  const stored = await Promise.all(others.slice(0, 9).map((other) => find(other.id)))
  // The `!` relies on one of the next nine demands having another customer; otherwise the test
  // fails here.
  const other = stored.find((demand) => demand.customerId !== customerId)!
  const edit = async (change: object) => (await admin.json('Api/demand/edit', { id, ...change })).code

  // This contact belongs to the other customer. The refusal must also leave the stored pair as it
  // was, which the next line checks.
  expect(await edit({ linkmanId: other.linkmanId })).toBe(500)
  expect(await find()).toMatchObject({ customerId, linkmanId })
  // Changing only the customer is accepted, but the old contact no longer fits and is cleared, not
  // kept.
  expect(await edit({ customerId: other.customerId })).toBe(200)
  expect(await find()).toMatchObject({ customerId: other.customerId, linkmanId: '' })
  // The very contact refused above is accepted now, because the demand has moved to that contact's
  // customer.
  expect(await edit({ linkmanId: other.linkmanId })).toBe(200)
})

test('a saved record is listed with its files, and its title counts as taken', async () => {
  const before = await list(admin, 'product')
  // Posted the way a phone does it: the price is text, and the file carries an `id` and a local
  // `src` that mean nothing to the server.
  const posted = {
    productModel: 'YLY99999',
    productCategory: '线性稳压器',
    unitPrice: '1.25',
    bizAttachmentVoList: [
      {
        id: 5,
        dicKey: 'velmor_sample-datasheet-1.pdf',
        dicValue: '规格书.pdf(1.5Kb)',
        fieldCode: 'productFile',
        src: '/phone/x.pdf',
      },
    ],
  }
  // The two invalid variants come before the valid one, so that the count below also shows that
  // neither of them was stored.
  expect((await admin.json('Api/product/save', { ...posted, productModel: '' })).msg).toBe('产品型号不能为空')
  expect((await admin.json('Api/product/save', { ...posted, productCategory: '不存在' })).code).toBe(500)
  expect((await admin.json('Api/product/save', posted)).code).toBe(200)

  // The list is newest first, so the added product is the first row and the rest must be as many
  // as before.
  const [row, ...others] = await list(admin, 'product')
  expect(others).toHaveLength(before.length)
  expect(row).toMatchObject({
    productModel: 'YLY99999',
    productCategory: '线性稳压器',
    unitPrice: 1.25,
    createUserName: '沈砚秋',
  })
  const [file] = (await admin.get(`Api/product/${row.id}/findProduct`)).data.bizAttachmentList
  expect(file).toMatchObject({
    businessCode: '1007',
    businessId: row.id,
    dicKey: 'http://localhost/store/velmor_sample-datasheet-1.pdf',
    fileType: '1',
  })
  // The path on the phone must not be stored or sent to others.
  expect(file).not.toHaveProperty('src')

  const taken = (titleKey: string) =>
    admin.get('Api/businessConf/decideRepeatByBusinessCode', { businessCode: '1007', titleKey })
  // Blanks around a title are ignored, but the title must match as a whole: `YLY9999` is only the
  // beginning of the saved one and is still free.
  expect([(await taken(' YLY99999 ')).data, (await taken('YLY9999')).data]).toEqual([true, false])
})

test('an edit changes only the posted fields, and the change log shows what changed', async () => {
  const { id, chargeUser } = (await list(admin, 'demand')).find((row) => row.chargeUser === 102)
  const find = async () => (await admin.get(`Api/demand/${id}/findDemand`)).data
  const before = await find()
  // The id and the user are posted as text here; the form must return the user as the number 103.
  await admin.json('Api/demand/edit', { id: String(id), chargeUser: '103' })
  await admin.json('Api/demand/edit', {
    id,
    bizAttachmentVoList: [{ dicKey: 'velmor_sample-board-1.svg', dicValue: '图片', fieldCode: 'demandImage' }],
  })
  const after = await find()
  // The time of the update is taken from `before` since it may differ. Everything else must be
  // equal, apart from the new owner and one file added after the existing ones.
  expect({ ...after, updateTime: before.updateTime }).toEqual({
    ...before,
    chargeUser: 103,
    chargeUserName: '顾听澜',
    bizAttachmentList: [...before.bizAttachmentList, after.bizAttachmentList.at(-1)],
  })

  // Posting a file that the record already has takes it away again, so the attachments are back to
  // those of `before`.
  await admin.json('Api/demand/edit', { id, bizAttachmentVoList: [after.bizAttachmentList.at(-1)] })
  expect((await find()).bizAttachmentList).toEqual(before.bizAttachmentList)
  const changes = (
    await admin.json('Api/dynamic/getFieldChangeDynamic', { businessCode: '1002', businessId: id, page: 1, rows: 1000 })
  ).data
  expect(chargeUser).toBe(102)
  // The owner changed in the first of the three edits, so with the newest entry first its entry is
  // the third. It shows names, not the ids 102 and 103.
  expect(changes[2]).toMatchObject({
    dynamicType: '1',
    createUserName: '沈砚秋',
    fieldName: '负责人',
    beforeValue: '陆知遥',
    afterValue: '顾听澜',
  })
})

test('users see their own records or all, and may do what their role allows', async () => {
  const all = await list(admin, 'customer')
  const salesCustomers = await list(sales, 'customer')
  // 102 is the id of the `sales` user, who must get exactly the customers they are in charge of,
  // in the same order as the admin's list.
  expect(salesCustomers.map(({ id }) => id)).toEqual(
    all.filter(({ chargeUser }) => chargeUser === 102).map(({ id }) => id),
  )
  const foreign = all.find(({ chargeUser }) => chargeUser !== 102).id
  expect((await sales.get(`Api/customer/${foreign}/findCustomer`)).msg).toBe('您没有查看此条数据的权限')
  expect((await sales.json('Api/customer/edit', { id: foreign, employeeNum: 1 })).code).toBe(500)
  // This customer is their own, so the refusal must come from the role's missing right to delete,
  // not from the owner.
  expect((await sales.form('Api/customer/delete', { ids: String(salesCustomers[0].id) })).msg).toMatch('权限')
  expect((await sales.json('Api/bugList/queryList')).msg).toBe('您无查看权限，请联系贵司的管理员')

  // The same record that `sales` could not even read can be deleted by the admin, and is then gone
  // from both form and list.
  expect((await admin.form('Api/customer/delete', { ids: String(foreign) })).code).toBe(200)
  expect((await admin.get(`Api/customer/${foreign}/findCustomer`)).code).toBe(500)
  expect(await list(admin, 'customer')).toHaveLength(all.length - 1)
})

test("asking for all users' records returns no more, except for the names in a lookup", async () => {
  const manager = await signedIn(app, 'chengyue')
  // The reply's `data` is the id of the new customer. No owner is posted, so it does not belong to
  // the manager.
  const { data: foreign } = await admin.json('Api/customer/save', {
    customerName: '远方电子',
    customerIndustry: '汽车电子',
    cooperationState: '初访',
  })
  const salesFollowUps = await list(sales, 'routineFollowUpRecord', { isAll: 1 })
  expect(salesFollowUps.every(({ createUser }) => createUser === 102)).toBe(true)
  // `isAll` is posted along with changes to a record that the manager may not see; it must not
  // widen what they can delete or edit.
  for (const change of [
    manager.form('Api/customer/delete', { ids: foreign, isAll: 1 }),
    manager.json('Api/customer/edit', { id: foreign, customerName: '改', isAll: 1 }),
  ])
    expect((await change).msg).toBe('您没有查看此条数据的权限')
  const names = async (apiName: string, query: Record<string, string>) =>
    (await sales.get(`Api/${apiName}/queryDropDownList`, query)).data.length
  // In a lookup, `isAll` does add the names of other users' customers, so that linked records can
  // be shown by name.
  expect(await names('customer', { isAll: '1' })).toBeGreaterThan(await names('customer', {}))
  // Follow-ups are the exception: their titles are their contents, so `isAll` must not add those
  // of other users.
  expect(await names('routineFollowUpRecord', { isAll: '1' }), 'the texts of follow-ups').toBe(salesFollowUps.length)

  const contacts = async (page: Browser, businessCode: string, businessId: number) =>
    (await page.get('Api/linkman/queryPage', { isAll: '1', businessCode, businessId: String(businessId) })).data.list
  const [hidden] = (await list(admin, 'customer')).filter(({ chargeUser }) => chargeUser === 105)
  const [contact] = await contacts(admin, '1003', hidden.id)
  // The contacts of a hidden customer stay hidden whether the request names the customer's module,
  // a wrong one or none. The code is passed as the message to tell which case failed.
  for (const code of ['1003', '1007', '']) expect(await contacts(sales, code, hidden.id), code).toEqual([])
  // A refused reply has no `data`, hence the `?.`, which gives `undefined` for `sales` below.
  const find = async (page: Browser) => (await page.get(`Api/linkman/${contact.id}/find`, { isAll: '1' })).data?.phone
  expect([await find(admin), await find(sales)]).toEqual([contact.phone, undefined])
})

test('a record cannot be linked with one that is deleted or hidden from the user', async () => {
  const foreign = (await list(admin, 'customer')).find(({ chargeUser }) => chargeUser !== 102).id
  // The first id exists but belongs to another user; the second stands for a record that does not
  // exist. Both must be refused alike.
  for (const customerId of [foreign, 999_999]) {
    expect(
      (
        await sales.json('Api/routineFollowUpRecord/save', {
          followContent: '电话',
          followUpMethod: '电话沟通',
          customerId,
        })
      ).msg,
    ).toMatch('客户')
    // A contact names its customer by `businessCode` and `businessId` instead of a field of its
    // own, so this link is checked separately.
    expect(
      (
        await sales.json('Api/linkman/save', {
          linkmanName: '许安',
          phone: '14200000000',
          businessCode: '1003',
          businessId: customerId,
        })
      ).code,
    ).toBe(500)
  }
})

test('a refused save changes nothing', async () => {
  const before = await list(admin, 'product')
  // The first file is valid, so the refusal comes when part of the work may be done already.
  // `%E0%A4%A` ends in an incomplete escape, on which `decodeURIComponent` throws; `nameOf` turns
  // that into the message expected below.
  const bizAttachmentVoList = [
    { dicKey: 'velmor_sample-datasheet-1.pdf', dicValue: '规格书' },
    { dicKey: 'http://localhost/store/%E0%A4%A' },
  ]
  const values = { productModel: 'YLY00000', productCategory: '线性稳压器', bizAttachmentVoList }
  expect((await admin.json('Api/product/save', values)).msg).toBe('文件地址有误')
  expect((await admin.json('Api/product/edit', { ...values, id: before[0].id })).msg).toBe('文件地址有误')
  // 5000 characters are within the default limit of `textIn`, so a shorter limit must apply to
  // this field.
  expect((await admin.json('Api/product/edit', { id: before[0].id, productModel: 'x'.repeat(5000) })).msg).toMatch(
    '不能超过',
  )
  expect(await list(admin, 'product')).toEqual(before)
})

test('a restricted field is hidden from other users, also in filters, and has fewer editors than readers', async () => {
  const chengyue = await signedIn(app, 'chengyue')
  // The customer belongs to `sales`, so it is the field that is hidden from them below, not the
  // record.
  const [{ id, creditLimit }] = await list(admin, 'customer', { chargeUser: [102] })
  expect(creditLimit).toBeGreaterThan(0)
  expect((await sales.get(`Api/customer/${id}/findCustomer`)).data).not.toHaveProperty('creditLimit')
  // A filter on a hidden field must not narrow the list, since users could otherwise find out its
  // value by trying numbers.
  expect((await list(sales, 'customer', { creditLimit: '-1' })).length).toBeGreaterThan(0)
  const names = async (page: Browser) =>
    (await page.get('Api/customer/queryFieldConf', { fieldAuthType: '1' })).data.map(
      ({ formCode }: FieldConf) => formCode,
    )
  expect(await names(sales)).not.toContain('creditLimit')
  expect(await names(admin)).toContain('creditLimit')
  const { data } = await admin.get(`Api/customer/${id}/findCustomer`)
  const edited = { ...data, creditLimit: 7 }
  // The admin can read the limit but not change it. The whole form is posted, as the app does, and
  // the one changed field is enough for a refusal.
  expect((await admin.json('Api/customer/edit', edited)).msg).toBe('您没有修改信用额度（万元）的权限')
  expect((await chengyue.json('Api/customer/edit', edited)).code).toBe(200)
  expect((await admin.get(`Api/customer/${id}/findCustomer`)).data.creditLimit).toBe(7)
})

test('the options, required and hidden fields of any configuration are respected', async () => {
  const { fields } = recordModuleOf('product')!
  // Keys and texts overlap on purpose: the keys 0, 1 and 2 have the texts 2, 3 and 4, so "2" is
  // both a text and a key.
  const dictionaryList = ['2', '3', '4'].map((dicValue, dicKey) => ({ dicKey, dicValue }))
  const added = columns('1007', [
    { ...text('level', '等级'), fieldType: FIELD_TYPE.option, dictionaryList },
    text('off', '停用的字段', { ...required, ifEnabled: '0' }),
    text('forNobody', '隐藏的字段', { visibleState: '2' }),
  ])
  // This is the array of the registered module, so the running app uses the added fields at once.
  fields.push(...added)
  try {
    // The key 0 must not count as missing. Both saves leave out `off`, which is required but
    // disabled, so they must not be refused for it.
    for (const level of [0, '2'])
      expect(
        await admin.json('Api/product/save', { productModel: `等级${level}`, productCategory: '线性稳压器', level }),
      ).toMatchObject({ code: 200 })
    const [two, zero] = await list(admin, 'product')
    // The product saved last comes first. Its "2" was read as a key and shows as 4, while key 0
    // shows as 2.
    expect([two.level, zero.level]).toEqual(['4', '2'])
    expect(await list(admin, 'product', { level: [0] })).toEqual([zero])
    expect(zero).not.toHaveProperty('forNobody')
  } finally {
    // Removes the three added fields even if an expectation failed; later tests would otherwise
    // run with them.
    fields.splice(-added.length)
  }
})

test('each user has their own records, followed records and column order', async () => {
  const manager = await signedIn(app, 'chengyue')
  // The types used here are 1 for the records of several owners, 2 for the user's own and 3 for
  // those they follow.
  const owners = async (pageListType: number) =>
    new Set((await list(manager, 'demand', { pageListType })).map(({ chargeUser }) => chargeUser))
  expect((await owners(1)).size).toBeGreaterThan(1)
  expect(await owners(2)).toEqual(new Set([104]))

  const followed = async (page: Browser) => (await list(page, 'demand', { pageListType: 3 })).map(({ id }) => id)
  // Starts from a demand that is not yet followed; otherwise adding it would show nothing.
  const id = (await list(sales, 'demand')).find(({ isFollow }) => isFollow === '0').id
  const others = await followed(admin)
  await sales.form('Api/demand/addDemandFollow', { demandId: String(id) })
  expect(await followed(sales)).toContain(id)
  expect(await followed(admin)).toEqual(others)
  await sales.get('Api/demand/removeDemandFollow', { demandId: String(id) })
  expect(await followed(sales)).not.toContain(id)

  const fields = async (page: Browser): Promise<FieldConf[]> => (await page.get('Api/demand/queryFieldConf')).data
  const usual = await fields(sales)
  // Copied before `reverse`, which works in place and would spoil `usual`. The last field moves to
  // the front and gets `appShowSort` 1.
  const userFiledList = [...usual].reverse().map((field, i) => ({ ...field, appShowSort: i + 1, appFieldWidth: 120 }))
  await sales.json('Api/userConf/updateShowField', { userFiledList, businessCode: '1002' })
  expect((await fields(sales)).find(({ fieldId }) => fieldId === usual.at(-1)!.fieldId)).toMatchObject({
    appShowSort: 1,
    appFieldWidth: 120,
  })
  // The arrangement is stored per user, so the admin still gets the usual order and widths.
  expect(await fields(admin)).toEqual(usual)
})

test('a lookup accepts the search text under any name, and returns the exact title first', async () => {
  const [{ customerName }] = await list(admin, 'customer')
  // The title is sent once under the field's own name and once as `associatedCustomer`. The other
  // parameters, `_` included, must not be taken for search texts.
  expect(
    (
      await admin.json('Api/customer/queryDropDownListJurisdiction', {
        authScope: '',
        fieldDataAuthorityList: [],
        customerName,
      })
    ).data,
  ).toHaveLength(1)
  expect(
    (await admin.get('Api/customer/queryDropDownList', { associatedCustomer: customerName, _: '1' })).data,
  ).toHaveLength(1)
  await admin.json('Api/wiki/save', { wikiTitle: '布线', wikiCategory: '设计规范', wikiContent: '短而粗' })
  // Saved second, this title contains the searched one and would come first by age. With one row
  // per page, the exact title is found only if it is moved to the front.
  await admin.json('Api/wiki/save', { wikiTitle: '布线二', wikiCategory: '设计规范', wikiContent: '短而粗' })
  expect(
    (await admin.get('Api/wiki/queryPage', { rows: '1', page: '1', wikiTitle: '布线' })).data.list[0].wikiTitle,
  ).toBe('布线')
})

test('a search ignores case and surrounding blanks', async () => {
  const productModel = ' yLy51 '
  const expected = (await list(admin, 'product'))
    .filter((row) => row.productModel.includes('YLY51'))
    .map(({ id }) => id)
  // Without any match, the comparisons below would hold for empty lists too.
  expect(expected.length).toBeGreaterThan(0)
  // The same text goes through the general search, the field's own filter and the lookup, which
  // must agree on the records and their order.
  expect((await list(admin, 'product', { seachkey: productModel })).map(({ id }) => id)).toEqual(expected)
  expect((await list(admin, 'product', { productModel })).map(({ id }) => id)).toEqual(expected)
  expect(
    (await admin.get('Api/product/queryDropDownList', { productModel })).data.map(({ key }: ReplyData) => key),
  ).toEqual(expected)
})
