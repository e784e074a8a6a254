/*
 * Checks over the API that the figures, lists and forms about partners agree with each other. Each
 * test, and each case of the last one, builds its own app and signs in there. Expected values are
 * mostly taken from one reply and compared with another, so few depend on particular sample
 * records.
 */
import { expect, test } from 'vitest'
import { signedIn, testApp, type ReplyData } from '../testing'

const AGENT = '100400030001'

test('a partner has the customers and projects that its list counts, and new contacts can be added', async () => {
  const admin = await signedIn(testApp(), 'admin')
  const agents = (
    await admin.get('Api/cooperativePartner/queryPage', { cooperativePartnerCompanyType: AGENT, rows: '100' })
  ).data.list
  // Takes the first agent with an ongoing project, so that the project list requested below has a
  // first entry to check.
  const { id, companyName, customerNums } = agents.find(
    ({ projectIngNums }: { projectIngNums: number }) => projectIngNums,
  )
  const partner = (await admin.get(`Api/cooperativePartner/${id}/findCooperativePartnerForApp`)).data
  expect((await admin.get('Api/customer/queryPage', { cooperativePartnerId: id })).data).toMatchObject({
    totalResult: customerNums,
    list: expect.arrayContaining([expect.objectContaining({ cooperativePartnerName: companyName })]),
  })
  // This list finds the partner by the user who manages its account, not by the partner's id.
  const projects = (
    await admin.get('Api/cooperativePartner/queryCooperativeProjectPage', {
      projectParticipator: partner.accountAdminUserId,
    })
  ).data
  expect(projects.list[0]).toMatchObject({
    id: expect.any(Number),
    projectName: expect.any(String),
    projectStage: expect.any(String),
  })

  const contacts = async () => (await admin.get('Api/linkman/queryPage', { businessCode: '1004', businessId: id })).data
  // The count is read before saving, so the test holds however many contacts the partner already
  // has.
  const before = (await contacts()).totalResult
  await admin.json('Api/linkman/save', {
    linkmanName: '许安',
    phone: '14200000000',
    businessCode: '1004',
    businessId: id,
  })
  // The request did not send `companyName`; the list has to derive it from the partner that
  // `businessId` names.
  expect(await contacts()).toMatchObject({
    totalResult: before + 1,
    list: expect.arrayContaining([expect.objectContaining({ linkmanName: '许安', companyName })]),
  })
})

test('users who may not see partners do not see their contacts', async () => {
  const app = testApp()
  const companyTypes = async (account: string) => {
    // The large page is meant to hold contacts of both types. The set and the sorting make the
    // result independent of their number and order.
    const { list } = (await (await signedIn(app, account)).json('Api/linkman/queryList', { rows: 2000 })).data
    return [...new Set(list.map(({ companyType }: ReplyData) => companyType))].sort()
  }
  expect([await companyTypes('admin'), await companyTypes('engineer')]).toEqual([['合作伙伴', '客户'], ['客户']])
})

/**
 * An agent's form gets the twelve digits themselves. A manufacturer's form gets a text, with the
 * digits moved to `addressMap`.
 */
const REGION = expect.stringMatching(/^\d{12}$/)
test.each([
  ['agent', AGENT, '10041', { companyAddressCode: REGION }],
  [
    'original',
    '100400030002',
    '10042',
    { companyAddressCode: expect.stringContaining('市'), addressMap: { companyAddressCode: REGION } },
  ],
])(
  'fields that link partners of one type find only those: %s',
  async (apiName, cooperativePartnerCompanyType, code, address) => {
    const admin = await signedIn(testApp(), 'admin')
    const partners: ReplyData[] = (
      await admin.get('Api/cooperativePartner/queryPage', { cooperativePartnerCompanyType, rows: '100' })
    ).data.list
    const [{ id, companyName }] = partners
    // `toEqual` also compares the order, so the choices must come in the same order as the partner
    // list.
    const choices = partners.map((partner) => ({ key: partner.id, value: partner.companyName }))
    expect(
      (await admin.get(`Api/${apiName}/queryDropDownList`, { rows: '50', page: '1', companyName: '' })).data,
    ).toEqual(choices)
    // Expecting a single choice requires that no other partner of this type matches the first
    // one's name.
    expect(
      (
        await admin.json(`Api/${apiName}/queryDropDownListJurisdiction`, {
          authScope: '',
          fieldDataAuthorityList: [],
          companyName,
        })
      ).data,
    ).toEqual([choices[0]])
    expect(
      (await admin.get(`Api/${apiName}/queryPage`, { rows: '1', page: '1', pageListType: '1', companyName })).data,
    ).toMatchObject({ total: 1, list: [{ id }] })
    expect((await admin.get(`Api/cooperativePartner/${code}/${id}/findCooperativePartner`)).data).toMatchObject({
      id,
      companyName,
      cooperativePartnerCompanyType,
      ...address,
    })
  },
)
