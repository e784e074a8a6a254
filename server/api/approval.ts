import {
  APPROVAL_LIST,
  APPROVAL_OPERATION,
  APPROVAL_STATE,
  DECISION,
  FLOW_NODE,
  TEMPLATE_IN_USE,
  type Decision,
} from '@/shared/approvals'
import { REPLY_CODE, same } from '@/shared/codes'
import { GROUP_TYPE } from '@/shared/fieldConf'
import { APPROVALS, COLLEAGUES } from '@/shared/modules'
import { RIGHT } from '@/shared/rights'
import { approvals, currentNode, type Approval } from '../data/approval'
import { answerId, idOf, valuesIn } from '../data/approvalAnswers'
import { approvalConfigs, approvalRows } from '../data/approvalConfigs'
import { decide, nameNext, revoke, transfer, update } from '../data/approvalDecisions'
import { DEPARTMENT, mustDecide, type FlowNode, type FlowValues, type Verdict } from '../data/approvalFlow'
import { launchApproval } from '../data/approvalLaunch'
import { linesOf } from '../data/approvalSummary'
import { approvalTemplateBy } from '../data/approvalTemplates'
import { customers } from '../data/customer'
import { ownFirm } from '../data/people'
import { area, type Ask } from '../store/area'
import { listIn, recordsIn, searchIn } from '../store/input'
import { recordModuleOf, register } from '../store/module'
import { done, refuse, Refusal } from '../store/outcome'
import { paged } from '../store/paging'
import { recordsOf } from '../store/records'
import { holds, need } from '../store/rights'
import { parseJson } from '../store/values'
import { holdChange, holdLaunch } from './approvalBodies'
import { approvalAsTold, rowAsTold } from './approvalDetails'
import { conditionsOf, fieldAsTold, nextSteps, stepsAhead, templateAsTold } from './approvalForms'
import './approvalProjects'

register('approval', approvals)

const one = (ask: Ask, id: unknown) => recordsOf<Approval>(ask, approvals.code).one(id)
/** Templates are laid down by the firm that uses them. */
const rows = ({ user }: Ask) => (user.accKey === ownFirm.accKey ? approvalRows : [])
const template = (ask: Ask, id: unknown) =>
  (rows(ask).some((row) => same(row.id, id)) && approvalTemplateBy(id)) || refuse('审批模板不存在或已停用')
const PUBLISHED = '2026-01-05 10:00:00'
const configAsTold = ({ id, approvalName, approvalIcon }: (typeof approvalRows)[number]) => ({
  id: String(id),
  approvalName,
  approvalIcon,
  approvalState: TEMPLATE_IN_USE,
  updateTime: PUBLISHED,
})

const HAS_DECIDED: Decision[] = [DECISION.agreed, DECISION.refused]

/** Through which of its nodes an approval stands in each of a person's lists. */
const LISTS: Record<string, (approval: Approval, userId: number) => FlowNode | undefined> = {
  [APPROVAL_LIST.waiting]: (approval, userId) =>
    mustDecide(currentNode(approval), userId) ? currentNode(approval) : undefined,
  [APPROVAL_LIST.decided]: ({ nodes }, userId) =>
    nodes.findLast(
      ({ step, users }) =>
        step.type === FLOW_NODE.approver &&
        users.some((user) => user.userId === userId && HAS_DECIDED.includes(user.status)),
    ),
  [APPROVAL_LIST.launched]: ({ nodes, createUser }, userId) => (createUser === userId ? nodes[0] : undefined),
  [APPROVAL_LIST.copied]: ({ nodes }, userId) =>
    nodes.findLast(
      ({ step, status, users }) =>
        step.type === FLOW_NODE.copied && status !== DECISION.ahead && users.some((user) => user.userId === userId),
    ),
}

/** A person's approvals of one list, the latest first. */
export function approvalsIn(ask: Ask, type: unknown) {
  if (!holds(ask, APPROVALS + RIGHT.view)) return []
  const nodeIn = Object.hasOwn(LISTS, String(type)) ? LISTS[String(type)] : refuse('没有这个列表')
  return ask.world
    .table(approvals)
    .of(ask.user.accKey)
    .flatMap((approval) => {
      const node = nodeIn(approval, ask.user.id)
      return node ? [{ approval, node }] : []
    })
    .reverse()
}

const isUnread =
  (userId: number) =>
  ({ node }: { node: FlowNode }) =>
    node.users.some((user) => user.userId === userId && user.isRead === '1')

