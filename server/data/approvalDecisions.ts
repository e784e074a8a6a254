/** The actions of approvers and launchers: agree, refuse, transfer, revoke, and change the form. */
import { APPROVAL_STATE, APPROVER, DECISION } from '@/shared/approvals'
import { REPLY_CODE, same } from '@/shared/codes'
import type { Context } from '../store/area'
import { Refusal, refuse } from '../store/outcome'
import { edit } from '../store/transaction'
import { activeNodesOf, approvals, asLauncher, currentNode, endListeners, type Approval } from './approval'
import { fillForm, needFilled, type OnMissing, type RightOn } from './approvalAnswers'
import { mustDecide, nextNodes, withDecision, type FlowNode, type FlowStep, type Verdict } from './approvalFlow'
import { notifyApprovers, sendCopies, sendResult } from './approvalMessages'
import { updateCreatedRecords, writeRecords } from './approvalRecords'
import { newStepUsers, OWN_REQUEST, stepUserIds } from './approvers'

/** After this error, the phone closes the approval: another user has decided it. */
const ALREADY_DECIDED = '该审批已被处理'

/** Refuses a decision that the user can correct; the approval stays open on the phone. */
function refuseInvalid(message: string): never {
  throw new Refusal(message, REPLY_CODE.invalid)
}

/** Turns the errors of a function into errors that the user can correct. */
function asInvalid<T>(work: () => T) {
  try {
    return work()
  } catch (error) {
    if (error instanceof Refusal) refuseInvalid(error.message)
    throw error
  }
}

/** Returns the current node if the user has to decide at it. */
function nodeToDecide({ user }: Context, approval: Approval) {
  const node = currentNode(approval)
  return node && mustDecide(node, user.id) ? node : refuse(ALREADY_DECIDED)
}

const rightsIn =
  ({ rights }: FlowStep): RightOn =>
  (key) =>
    rights.get(key) ?? 'R'

function replace(approval: Approval, node: FlowNode) {
  edit(approval).nodes = approval.nodes.map((each) => (each.id === node.id ? node : each))
}

/** Agrees or refuses. If several users decide at the same time, the first decision counts. */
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
  if ((node.step.needsSignature || signature) && !world.objects.get(electronicSignatureUrl)) refuseInvalid('请先签名')
  if (verdict === DECISION.agreed) asInvalid(() => needFilled(approval, rightsIn(node.step), onMissing))

  const after = withDecision(node, user.id, verdict)
  const users = after.users.map((each) => (each.userId === user.id ? { ...each, electronicSignatureUrl } : each))
  replace(approval, { ...after, users, updateTime: world.now() })
  if (after.status === DECISION.refused) endApproval(ctx, approval, APPROVAL_STATE.refused)
  if (after.status === DECISION.agreed) continueFlow(ctx, approval)
  sendChange(ctx, node)
}

/** Makes the approvers' phones reload their to-dos. */
const sendChange = ({ world }: Context, node?: FlowNode) =>
  node && world.notices.sendChange(node.users.map(({ userId }) => userId))

/**
 * Opens the next approvers' step and sends the copies that are due before it. After the last step, the approval is
 * approved.
 */
export function continueFlow(ctx: Context, approval: Approval) {
  const { world } = ctx
  const { informed, next } = nextNodes(activeNodesOf(approval))
  if (next && !next.users.length) refuseInvalid('您需要设置下个审批点的审批人')
  if (!next) {
    edit(approval).entries = asInvalid(() =>
      writeRecords(asLauncher(ctx, approval), approval.entries, ({ addCondition }) => !addCondition),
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
  edit(approval).status = status
  if (status !== APPROVAL_STATE.revoked) sendResult(ctx, approval)
  endListeners.forEach((listener) => listener(ctx, approval))
}

/** Transfers the decision to another user. */
export function transfer(ctx: Context, approval: Approval, flowId: unknown, userId: unknown) {
  const { world, user } = ctx
  const node = nodeToDecide(ctx, approval)
  if (!same(flowId, node.id)) refuse(ALREADY_DECIDED)
  const approver = world.colleagues(user).find(({ id }) => same(id, userId)) ?? refuseInvalid('请选择转交的用户')
  if (node.users.some((each) => each.userId === approver.id)) refuseInvalid('该用户已是当前审批人')
  if (approver.id === approval.createUser) refuseInvalid(OWN_REQUEST)
  replace(approval, {
    ...node,
    users: node.users.map((each) =>
      each.userId === user.id ? { ...each, userId: approver.id, forwardedPerson: user.id } : each,
    ),
  })
  sendChange(ctx, node)
  notifyApprovers(ctx, approval, [approver.id])
}

export function revoke(ctx: Context, approval: Approval) {
  if (approval.createUser !== ctx.user.id) refuse('只有发起人可以撤销审批')
  if (approval.status !== APPROVAL_STATE.ongoing) refuse('只能撤回审批中的流程')
  sendChange(ctx, currentNode(approval))
  endApproval(ctx, approval, APPROVAL_STATE.revoked)
}

/** Lets an approver choose all approvers of a later step, if the template allows it. */
export function chooseApprovers(ctx: Context, approval: Approval, id: unknown, userIds: unknown) {
  nodeToDecide(ctx, approval)
  const node =
    approval.nodes.find((each) => same(each.id, id) || same(each.step.id, id)) ?? refuseInvalid('没有这个审批点')
  if (node.status !== DECISION.ahead || node.step.approvalType !== APPROVER.chosenBefore)
    refuseInvalid('此审批点的审批人不能更改')
  const choice = Array.isArray(userIds) ? userIds : []
  replace(approval, {
    ...node,
    users: newStepUsers(ctx.world, stepUserIds(asLauncher(ctx, approval), node.step, approval.deptId, choice)),
  })
}

/** Saves the changes that an approver has made in the form. */
export function updateForm(ctx: Context, approval: Approval) {
  const form = fillForm(ctx, approval, ctx.input, rightsIn(nodeToDecide(ctx, approval).step))
  const entries = updateCreatedRecords(ctx, approval.entries, form.entries)
  Object.assign(edit(approval), form, { entries, updateUser: ctx.user.id, updateTime: ctx.world.now() })
  ctx.world.table(approvals).setFiles(approval, form.bizAttachmentList)
}
