/*
 * Takes each approval template through its whole life: launched, viewed, filled in again from the
 * old approval, and agreed to by one approver after another. `as` switches the current user, whose
 * page the other helpers then work with. Launching and agreeing both return the changes they made
 * to existing records, and the test reads those records back once the approval has passed. All
 * cases share one back-end, so whatever one of them creates is still there for the next.
 */
import { beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { addTemplate } from '../../server/testing/approvals'
import { approvalRows } from '../../server/data/approvalConfigs'
import { changedRecord, link, named, newRecord, required, rows, text } from '../../server/data/approvalForms'
import { products } from '../../server/data/product'
import { districtCodes } from '../../server/store/regions'
import { signedIn, testApp, type Browser } from '../../server/testing'
import type { Field, FormRow, Linked, Values } from '@/fields/field'
import { firstError } from '@/fields/kinds'
import { dropDownItems, titleOf } from '@/fields/options'
import type { Page } from '@/kit/page'
import { setPrefs } from '@/kit/prefs'
import { provinces } from '@/kit/regions'
import type { AjaxRet } from '@/kit/reply'
import { APPROVAL_LIST, APPROVAL_STATE, APPROVER, DECISION } from '@/shared/approvals'
import { same, type Code } from '@/shared/codes'
import { CONTACTS, CUSTOMERS, DEMANDS, PRODUCTS, WORKFLOWS } from '@/shared/modules'
import type { Region } from '@/shared/regions'
import { isLink, moduleIn, type ApprovalDetail, type ApprovalTemplate, type FlowNode } from './approval'
import { decisionBody } from './decision/decisionBody'
import { withChosen } from './flow/chosenUsers'
import { mergeNewFlow, nodeWithoutApprovers, type NextFlows } from './flow/flowNodes'
import { linesOf, updatedSummaries } from './flow/summaries'
import { loadForm } from './form/loadForm'
import { chosenIn, loadRecordValues } from './form/recordValues'
import { currentNode, launchRights, viewRights } from './form/rights'
import { withProjects } from './form/sentRecords'
import { rawOf } from './form/sentValues'
import { launchBody } from './launch/launchBody'
import { refilledForm } from './launch/relaunch'

// What other firms configure.
addTemplate(
  '需求登记',
  [newRecord('需求', DEMANDS), rows('联系人明细', [newRecord('联系人', CONTACTS)])],
  [named('复核', [101], { writes: ['联系人明细'] })],
)
// Combines a required link that is listed under `reads` for the template with a node that lists it
// under `writes`.
addTemplate(
  '项目立项',
  [newRecord('项目', WORKFLOWS, { workflowConfigId: 1, addCondition: 1 }), link('产品', PRODUCTS, [], required)],
  [named('补充', [101], { writes: ['项目', '产品'] })],
  { reads: ['产品'] },
)
addTemplate(
  '客户维护',
  [text('说明'), rows('客户明细', [changedRecord('客户', CUSTOMERS, ['employeeNum'])])],
  [named('审核', [101])],
  { hides: ['客户明细'] },
)
addTemplate(
  '产品资料',
  [changedRecord('产品', PRODUCTS, ['costPrice', 'productDetail'])],
  [named('成本', [111], { writes: ['产品'] })],
)

/*
 * Fills in every template of the sample back-end, launches it, and lets each approver decide with the form that they
 * see, until the approval has passed. The back-end rejects bodies that a real server would reject.
 */
const app = testApp()
/**
 * Users take several turns, so each signs in once and keeps the same browser.
 */
const browsers = new Map<Code, Browser>()
const SIGNATURE = 'velmor_sample-signature-1.svg'

/**
 * Must not be the only candidate where approvers are chosen at launch, because `chosenFor` passes
 * over this user.
 */
const LAUNCHER = 103

/** Runs the app as this user. */
async function as(userId: Code) {
  const user = app.world.user(userId)!
  if (!browsers.has(userId)) browsers.set(userId, await signedIn(app, user.account))
  // The preferences and the stubbed globals exist once, so they belong to whoever was passed to
  // `as` last. A page from an earlier call still sends its requests as its own user.
  setPrefs('userInfo', { id: user.id, nickname: user.nickname } as never)
  const browser = browsers.get(userId)!
  vi.stubGlobal('location', { origin: '' })
  vi.stubGlobal('fetch', browser.request)
  return pageOf(browser)
}

function pageOf({ get, form, json }: Browser) {
  // Queries and forms carry only text. Undefined entries are dropped first, or they would arrive
  // as the word "undefined": `{ page: 1, roleId: undefined }` becomes `{ page: '1' }`.
  const texts = (values: object = {}) =>
    Object.fromEntries(
      Object.entries(values)
        .filter(([, value]) => value !== undefined)
        .map(([key, value]) => [key, String(value)]),
    )
  async function checked(path: string, request: Promise<AjaxRet>) {
    const reply = await request
    // The path and the message are compared too, so that a failure shows which request was refused
    // and why. Any message will do, as long as there is one.
    expect([path, reply.code, reply.msg]).toEqual([path, 200, expect.anything()])
    return reply
  }
  // Only these four members exist, which the cast hides from the compiler. Code under test that
  // starts to use another member of the page needs it added here.
  return {
    ajaxGet: (path: string, query?: object) => checked(path, get(path, texts(query))),
    ajaxPostForm: (path: string, values?: object) => checked(path, form(path, texts(values))),
    ajaxPostJson: (path: string, body?: object) => checked(path, json(path, body)),
    busy: <T>(work: Promise<T>) => work,
  } as unknown as Page
}

/**
 * Counts on across all templates, because the back-end keeps the records of earlier cases and a
 * restart at 1 would repeat their titles.
 */
let count = 0
const TEXTS: Partial<Record<Field['kind'], unknown>> = {
  lines: '第一行\n第二行',
  number: '3',
  date: '2026-07-01 09:00',
}

/** Returns the first record that a field offers. */
async function offered(page: Page, { source = {}, dependsOn }: Field, values: Values): Promise<Linked | undefined> {
  const { path, module, query, workflowConfigId, fieldCode } = source
  // The field it depends on must come earlier in the form, since `filled` goes through the fields
  // in order. If that one is empty, the query is sent without the restriction.
  const owner = dependsOn && (values[dependsOn.key] as Linked | undefined)
  const reply =
    module === '1022'
      ? await page.ajaxPostJson('Api/workflow/getWorkflowList', {
          configId: workflowConfigId,
          page: 1,
          rows: 20,
          workflowStates: [5, -1],
        })
      : await page.ajaxGet(path ?? `Api/${API_NAMES[module!]}/queryDropDownList`, {
          ...query,
          ...(owner && dependsOn!.query(owner.id)),
        })
  // An empty list gives `undefined`, so the field stays empty. If it is required, the check with
  // `firstError` then fails.
  const [first] = dropDownItems(reply!.data as never, module === '1022' ? 'workflowName' : fieldCode)
  return first && { id: first.key, text: titleOf(first) }
}
const API_NAMES: Record<string, string> = {
  1002: 'demand',
  1003: 'customer',
  1005: 'bugList',
  1006: 'wiki',
  1007: 'product',
  1017: 'user',
}

/** Fills in the empty fields that can be edited. */
async function filled(page: Page, fields: Field[], given: Values): Promise<Values> {
  // A copy, because `agreed` still needs the loaded values unchanged as `before`. Nested records
  // and rows are copied in the same way by the recursive calls.
  let values = { ...given }
  for (const field of fields) {
    const { key, kind, options } = field
    if (field.hidden) continue
    if (kind === 'rows') {
      // Adds a row even if there are some already, so that both stored and new rows are covered. A
      // form without values starts with row 1 and ends up with two if it can add rows.
      const added = field.newRow && !field.readOnly ? await field.newRow() : undefined
      const rows = [...((values[key] as FormRow[] | undefined) ?? [{ id: 1, values: {} }]), ...(added ? [added] : [])]
      values[key] = await Promise.all(
        rows.map(async (row) => ({ ...row, values: await filled(page, row.fields ?? field.fields!, row.values) })),
      )
    } else if (kind === 'record') values[key] = await filled(page, field.fields!, (values[key] ?? {}) as Values)
    else if (field.readOnly) continue
    // Switches start as off.
    else if (kind === 'switch') values[key] = '1'
    else if (values[key] !== undefined && values[key] !== '') continue
    else if (kind === 'address') values[key] = { code: districtCodes[0], detail: field.street && '科技园路 1 号' }
    else if (kind === 'answer') values = await filled(page, field.fields!, { ...values, [key]: '1' })
    else if (kind === 'relation' || kind === 'link') {
      const chosen = await offered(page, field, values)
      values[key] = chosen
      // This may fill fields further down. The loop then finds them filled and leaves most kinds
      // as they are, so the fields must be handled one after another.
      if (chosen) Object.assign(values, await field.autofill?.(chosen))
    } else if (options?.[0]) values[key] = kind === 'options' ? [options[0].dicKey] : options[0].dicKey
    // The titles of new records must be unique.
    else values[key] = kind === 'text' ? `试产 ${++count}` : TEXTS[kind]
  }
  return values
}

/**
 * These differ from what `filled` enters, for example 77 instead of 3, so a match at the end can
 * only come from the change. Kinds without an entry are neither changed nor compared.
 */
const CHANGES: Partial<Record<Field['kind'], unknown>> = { number: '77', date: '2027-03-01', lines: '改为第二版' }

/** Changes the records that exist already. Returns what they must contain when the approval has passed. */
const changed = (fields: Field[], values: Values) =>
  fields
    .filter((field) => field.kind === 'record' && !isLink(rawOf(field)) && chosenIn(values[field.key])?.id)
    .map((field) => {
      // New records never get here, as they have no id yet, and neither do links or records within
      // rows.
      const edited = field.fields!.filter((each) => each.raw && !each.readOnly && CHANGES[each.kind])
      const changes = Object.fromEntries(edited.map(({ key, kind }) => [key, CHANGES[kind]]))
      // Writes into the values themselves, so this has to run after `filled` and before the body
      // is built.
      Object.assign(values[field.key] as Values, changes)
      return { module: moduleIn(rawOf(field)), record: chosenIn(values[field.key])!, edited, changes }
    })

/** Chooses an approver for a node. */
async function chosenFor(page: Page, node: FlowNode, me: Code): Promise<FlowNode> {
  if (node.approvalType !== APPROVER.chosenAtLaunch) return node
  const reply = await page.ajaxGet<{ list: { id: number }[] }>('Api/user/queryPage', {
    page: 1,
    rows: 100,
    roleId: node.roleIds?.join(),
  })
  // With "APPOINT" the template names the candidates itself; otherwise they are the users of the
  // node's roles. At least one of them must be somebody other than `me`.
  const users = node.choseRange === 'APPOINT' ? node.userList! : reply!.data!.list
  return withChosen(node, [users.find(({ id }) => !same(id, me))!])
}

async function blankForm(page: Page, id: Code) {
  const { data: template } = (await page.ajaxPostForm<ApprovalTemplate>('Api/approval/addApproval', { id }))!
  const source = { rights: launchRights(template!.flows![0]), owner: { approvalConfigId: id } }
  return { template, form: (await loadForm(page, template!.fields!, source))! }
}

async function launch(page: Page, me: Code, id: Code) {
  const { template, form } = await blankForm(page, id)
  const values = await filled(page, form.fields, form.values ?? {})
  const changes = changed(form.fields, values)
  expect(firstError(form.fields, values)).toBeUndefined()
  const { data: next } = (await page.ajaxPostJson<NextFlows>('Api/approval/getNextFlowsByConfigFlowId', {
    approvalConfigId: String(id),
    configFlowId: '1',
    fields: [],
  }))!
  // Merged before approvers are chosen, since the appended nodes may need a choice as well.
  const flows = mergeNewFlow(template!.flows!, next!.appendConfigFlowList!)
  const body = launchBody(form.fields, values, {
    configId: id,
    flows: await Promise.all(flows.map((node) => chosenFor(page, node, me))),
    launcher: me,
  })
  const reply = await page.ajaxPostJson<string>('Api/approval/saveApproval', {
    ...body,
    businessData: await withProjects(page, body.businessData),
    ...(same(template!.initiatorDeptType, 1) && { initiatorDeptId: '' }),
  })
  return { id: reply!.data!, fields: form.fields, values, changes }
}

const details = async (page: Page, id: string) =>
  (await page.ajaxPostForm<ApprovalDetail>('Api/approval/getApprovalDetails', { id }))!.data!

/** The form's values as displayed, without empty ones. */
const read = (fields: Field[], values: Values = {}) =>
  linesOf(fields, values).flatMap(({ label, value }) => (value ? [`${label}：${value}`] : []))

/** Lets the next approver fill in their fields and agree. Returns their changes, if there was one. */
async function agreed(launcher: Code, id: string) {
  // Read as the launcher, because whose turn it is only becomes known from the flow.
  const node = currentNode((await details(await as(launcher), id)).flows)
  // Without a user whose decision is open, the result is `undefined`, which ends the loop in the
  // test.
  const me = node?.userAuthorityList?.find(({ status }) => same(status, DECISION.open))?.userId
  if (!me) return
  const page = await as(me)
  const approval = await details(page, id)
  const { fields, values: before = {} } = (await loadForm(page, approval.fields, {
    rights: viewRights(APPROVAL_LIST.waiting, approval, me, true),
    owner: { approvalId: id },
    approval,
  }))!
  const values = await filled(page, fields, before)
  const changes = changed(fields, values)
  expect(firstError(fields, values)).toBeUndefined()
  const body = decisionBody(approval, fields, values, before)
  await page.ajaxPostJson('Api/approval/updateApproval', {
    ...body,
    businessData: await withProjects(page, body.businessData),
  })
  await page.ajaxPostJson('Api/approval/updateShowFields', updatedSummaries(approval.flows, linesOf(fields, values)))
  // A following node without approvers gets them before the agreement is sent, which comes last
  // because it moves the flow on to that node.
  const next = nodeWithoutApprovers(approval.flows)
  if (next)
    await page.ajaxPostJson('Api/approvalFlow/changeUsers', {
      approvalId: id,
      approvalFlowId: String(next.id),
      flowUserIdList: [107, 108],
    })
  await page.ajaxPostJson('Api/approval/flowAgree', {
    approvalId: id,
    flowId: String(node!.id),
    electronicSignatureUrl: SIGNATURE,
  })
  // An empty list still counts as true, so an approver who changed no record does not end the
  // loop.
  return changes
}

// The app sends all decimals of a price: "1.7900".
beforeEach(() =>
  app.world
    .table(products)
    .all()
    .forEach((product) => Object.assign(product, { costPrice: 1.79 })),
)

beforeAll(async () => {
  // Needs a signed-in user, and the regions are then shared by all cases.
  provinces.value = (await (await as(LAUNCHER)).ajaxGet<Region[]>('Api/region/queryAll'))!.data
  setPrefs('menuAuthority', ['1001', '1002', '1003', '1004', '1005', '1006', '1007', '1013', '1021'])
})

/** Rows, questions and contacts are not taken over when an approval is launched again. */
const isFilledAgain = (field: Field) =>
  field.kind !== 'rows' && field.kind !== 'answer' && !(field.kind === 'record' && moduleIn(rawOf(field)) === '1013')

// The rows are read while the tests are being collected, so a template added in a hook would get
// no case.
test.each(approvalRows.map(({ id, approvalName }) => [approvalName, id] as const))(
  '%s can be launched and agreed to, and changes what it is to change',
  async (_, configId) => {
    const { id, fields, values, changes } = await launch(await as(LAUNCHER), LAUNCHER, configId)
    const launcher = await as(LAUNCHER)
    const approval = await details(launcher, id)
    const seen = (await loadForm(launcher, approval.fields, {
      rights: viewRights(APPROVAL_LIST.launched, approval, LAUNCHER, false),
      owner: { approvalId: id },
      approval,
    }))!
    // Compares labels and displayed texts, in order, so the launcher must see exactly what was
    // entered.
    expect(read(seen.fields, seen.values)).toEqual(read(fields, values))

    const again = await refilledForm((await blankForm(launcher, configId)).form, approval)
    const kept = fields.filter(isFilledAgain)
    expect(read(again.fields.filter(isFilledAgain), again.values)).toEqual(read(kept, values))

    // Each round is one approver's decision. The status check below catches a flow that stops
    // before it is approved.
    for (let later; (later = await agreed(LAUNCHER, id));) changes.push(...later)
    const page = await as(LAUNCHER)
    expect((await details(page, id)).status).toBe(APPROVAL_STATE.approved)
    for (const { module, record, edited, changes: expected } of changes)
      expect(await loadRecordValues(page, module, record, edited)).toMatchObject(expected)
  },
)
