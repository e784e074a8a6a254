/*
 * Answers the app's requests about approvals: offering templates, launching, listing, deciding and
 * changing forms. The handlers at the end find a template or an approval within the user's reach,
 * check the input where needed, and leave the changes of state largely to the modules in `data`.
 * Lists, counters and read marks share `approvalsIn`, which pairs each approval with the node that
 * brought it into the list. That node then decides what a search may match and whether the
 * approval counts as unread.
 */
import {
  APPROVAL_LIST,
  APPROVAL_OPERATION,
  APPROVAL_STATE,
  DECISION,
  FLOW_NODE,
  TEMPLATE_IN_USE,
  type Decision,
} from '@/shared/approvals'
import { entryOf, REPLY_CODE, same } from '@/shared/codes'
import { GROUP_TYPE } from '@/shared/fieldConf'
import { APPROVALS, COLLEAGUES, moduleOf } from '@/shared/modules'
import { RIGHT } from '@/shared/rights'
import { approvals, currentNode, type Approval } from '../data/approval'
import { answerId, idOf, valuesIn } from '../data/approvalAnswers'
import { approvalConfigs, approvalRows } from '../data/approvalConfigs'
import { chooseApprovers, decide, revoke, transfer, updateForm } from '../data/approvalDecisions'
import { DEPARTMENT, mustDecide, type FlowNode, type FlowValues, type Verdict } from '../data/approvalFlow'
import { launchApproval } from '../data/approvalLaunch'
import { linesOf } from '../data/approvalSummary'
import { approvalTemplateBy } from '../data/approvalTemplates'
import { customers } from '../data/customer'
import { ownFirm } from '../data/people'
import { area, type Context } from '../store/area'
import { listIn, recordsIn, searchIn } from '../store/input'
import { recordModuleOf, register } from '../store/module'
import { done, Refusal, refuse } from '../store/outcome'
import { paged } from '../store/paging'
import { recordsOf } from '../store/records'
import { hasRight, need } from '../store/rights'
import { edit } from '../store/transaction'
import { parseJson } from '../store/values'
import { checkChange, checkLaunch } from './approvalBodies'
import { approvalReply, approvalRow } from './approvalDetails'
import { conditionsOf, fieldReply, nextSteps, stepsAhead, templateReply } from './approvalForms'
import './approvalProjects'

register('approval', approvals)

/**
 * Handlers that act on a single approval fetch it here, with the user's context, instead of
 * searching the table themselves.
 */
const one = (ctx: Context, id: unknown) => recordsOf<Approval>(ctx, approvals.code).one(id)
/** Templates belong to one firm; the others have none. */
const firmTemplates = ({ user }: Context) => (user.accKey === ownFirm.accKey ? approvalRows : [])
/**
 * Checks the firm's own rows first, so users of another firm get the same refusal for an existing
 * template as for an unknown id.
 */
const template = (ctx: Context, id: unknown) =>
  (firmTemplates(ctx).some((row) => same(row.id, id)) && approvalTemplateBy(id)) || refuse('审批模板不存在或已停用')
/** Returns the templates that the user can fill in: they see the modules whose records the form requires. */
const ownTemplates = (ctx: Context) =>
  firmTemplates(ctx).filter(({ id }) =>
    approvalTemplateBy(id)!.fields.every(({ mode, type, required, businessCode = '' }) => {
      // An editable field names its module in `type`, whereas other fields name it in
      // `businessCode` and matter only if they are required. An optional field therefore does not
      // keep a template from the user.
      const module = mode === 'EDIT' ? type : same(required, 1) ? businessCode : ''
      const code = moduleOf(module)?.rightsOf ?? module
      // A module that appears in no menu has no right that could be missing, so it does not
      // exclude the template.
      return !ctx.world.menus.some((menu) => menu.code === code) || hasRight(ctx, code + RIGHT.view)
    }),
  )
/**
 * All templates report this one time as their last update.
 */
