/*
 * Lets tests launch, change and decide approvals through the API of a test server, acting as
 * several signed-in users. `approvalUsers` registers a hook that fills its shared `app` and
 * `pages`, so the functions it returns work only once that hook has run. The other helpers find
 * templates by name and fields by label, and supply entries for forms.
 */
import { beforeAll, expect } from 'vitest'
import { approvalRows } from '../data/approvalConfigs'
import { template } from '../data/approvalForms'
import { postOf, type Entered } from '../data/approvalPosts'
import { templates } from '../data/approvalTemplates'
import { dayFromNow, signedIn, testApp, type Browser, type ReplyData, type TestApp } from '.'

export const templateOf = (name: string) => templates.find(({ approvalName }) => approvalName === name)!
export const fieldOf = (name: string, label: string) =>
  templateOf(name).fields.find((field) => field.label === label)!.id

/** Adds a template that the sample firm does not have. */
export function addTemplate(...draft: Parameters<typeof template>) {
  // The pushed row raises the next id: with 30 rows this one is 99030, the next 99031. Both lists
  // belong to their modules, so the template stays for later tests that share them.
  const id = 99000 + approvalRows.length
  approvalRows.push({ id, approvalName: draft[0], groupName: '其他', approvalIcon: '101', about: [] })
  templates.push(template(...draft))
}

/** Returns a step with the users whom the launcher has chosen for it. */
export const chosenFor = ({ id }: { id: string }, ...users: number[]) => ({
  id,
  approvalOrder: '2',
  users: users.map(String),
})
/**
 * If two fields have the same label, the later one wins.
 */
export const answers = (approval: ReplyData) =>
  Object.fromEntries(approval.fields.map(({ label, value }: ReplyData) => [label, value]))
/**
 * Returns the step that is waiting for a decision, or `undefined` if there is none.
 */
export const now = (approval: ReplyData) => approval.flows.find(({ status }: ReplyData) => status === '2')
/**
 * The keys are the labels of the form. From 09:00 on the third day to 18:00 on the fourth makes
 * the 2 days entered.
 */
export const LEAVE = {
  请假类型: '年假',
  开始时间: `${dayFromNow(3)} 09:00`,
  结束时间: `${dayFromNow(4)} 18:00`,
  天数: 2,
  请假事由: '回家探亲',
}
export const BARGAIN = { 申请单价: '1.2', '年用量（K）': 500, 折扣幅度: '10%以内', 申请理由: '竞争报价更低' }

/** Signs users in to a new server before the tests, and returns functions to launch and decide approvals as them. */
export function approvalUsers() {
  let app: TestApp
  const pages: Record<string, Browser> = {}

  beforeAll(async () => {
    app = testApp()
    const names = ['admin', 'sales', 'baiheng', 'engineer', 'chengyue', 'yelan', 'tangqi', 'suning']
    for (const name of names) pages[name] = await signedIn(app, name)
  }, 20_000)

  // `more` is spread last, so it can replace what `postOf` has built.
  const post = (account: string, name: string, entered: Entered, more = {}) =>
    pages[account].json('Api/approval/saveApproval', { ...postOf(templateOf(name), entered), ...more })
  // Compares code and message together, so that a failed launch shows the server's reason. Returns
  // the approval's id.
  async function launched(...launch: Parameters<typeof post>): Promise<string> {
    const { code, msg, data } = await post(...launch)
    expect([code, msg]).toEqual([200, '提交成功'])
    return data
  }

  /** Posts what an approver changes in the form. */
  const change = (account: string, modelId: string, changed: object) =>
    pages[account].json('Api/approval/updateApproval', {
      modelId,
      condition: {},
      conditionObj: {},
      bizAttachmentVoList: [],
      businessData: [],
      ...changed,
    })

  // A reply without data counts as an empty list. `more` can also replace the paging.
  const list = async (account: string, type: number, more = {}): Promise<ReplyData[]> =>
    (await pages[account].form('Api/approval/approvalList', { type: String(type), rows: '100', page: '1', ...more }))
      .data?.list ?? []
  const details = async (account: string, id: string): Promise<ReplyData> =>
    (await pages[account].form('Api/approval/getApprovalDetails', { id })).data

  async function decide(
    account: string,
    approvalId: string,
    verdict: 'flowAgree' | 'flowRefuse' = 'flowAgree',
    more = {},
  ) {
    // If no step is waiting, an id of -1 is posted, so that the test gets the server's code
    // instead of an exception here.
    const { id: flowId } = now(await details(account, approvalId)) ?? { id: '-1' }
    return (await pages[account].json(`Api/approval/${verdict}`, { approvalId, flowId, ...more })).code
  }

  /** Returns a customer and a product that the user can see. */
  async function sampleRecords(account: string) {
    // Needs at least one visible record; an empty list throws.
    const first = async (apiName: string) => (await pages[account].get(`Api/${apiName}/queryDropDownList`)).data[0].key
    return { 客户: { id: await first('customer') }, 产品: { id: await first('product') } }
  }

  // `app` is still unassigned at this point, hence the function. `pages` can be returned directly,
  // since the hook fills this same object.
  return { app: () => app, pages, post, launched, change, list, details, decide, sampleRecords }
}