function markRead({ user }: Ask, nodes: FlowNode[]) {
  const unread = nodes
    .flatMap(({ users }) => users)
    .filter(({ userId, isRead }) => userId === user.id && isRead === '1')
  unread.forEach((each) => {
    each.isRead = '0'
  })
  return unread.length
}

function list(ask: Ask) {
  const { type, approvalType, approvalStatus, isRead, queryCondition } = ask.input
  const unread = isUnread(ask.user.id)
  const isFound = searchIn(queryCondition)
  const found = approvalsIn(ask, type).filter((each) => {
    const { approval, node } = each
    return (
      (!approvalType || approval.approvalName === approvalType) &&
      // Finished is whatever is not under way any more.
      (!approvalStatus ||
        (approval.status === APPROVAL_STATE.underWay) === same(approvalStatus, APPROVAL_STATE.underWay)) &&
      (isRead === undefined || isRead === '' || unread(each) === same(isRead, 1)) &&
      (!queryCondition ||
        [
          approval.title,
          approval.approvalNumber,
          ...linesOf(ask, approval)
            .filter(({ key }) => node.step.rights.get(key) !== 'H')
            .map(({ value }) => value),
        ].some(isFound))
    )
  })
  const page = paged(found, ask.input, ({ approval, node }) => rowAsTold(ask, approval, node))
  // A page beyond the end has no data: by that the app knows the end.
  return page.list.length ? page : undefined
}

const posted = (fields: unknown): [string, unknown][] =>
  recordsIn(fields, '表单').map(({ configFieldId, value }) => [String(configFieldId), value])

function nextFlows(ask: Ask) {
  const { approvalId, approvalConfigId, fields } = ask.input
  if (approvalId) {
    const approval = one(ask, approvalId)
    return stepsAhead(ask, approval, new Map([...valuesIn(approval), ...posted(fields)]))
  }
  const values: FlowValues = new Map(posted(fields))
  const deptId = ask.user.deptIds.find((id) => same(id, values.get(DEPARTMENT))) ?? ask.user.deptIds[0] ?? ''
  return nextSteps(ask, template(ask, approvalConfigId), new Map([...values, [DEPARTMENT, deptId]]), deptId)
}

const decision = (verdict: Verdict) => (ask: Ask) => {
  const { approvalId, flowId, electronicSignatureUrl } = ask.input
  decide(ask, one(ask, approvalId), flowId, verdict, String(electronicSignatureUrl ?? ''))
  return done(verdict === DECISION.agreed ? '已同意' : '已拒绝')
}

/** A new row of a group: its fields repeat those of the first and bear the row's number. It comes to be when the form is saved. */
function newRow(ask: Ask) {
  const { approvalId, approvalConfigId, fieldId } = ask.input
  const approval = approvalId ? one(ask, approvalId) : undefined
  const form = approval ? approvalTemplateBy(approval.configId)! : template(ask, approvalConfigId)
  const [groupId] = String(fieldId).split('_')
  const group = form.fields.find(({ id, type }) => id === groupId && type === GROUP_TYPE.rows) ?? refuse('没有这个明细')
  const row = ask.world.nextId()
  const conditions = conditionsOf(form)
  const told = [group, ...form.fields.filter(({ parentId }) => parentId === group.id)].map((field) => ({
    ...fieldAsTold(field, conditions),
    id: answerId(field.id, row),
    configFieldId: field.id,
    oldId: approval ? answerId(field.id) : field.id,
    parentId: field === group ? String(fieldId) : answerId(group.id, row),
  }))
  return { fields: told }
}

function dropRow(ask: Ask) {
  const { approvalId, fieldId } = ask.input
  if (!approvalId) return done('删除成功')
  const approval = one(ask, approvalId)
  const node = currentNode(approval)
  const [groupId, row] = String(fieldId).split('_')
  if (!mustDecide(node, ask.user.id) || node!.step.rights.get(groupId) !== 'W' || row === '0')
    refuse('您没有修改此明细的权限')
  const gone = approval.answers.filter((answer) => answer.row === row).map(idOf)
  approval.answers = approval.answers.filter((answer) => answer.row !== row)
  approval.carried = approval.carried.filter((record) => !gone.includes(record.answerId))
  approval.bizAttachmentList = approval.bizAttachmentList.filter(({ fieldCode }) => !gone.includes(fieldCode!))
  return done('删除成功')
}