const PUBLISHED = '2026-01-05 10:00:00'
const configReply = ({ id, approvalName, approvalIcon }: (typeof approvalRows)[number]) => ({
  id: String(id),
  approvalName,
  approvalIcon,
  approvalState: TEMPLATE_IN_USE,
  updateTime: PUBLISHED,
})

/**
 * Only these two states put a node into the list of decided approvals. A user who belongs to the
 * node but did not decide there does not find the approval in that list.
 */
const HAS_DECIDED: Decision[] = [DECISION.agreed, DECISION.refused]

/** For each list, returns the node that puts an approval into a user's list. */
const LISTS: Record<string, (approval: Approval, userId: number) => FlowNode | undefined> = {
  // Looks at the current node only, so an approval leaves this list as soon as the user no longer
  // has to decide there.
  [APPROVAL_LIST.waiting]: (approval, userId) =>
    mustDecide(currentNode(approval), userId) ? currentNode(approval) : undefined,
  // A user can decide at several nodes of one approval. The latest of them represents it, so the
  // approval still appears once.
  [APPROVAL_LIST.decided]: ({ nodes }, userId) =>
    nodes.findLast(
      ({ step, users }) =>
        step.type === FLOW_NODE.approver &&
        users.some((user) => user.userId === userId && HAS_DECIDED.includes(user.status)),
    ),
  // The first node stands for the launcher, and its rights apply when they search this list.
  [APPROVAL_LIST.launched]: ({ nodes, createUser }, userId) => (createUser === userId ? nodes[0] : undefined),
  // A copy shows up only when the approval has reached its node; while the node is still ahead,
  // its users do not see it here.
  [APPROVAL_LIST.copied]: ({ nodes }, userId) =>
    nodes.findLast(
      ({ step, status, users }) =>
        step.type === FLOW_NODE.copied && status !== DECISION.ahead && users.some((user) => user.userId === userId),
    ),
}

/** Returns the approvals in one of the user's lists, newest first. */
export function approvalsIn(ctx: Context, type: unknown) {
  // Without the right to view approvals the lists are empty, so the counters show 0 instead of
  // failing.
  if (!hasRight(ctx, APPROVALS + RIGHT.view)) return []
  const nodeIn = entryOf(LISTS, type) ?? refuse('没有这个列表')
  // The table is turned round at the end to put the newest first. `flatMap` has made a new array
  // by then, so the order of the stored table stays as it is.
  return ctx.world
    .table(approvals)
    .ofFirm(ctx.user.accKey)
    .flatMap((approval) => {
      const node = nodeIn(approval, ctx.user.id)
      return node ? [{ approval, node }] : []
    })
    .reverse()
}

/**
 * The flag reads against its name: '1' means unread and `markRead` sets it to '0'. The function
 * takes the user first, so that the result can serve as a filter.
 */
const isUnread =
  (userId: number) =>
  ({ node }: { node: FlowNode }) =>
    node.users.some((user) => user.userId === userId && user.isRead === '1')

/**
 * Marks the user's own entries in these nodes and returns how many were unread. Entries of other
 * users stay untouched, and a second call returns 0.
 */
function markRead({ user }: Context, nodes: FlowNode[]) {
  const unread = nodes
    .flatMap(({ users }) => users)
    .filter(({ userId, isRead }) => userId === user.id && isRead === '1')
  for (const each of unread) edit(each).isRead = '0'
  return unread.length
}

