/** How approvals go on: who decides agrees, refuses, hands on, or changes the form. */
import { APPROVAL_STATE, APPROVER, DECISION } from '@/shared/approvals'
import { REPLY_CODE, same } from '@/shared/codes'
import type { Context } from '../store/area'
import { refuse, Refusal } from '../store/outcome'
import { approvals, asLauncher, currentNode, endListeners, activeNodesOf, type Approval } from './approval'
import { fillForm, needFilled, type OnMissing, type RightOn } from './approvalAnswers'
import { withDecision, mustDecide, nextNodes, type FlowNode, type FlowStep, type Verdict } from './approvalFlow'
import { notifyApprovers, sendCopies, sendResult } from './approvalMessages'
import { OWN_REQUEST, stepUserIds, newStepUsers } from './approvers'
import { updateCreatedRecords, writeRecords } from './approvalRecords'

/** A plain refusal of a decision means that others were faster, and closes the approval on the phone. */
const ALREADY_DECIDED = '该审批已被处理'

/** Ends a decision that cannot be taken as things are: the approval stays open on the phone. */
function refuseInvalid(message: string): never {
  throw new Refusal(message, REPLY_CODE.invalid)
}

/** Does what may be refused for reasons that the person can mend. */
function asInvalid<T>(work: () => T) {
  try {
    return work()
  } catch (error) {
    if (error instanceof Refusal) refuseInvalid(error.message)
    throw error
  }
}

/** The node that somebody decides now. */
function nodeToDecide({ user }: Context, approval: Approval) {
  const node = currentNode(approval)
  return node && mustDecide(node, user.id) ? node : refuse(ALREADY_DECIDED)
}

const rightsIn =
  ({ rights }: FlowStep): RightOn =>
  (key) =>
    rights.get(key) ?? 'R'

function replace(approval: Approval, node: FlowNode) {
  approval.nodes = approval.nodes.map((each) => (each.id === node.id ? node : each))
}

/** Somebody agrees or refuses. Of several who decide at once, the first counts. */
export function decide(
  ctx: Context,
  approval: Approval,
  flowId: unknown,
  verdict: Verdict,
  signature = '',
  onMissing?: OnMissing,
) {
  const { world, user } = ctx
  const node = nodeToDecide(ctx, approval)
  if (!same(flowId, node.id)) refuse(ALREADY_DECIDED)
  const electronicSignatureUrl = world.objects.nameOf(signature)
  if (node.step.needsSignature && !world.objects.get(electronicSignatureUrl)) refuseInvalid('请先签名')
  if (verdict === DECISION.agreed) asInvalid(() => needFilled(approval, rightsIn(node.step), onMissing))

  const after = withDecision(node, user.id, verdict)
  const users = after.users.map((each) => (each.userId === user.id ? { ...each, electronicSignatureUrl } : each))
  const before = approval.nodes
  replace(approval, { ...after, users, updateTime: world.now() })
  try {
    if (after.status === DECISION.refused) endApproval(ctx, approval, APPROVAL_STATE.refused)
    if (after.status === DECISION.agreed) continueFlow(ctx, approval)
  } catch (error) {
    approval.nodes = before
    throw error
  }
  sendChange(ctx, node)
}

/** Those who decide now have one thing more or less to do, on all their phones. */
const sendChange = ({ world }: Context, node?: FlowNode) =>
  node && world.notices.sendChange(node.users.map(({ userId }) => userId))

/** Informs those who come next, and lets the following approvers decide; after the last of them the approval is through. */
export function continueFlow(ctx: Context, approval: Approval) {
  const { world } = ctx
  const { informed, next } = nextNodes(activeNodesOf(approval))
  if (next && !next.users.length) refuseInvalid('您需要设置下个审批点的审批人')
  if (!next) {
    approval.carried = asInvalid(() =>
      writeRecords(asLauncher(ctx, approval), approval.carried, ({ addCondition }) => !addCondition),
    )
    endApproval(ctx, approval, APPROVAL_STATE.approved)
  }
  const updateTime = world.now()
  for (const node of informed) {
    replace(approval, {
      ...node,
      status: DECISION.agreed,
      updateTime,
      users: node.users.map((each) => ({ ...each, status: DECISION.agreed, isRead: '1' })),
    })
    sendCopies(ctx, approval, node)
  }
  if (next) {
    replace(approval, {
      ...next,
      status: DECISION.open,
      updateTime,
      users: next.users.map((each) => ({ ...each, status: DECISION.open })),
    })
    notifyApprovers(
      ctx,
      approval,
      next.users.map(({ userId }) => userId),
    )
  }
}

function endApproval(ctx: Context, approval: Approval, status: Approval['status']) {
  approval.status = status
  if (status !== APPROVAL_STATE.revoked) sendResult(ctx, approval)
  endListeners.forEach((sequel) => sequel(ctx, approval))
}

/** Hands the decision on to somebody else. */
export function transfer(ctx: Context, approval: Approval, flowId: unknown, userId: unknown) {
  const { world, user } = ctx
  const node = nodeToDecide(ctx, approval)
  if (!same(flowId, node.id)) refuse(ALREADY_DECIDED)
  const person = world.colleagues(user).find(({ id }) => same(id, userId)) ?? refuseInvalid('请选择转交的用户')
  if (node.users.some((each) => each.userId === person.id)) refuseInvalid('该用户已是当前审批人')
  if (person.id === approval.createUser) refuseInvalid(OWN_REQUEST)
  replace(approval, {
    ...node,
    users: node.users.map((each) =>
      each.userId === user.id ? { ...each, userId: person.id, forwardedPerson: user.id } : each,
    ),
  })
  sendChange(ctx, node)
  notifyApprovers(ctx, approval, [person.id])
}

export function revoke(ctx: Context, approval: Approval) {
  if (approval.createUser !== ctx.user.id) refuse('只有发起人可以撤销审批')
  if (approval.status !== APPROVAL_STATE.underWay) refuse('只能撤回审批中的流程')
  sendChange(ctx, currentNode(approval))
  endApproval(ctx, approval, APPROVAL_STATE.revoked)
}

/** Whoever decides a step may name those of a later one, where the template says so. */
export function chooseApprovers(ctx: Context, approval: Approval, id: unknown, userIds: unknown) {
  nodeToDecide(ctx, approval)
  const node =
    approval.nodes.find((each) => same(each.id, id) || same(each.step.id, id)) ?? refuseInvalid('没有这个审批点')
  if (node.status !== DECISION.ahead || node.step.approvalType !== APPROVER.chosenBefore)
    refuseInvalid('此审批点的审批人不能更改')
  replace(approval, {
    ...node,
    users: newStepUsers(
      ctx.world,
      stepUserIds(asLauncher(ctx, approval), node.step, approval.deptId, Array.isArray(userIds) ? userIds : []),
    ),
  })
}

/** Takes over what those who decide now have changed in the form. */
export function updateForm(ctx: Context, approval: Approval) {
  const form = fillForm(ctx, approval, ctx.input, rightsIn(nodeToDecide(ctx, approval).step))
  const carried = updateCreatedRecords(ctx, approval.carried, form.carried)
  Object.assign(approval, form, { carried, updateUser: ctx.user.id, updateTime: ctx.world.now() })
  ctx.world.table(approvals).setFiles(approval, form.bizAttachmentList)
}