area('approval')
  .post('config/queryWithGroup', (ask) =>
    [...new Set(rows(ask).map(({ groupName }) => groupName))].map((groupName) => ({
      groupName,
      approvalConfigList: rows(ask)
        .filter((row) => row.groupName === groupName)
        .map(configAsTold),
    })),
  )
  .post('config/queryPage', (ask) => {
    const { list: content, ...page } = paged(rows(ask), ask.input, configAsTold)
    return { content, ...page }
  })
  /** The approvals that are launched about records of a module. */
  .get('config/relativeApproval/:code', (ask) => (rows(ask).length ? approvalConfigs(ask.input.code) : []))
  .postForm('addApproval', (ask) => templateAsTold(ask, template(ask, ask.input.id)))
  .post('getNextFlowsByConfigFlowId', nextFlows)
  .get('newFields', newRow)
  .get('deleteFields', dropRow)
  .postEither('saveApproval', (ask) => {
    need(ask, APPROVALS + RIGHT.view)
    const launched = template(ask, ask.input.modelId)
    // An older form sends its lists and records as JSON within form values.
    const input = Object.fromEntries(
      Object.entries(ask.input).map(([key, value]) => [
        key,
        typeof value === 'string' && /^[[{]/.test(value) ? (parseJson(value) ?? value) : value,
      ]),
    )
    if (typeof ask.input.flows !== 'string') holdLaunch(ask, launched, input)
    return done('提交成功', String(launchApproval({ ...ask, input }).id))
  })

  .get('getApprovalNum', (ask) => ({
    approvalNum: approvalsIn(ask, 0).length,
    isReadNum: approvalsIn(ask, 3).filter(isUnread(ask.user.id)).length,
  }))
  .postForm('approvalList', list)
  .postList('updateUserByIsRead', (ask) => {
    const ids = listIn(ask.input.list, '审批')
    return markRead(
      ask,
      approvalsIn(ask, 3)
        .filter(({ approval }) => ids.some((id) => same(id, approval.id)))
        .map(({ node }) => node),
    )
  })
  .postForm('getApprovalDetails', (ask) => {
    const approval = one(ask, ask.input.id)
    markRead(ask, approval.nodes)
    return approvalAsTold(ask, approval)
  })

  .post('flowAgree', decision(DECISION.agreed))
  .post('flowRefuse', decision(DECISION.refused))
  .postForm('approvalOperation', (ask) => {
    const { type, approvalId, flowId, userId } = ask.input
    const approval = one(ask, approvalId)
    if (same(type, APPROVAL_OPERATION.revoke)) revoke(ask, approval)
    else if (same(type, APPROVAL_OPERATION.handOn)) transfer(ask, approval, flowId, userId)
    else throw new Refusal('没有这个操作', REPLY_CODE.invalid)
    return done(same(type, APPROVAL_OPERATION.revoke) ? '撤销成功' : '转交成功')
  })
  .post('updateApproval', (ask) => {
    holdChange(ask.input)
    update(ask, one(ask, ask.input.modelId))
    return done('保存成功')
  })
  /** Every step that may still come is there from the start; this tells under which ids. */
  .post('addFlowsByApprovalId', (ask) => {
    const { approvalId, flows } = ask.input
    const wanted = recordsIn(flows, '审批流程').map(({ id }) => String(id))
    return one(ask, approvalId)
      .nodes.filter(({ step }) => wanted.includes(step.id))
      .map(({ id, step }) => ({ id: String(id), configFlowId: step.id }))
  })
  /** Summaries follow from the form and the rights of each step, so there is nothing to keep of what phones make of them. */
  .post('updateShowFields', () => undefined)

  .get('checkIsDelete', (ask) => {
    const { businessCode, id } = ask.input
    const module = recordModuleOf(businessCode)
    const found = same(businessCode, COLLEAGUES) ? ask.world.person(id) : module && ask.world.table(module).find(id)
    if (found?.accKey !== ask.user.accKey) refuse('该业务已被删除')
  })
  .get('getBusinessCodeByApiRest', ({ input }) => {
    const word = /Api\/(\w+)\//.exec(String(input.apiRest))?.[1]
    return word === 'user' ? COLLEAGUES : (recordModuleOf(word)?.code ?? '')
  })

area('approvalFlow').post('changeUsers', (ask) =>
  nameNext(ask, one(ask, ask.input.approvalId), ask.input.approvalFlowId, ask.input.flowUserIdList),
)

area('reportCustomer')
  /** 1 when a partner already looks after the customer that somebody reports. */
  .postForm('checkCustomerName', ({ world, user, input }) =>
    world
      .table(customers)
      .of(user.accKey)
      .some(({ customerName, cooperativePartnerId }) => customerName === input.customerName && cooperativePartnerId)
      ? 1
      : 0,
  )