function list(ctx: Context) {
  const { type, approvalType, approvalStatus, isRead, queryCondition } = ctx.input
  const unread = isUnread(ctx.user.id)
  const isFound = searchIn(queryCondition)
  // An approval must pass every filter that is set. For the status, only ongoing or not matters: a
  // request refused with status 4 matches the filter 3, as neither is ongoing. For `isRead`, 1
  // keeps the unread ones, another value the read ones, and an empty one keeps both. The search
  // skips lines whose right is 'H' at the node, because a hit would reveal a hidden value.
  const found = approvalsIn(ctx, type).filter((each) => {
    const { approval, node } = each
    return (
      (!approvalType || approval.approvalName === approvalType) &&
      // Every state but "under way" counts as finished.
      (!approvalStatus ||
        (approval.status === APPROVAL_STATE.ongoing) === same(approvalStatus, APPROVAL_STATE.ongoing)) &&
      (isRead === undefined || isRead === '' || unread(each) === same(isRead, 1)) &&
      (!queryCondition ||
        [
          approval.title,
          approval.approvalNumber,
          ...linesOf(ctx, approval)
            .filter(({ key }) => node.step.rights.get(key) !== 'H')
            .map(({ value }) => value),
        ].some(isFound))
    )
  })
  const page = paged(found, ctx.input, ({ approval, node }) => approvalRow(ctx, approval, node))
  // The app recognises the end of the list by a reply without data.
  return page.list.length ? page : undefined
}

/**
 * Turns posted fields into pairs for a `Map`. The ids become strings, so that they match the keys
 * of the stored answers.
 */
const postedAnswers = (fields: unknown): [string, unknown][] =>
  recordsIn(fields, '表单').map(({ configFieldId, value }) => [String(configFieldId), value])

/**
 * Previews the steps for answers that are not saved yet, either of a running approval or of a
 * template still being filled in. It stores nothing.
 */
function nextFlows(ctx: Context) {
  const { approvalId, approvalConfigId, fields } = ctx.input
  if (approvalId) {
    const approval = one(ctx, approvalId)
    // The posted answers come last because a `Map` keeps the last value of a key. A stored value
    // of 1 day thus gives way to a posted 5, and fields that were not posted keep their stored
    // values.
    return stepsAhead(ctx, approval, new Map([...valuesIn(approval), ...postedAnswers(fields)]))
  }
  const values: FlowValues = new Map(postedAnswers(fields))
  // Accepts only a department that the user belongs to. For a user in 11 and 12, a posted 12 is
  // kept, while 99 or no value gives 11. The result replaces the posted answer in the next line,
  // so that the conditions see the same department as the steps.
  const deptId = ctx.user.deptIds.find((id) => same(id, values.get(DEPARTMENT))) ?? ctx.user.deptIds[0] ?? ''
  return nextSteps(ctx, template(ctx, approvalConfigId), new Map([...values, [DEPARTMENT, deptId]]), deptId)
}

/**
 * Makes the handler for one verdict, so agreeing and refusing run through the same code. A missing
 * signature is passed on as an empty text.
 */
const decision = (verdict: Verdict) => (ctx: Context) => {
  const { approvalId, flowId, electronicSignatureUrl } = ctx.input
  decide(ctx, one(ctx, approvalId), flowId, verdict, String(electronicSignatureUrl ?? ''))
  return done(verdict === DECISION.agreed ? '已同意' : '已拒绝')
}

/**
 * Returns the fields of a new row in a group, whose ids contain the number of the row. The row is stored when the form
 * is saved.
 */
function newRow(ctx: Context) {
  const { approvalId, approvalConfigId, fieldId } = ctx.input
  const approval = approvalId ? one(ctx, approvalId) : undefined
  const form = approval ? approvalTemplateBy(approval.configId)! : template(ctx, approvalConfigId)
  // The field id may carry a row, as in '40_0'; the part before the underscore is the group's id
  // in the template.
  const [groupId] = String(fieldId).split('_')
  const group = form.fields.find(({ id, type }) => id === groupId && type === GROUP_TYPE.rows) ?? refuse('没有这个明细')
  // The number comes from the counter of the whole world, so two new rows do not share one, even
  // if neither has been saved.
  const row = ctx.world.nextId()
  const conditions = conditionsOf(form)
  // The group becomes a field of the new row as well. If '40_0' is asked for and the row is 900,
  // the group gets the id '40_900' below '40_0', and its field 41 becomes '41_900' below '40_900'.
  const fields = [group, ...form.fields.filter(({ parentId }) => parentId === group.id)].map((field) => ({
    ...fieldReply(field, conditions),
    id: answerId(field.id, row),
    configFieldId: field.id,
    oldId: approval ? answerId(field.id) : field.id,
    parentId: field === group ? String(fieldId) : answerId(group.id, row),
  }))
  return { fields }
}

