/*
 * Checks, through requests to a test app, how the history of a customer is put together and how
 * contacts are stored with a new customer. The first test writes as one user and reads as others
 * with different rights. The second sends contacts along with a customer and then looks up which
 * of them were kept.
 */
import { expect, test } from 'vitest'
import { signedIn, testApp } from '../testing'

interface Item {
  type: number
  createTime: string
  filedName?: string
  newValue?: string
  followContent?: string
}

test('the history of a customer starts with the newest entry, without fields that the user may not see', async () => {
  const app = testApp()
  const admin = await signedIn(app, 'admin')
  const manager = await signedIn(app, 'chengyue')
  const customerId = String((await manager.json('Api/customer/queryList', { page: 1, rows: 1 })).data.list[0].id)
  const feed = async (page = admin): Promise<Item[]> =>
    (await page.get('Api/customer/findPage', { customerId })).data.list

  const { data } = await manager.get(`Api/customer/${customerId}/findCustomer`)
  // The edit operation refuses requests that leave out a fillable form field, so the whole
  // customer is sent back with one value changed.
  await manager.json('Api/customer/edit', { ...data, bizAttachmentVoList: [], creditLimit: 987 })
  await manager.json('Api/routineFollowUpRecord/save', {
    customerId,
    followContent: '送样品',
    followUpMethod: '上门拜访',
  })
  const items = await feed()
  // Both entries can carry the same time, so the test leaves open which of them comes first.
  expect(items.slice(0, 2)).toEqual(
    expect.arrayContaining([
      expect.objectContaining({ type: 1, followContent: '送样品' }),
      expect.objectContaining({ type: 2, filedName: '信用额度（万元）', newValue: '987' }),
    ]),
  )
  expect(items.map(({ createTime }) => createTime)).toEqual(
    items
      .map(({ createTime }) => createTime)
      .sort()
      .reverse(),
  )

  // This user gets the follow-up record but not the change of the credit limit, because changes
  // are filtered by the rights on their field.
  const others = await feed(await signedIn(app, 'engineer'))
  expect(others[0]).toMatchObject({ followContent: '送样品' })
  expect(others.some(({ newValue }) => newValue === '987')).toBe(false)
})

test('contacts entered with a new customer belong to it; if one is refused, the customer is not stored', async () => {
  const sales = await signedIn(testApp(), 'sales')
  // Gives undefined if there is no such customer, which differs from the empty list of a customer
  // without contacts.
  const contactsOf = async (customerName: string) => {
    const [customer] = (await sales.json('Api/customer/queryList', { page: 1, rows: 1, customerName })).data.list
    return (
      customer &&
      (
        await sales.get('Api/linkman/queryPage', { businessCode: '1003', businessId: String(customer.id) })
      ).data.list.map(({ linkmanName }: { linkmanName: string }) => linkmanName)
    )
  }
  const [{ id }] = (await sales.json('Api/customer/queryList', { page: 1, rows: 1, pageListType: 2 })).data.list
  const { customerIndustry, cooperationState } = (await sales.get(`Api/customer/${id}/findCustomer`)).data
  const save = (customerName: string, ...linkMans: object[]) =>
    sales.json('Api/customer/save', { customerName, customerIndustry, cooperationState, linkMans })
  // The second contact has a phone but no name and must be refused. The third has only a company
  // type, which does not count as input, so it is skipped without an error.
  const [one, other, untouched] = [
    { linkmanName: '许安', phone: '14200000000' },
    { linkmanName: '', phone: '14200000001' },
    { linkmanName: '', phone: '', companyType: '101300020001' },
  ]

  expect((await save('澜汐电源', one, untouched)).code).toBe(200)
  expect(await contactsOf('澜汐电源')).toEqual(['许安'])
  // The valid contact comes first, so the refusal is caused by a later one and must still undo the
  // customer.
  expect((await save('澜汐照明', one, other)).code).toBe(500)
  expect(await contactsOf('澜汐照明')).toBeUndefined()
})
