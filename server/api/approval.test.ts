import { beforeAll, expect, test } from 'vitest'
import { signedIn, testApp, type Browser, type Told } from '../testing'

let sales: Browser
let head: Browser
let admin: Browser

beforeAll(async () => {
  const app = testApp();
  [sales, head, admin] = await Promise.all(['sales', 'chengyue', 'admin'].map((account) => signedIn(app, account)))
})

/** A template as a form has it, with its fields by their labels. */
async function templateOf(page: Browser, approvalName: string) {
  const { content } = (await page.json('Api/approval/config/queryPage', { page: 1, rows: 100 })).data
  const template = (await page.form('Api/approval/addApproval', { id: content.find((each: Told) => each.approvalName === approvalName).id })).data
  return { template, field: (label: string): string => template.fields.find((each: Told) => each.label === label).id }
}

const list = async (page: Browser, type: number): Promise<Told[]> => (await page.form('Api/approval/approvalList', { type: String(type), rows: '10', page: '1' })).data?.list ?? []
const details = async (page: Browser, id: string): Promise<Told> => (await page.form('Api/approval/getApprovalDetails', { id })).data

test('a request goes to whom its answers lead, and each decides once', async () => {
  const { template, field } = await templateOf(sales, '请假申请')
  const condition = {
    [field('请假类型')]: '年假', [field('开始时间')]: '2026-06-20 09:00', [field('结束时间')]: '2026-06-25 18:00', [field('天数')]: '5', [field('请假事由')]: '回家探亲',
  }
  const body = { modelId: template.id, initiatorDeptId: '11', condition }
  expect((await sales.json('Api/approval/saveApproval', { ...body, condition: { ...condition, [field('天数')]: '' } })).msg).toBe('请完善带*项')
  const { data: id } = await sales.json('Api/approval/saveApproval', body)
  // The phone got no answer and sends it again.
  expect((await sales.json('Api/approval/saveApproval', body)).data).toBe(id)

  for (const page of [head, admin]) {
    const [row] = await list(page, 0)
    expect(row).toMatchObject({ approvalId: id, userName: '陆知遥', approvalName: '请假申请' })
    const agree = () => page.json('Api/approval/flowAgree', { approvalId: id, flowId: row.flowId })
    expect((await agree()).code).toBe(200)
    expect((await agree()).code).toBe(500)
  }
  expect(await details(sales, id)).toMatchObject({ status: '3', flows: [{ type: 'FQR' }, { userIds: '104', status: '3' }, { userIds: '101', status: '3' }] })
})