function removeRow(ctx: Context) {
  const { approvalId, fieldId } = ctx.input
  // Before the launch the rows exist only in the app, so there is nothing to remove here.
  if (!approvalId) return done('删除成功')
  const approval = one(ctx, approvalId)
  const node = currentNode(approval)
  const [groupId, row] = String(fieldId).split('_')
  // Only the user who must decide now may remove a row, and only if their step can write the
  // group. Row 0 stands for the form itself and can never be removed.
  if (!mustDecide(node, ctx.user.id) || node!.step.rights.get(groupId) !== 'W' || row === '0')
    refuse('您没有修改此明细的权限')
  // Records and attachments refer to answers by id, not by row. The ids have to be collected while
  // the answers still exist.
  const removedIds = approval.answers.filter((answer) => answer.row === row).map(idOf)
  // Replaces the three lists together, so that no record or attachment keeps pointing to a removed
  // answer. Answers are matched by row number alone, which must therefore not repeat between
  // groups.
  Object.assign(edit(approval), {
    answers: approval.answers.filter((answer) => answer.row !== row),
    entries: approval.entries.filter((record) => !removedIds.includes(record.answerId)),
    bizAttachmentList: approval.bizAttachmentList.filter(({ fieldCode }) => !removedIds.includes(fieldCode!)),
  })
  return done('删除成功')
}

area('approval')
  .post('config/queryWithGroup', (ctx) => {
    // The groups appear in the order of their first template, as a `Set` keeps the order of
    // insertion.
    const templates = ownTemplates(ctx)
    return [...new Set(templates.map(({ groupName }) => groupName))].map((groupName) => ({
      groupName,
      approvalConfigList: templates.filter((row) => row.groupName === groupName).map(configReply),
    }))
  })
  .post('config/queryPage', (ctx) => {
    // This reply carries its rows as `content`, so the `list` from `paged` is renamed and the
    // other values are passed on.
    const { list: content, ...page } = paged(firmTemplates(ctx), ctx.input, configReply)
    return { content, ...page }
  })
  /** Returns the approvals that can be launched about records of a module. */
  .get('config/relativeApproval/:code', (ctx) => (firmTemplates(ctx).length ? approvalConfigs(ctx.input.code) : []))
  .postForm('addApproval', (ctx) => templateReply(ctx, template(ctx, ctx.input.id)))
  .post('getNextFlowsByConfigFlowId', nextFlows)
  .get('newFields', newRow)
  .get('deleteFields', removeRow)
  .postJsonOrForm('saveApproval', (ctx) => {
    need(ctx, APPROVALS + RIGHT.view)
    // On a launch, `modelId` is the id of the template; in `updateApproval` the same name holds
    // the id of the approval.
    const launched = template(ctx, ctx.input.modelId)
    // Older pages post a form, whose lists and records are JSON.
    const input = Object.fromEntries(
      Object.entries(ctx.input).map(([key, value]) => [
        key,
        typeof value === 'string' && /^[[{]/.test(value) ? (parseJson(value) ?? value) : value,
      ]),
    )
    // Looks at the original input, since the parsed `input` no longer shows whether lists came as
    // text. Only a body whose `flows` was not text goes through `checkLaunch`. Text that looks
    // like JSON but cannot be parsed stays as it is.
    if (typeof ctx.input.flows !== 'string') checkLaunch(ctx, launched, input)
    return done('提交成功', String(launchApproval({ ...ctx, input }).id))
  })

  .get('getApprovalNum', (ctx) => ({
    approvalNum: approvalsIn(ctx, APPROVAL_LIST.waiting).length,
    isReadNum: approvalsIn(ctx, APPROVAL_LIST.copied).filter(isUnread(ctx.user.id)).length,
  }))
  .postForm('approvalList', list)
  .postList('updateUserByIsRead', (ctx) => {
    // The ids only select from the user's own copies, so an unknown id or that of someone else's
    // approval has no effect and is not counted.
    const ids = listIn(ctx.input.list, '审批')
    return markRead(
      ctx,
      approvalsIn(ctx, APPROVAL_LIST.copied)
        .filter(({ approval }) => ids.some((id) => same(id, approval.id)))
        .map(({ node }) => node),
    )
  })
  .postForm('getApprovalDetails', (ctx) => {
    const approval = one(ctx, ctx.input.id)
    // Opening an approval marks it as read at all nodes where the user appears, before the reply
    // is built.
    markRead(ctx, approval.nodes)
    return approvalReply(ctx, approval)
  })

  .post('flowAgree', decision(DECISION.agreed))
  .post('flowRefuse', decision(DECISION.refused))
  .postForm('approvalOperation', (ctx) => {
    // Only handing on uses `flowId` and `userId`. A revocation concerns the whole approval and
    // ignores them.
    const { type, approvalId, flowId, userId } = ctx.input
    const approval = one(ctx, approvalId)
    if (same(type, APPROVAL_OPERATION.revoke)) revoke(ctx, approval)
    else if (same(type, APPROVAL_OPERATION.handOn)) transfer(ctx, approval, flowId, userId)
    else throw new Refusal('没有这个操作', REPLY_CODE.invalid)
    return done(same(type, APPROVAL_OPERATION.revoke) ? '撤销成功' : '转交成功')
  })
  .post('updateApproval', (ctx) => {
    checkChange(ctx.input)
    updateForm(ctx, one(ctx, ctx.input.modelId))
    return done('保存成功')
  })
  /** All possible nodes exist since the launch, so this only returns the ids of the requested ones. */
  .post('addFlowsByApprovalId', (ctx) => {
    const { approvalId, flows } = ctx.input
    // The app knows the steps by their ids in the template. The reply gives it the id of the
    // matching node in this approval, and steps without a node are left out.
    const stepIds = recordsIn(flows, '审批流程').map(({ id }) => String(id))
    return one(ctx, approvalId)
      .nodes.filter(({ step }) => stepIds.includes(step.id))
      .map(({ id, step }) => ({ id: String(id), configFlowId: step.id }))
  })
  /** The server derives summaries from the form and the rights of each step, and ignores those of the app. */
  .post('updateShowFields', () => undefined)

  .get('checkIsDelete', (ctx) => {
    const { businessCode, id } = ctx.input
    const module = recordModuleOf(businessCode)
    // Colleagues are looked up in the world and other records in the table of their module. An
    // unknown module, a missing record and one of another firm all end in the same refusal.
    const found = same(businessCode, COLLEAGUES) ? ctx.world.user(id) : module && ctx.world.table(module).find(id)
    if (found?.accKey !== ctx.user.accKey) refuse('该业务已被删除')
  })
  .get('getBusinessCodeByApiRest', ({ input }) => {
    // Takes the part between `Api/` and the next slash: 'Api/wiki/queryList' gives 'wiki'. Users
    // are handled apart, and a name without a module gives an empty code.
    const apiName = /Api\/(\w+)\//.exec(String(input.apiRest))?.[1]
    return apiName === 'user' ? COLLEAGUES : (recordModuleOf(apiName)?.code ?? '')
  })

area('approvalFlow').post('changeUsers', (ctx) =>
  chooseApprovers(ctx, one(ctx, ctx.input.approvalId), ctx.input.approvalFlowId, ctx.input.flowUserIdList),
)

// Only a customer of the user's firm with exactly the same name counts, and only if a partner is
// entered for it.
area('reportCustomer')
  /** Returns 1 if a partner already looks after the customer. */
  .postForm('checkCustomerName', ({ world, user, input }) =>
    world
      .table(customers)
      .ofFirm(user.accKey)
      .some(({ customerName, cooperativePartnerId }) => customerName === input.customerName && cooperativePartnerId)
      ? 1
      : 0,
  )
