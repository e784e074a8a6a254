/** How approvals go on: who decides agrees, refuses, hands on, or changes the form. */
import { APPROVAL_STATE, APPROVER, DECISION } from '@/shared/approvals'
import { REPLY_CODE, same } from '@/shared/codes'
import type { Ask } from '../store/area'
import { refuse, Refusal } from '../store/outcome'
import { approvals, asLauncher, currentNode, sequels, wayOfApproval, type Approval } from './approval'
import { filled, needFilled, type OnMissing, type RightOn } from './approvalAnswers'
import { decided, mustDecide, whatFollows, type FlowNode, type FlowStep, type Verdict } from './approvalFlow'
import { call, inform, tellResult } from './approvalNews'
import { OWN_REQUEST, peopleOf, usersOf } from './approvalPeople'
import { keepUp, writeRecords } from './approvalRecords'

/** A plain refusal of a decision means that others were faster, and closes the approval on the phone. */
const ELSEWHERE = '该审批已被处理'

/** Ends a decision that cannot be taken as things are: the approval stays open on the phone. */
function stop(message: string): never {
  throw new Refusal(message, REPLY_CODE.invalid)
}

/** Does what may be refused for reasons that the person can mend. */
function orStop<T>(work: () => T) {
  try {
    return work()
  } catch (error) {
    if (error instanceof Refusal) stop(error.message)
    throw error
  }
}

/** The node that somebody decides now. */
function ownNode({ user }: Ask, approval: Approval) {
  const node = currentNode(approval)
  return node && mustDecide(node, user.id) ? node : refuse(ELSEWHERE)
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
  ask: Ask,
  approval: Approval,
  flowId: unknown,
  verdict: Verdict,
  signature = '',
  onMissing?: OnMissing,
) {
  const { world, user } = ask
  const node = ownNode(ask, approval)
  if (!same(flowId, node.id)) refuse(ELSEWHERE)
  const electronicSignatureUrl = world.objects.nameOf(signature)
  if (node.step.signs && !world.objects.get(electronicSignatureUrl)) stop('请先签名')
  if (verdict === DECISION.agreed) orStop(() => needFilled(approval, rightsIn(node.step), onMissing))

  const after = decided(node, user.id, verdict)
  const users = after.users.map((each) => (each.userId === user.id ? { ...each, electronicSignatureUrl } : each))
  const before = approval.nodes
  replace(approval, { ...after, users, updateTime: world.now() })
  try {
    if (after.status === DECISION.refused) end(ask, approval, APPROVAL_STATE.refused)
    if (after.status === DECISION.agreed) continueFlow(ask, approval)
  } catch (error) {
    approval.nodes = before
    throw error
  }
  stir(ask, node)
}

/** Those who decide now have one thing more or less to do, on all their phones. */
const stir = ({ world }: Ask, node?: FlowNode) => node && world.notices.stir(node.users.map(({ userId }) => userId))

/** Informs those who come next, and lets the following approvers decide; after the last of them the approval is through. */
export function continueFlow(ask: Ask, approval: Approval) {
  const { world } = ask
  const { informed, next } = whatFollows(wayOfApproval(approval))
  if (next && !next.users.length) stop('您需要设置下个审批点的审批人')
  if (!next) {
    approval.carried = orStop(() =>
      writeRecords(asLauncher(ask, approval), approval.carried, ({ addCondition }) => !addCondition),
    )
    end(ask, approval, APPROVAL_STATE.approved)
  }
  const updateTime = world.now()
  for (const node of informed) {
    replace(approval, {
      ...node,
      status: DECISION.agreed,
      updateTime,
      users: node.users.map((each) => ({ ...each, status: DECISION.agreed, isRead: '1' })),
    })
    inform(ask, approval, node)
  }
  if (next) {
    replace(approval, {
      ...next,
      status: DECISION.open,
      updateTime,
      users: next.users.map((each) => ({ ...each, status: DECISION.open })),
    })
    call(
      ask,
      approval,
      next.users.map(({ userId }) => userId),
    )
  }
}

function end(ask: Ask, approval: Approval, status: Approval['status']) {
  approval.status = status
  if (status !== APPROVAL_STATE.revoked) tellResult(ask, approval)
  sequels.forEach((sequel) => sequel(ask, approval))
}

/** Hands the decision on to somebody else. */
export function transfer(ask: Ask, approval: Approval, flowId: unknown, userId: unknown) {
  const { world, user } = ask
  const node = ownNode(ask, approval)
  if (!same(flowId, node.id)) refuse(ELSEWHERE)
  const person = world.colleagues(user).find(({ id }) => same(id, userId)) ?? stop('请选择转交的用户')
  if (node.users.some((each) => each.userId === person.id)) stop('该用户已是当前审批人')
  if (person.id === approval.createUser) stop(OWN_REQUEST)
  replace(approval, {
    ...node,
    users: node.users.map((each) =>
      each.userId === user.id ? { ...each, userId: person.id, forwardedPerson: user.id } : each,
    ),
  })
  stir(ask, node)
  call(ask, approval, [person.id])
}

export function revoke(ask: Ask, approval: Approval) {
  if (approval.createUser !== ask.user.id) refuse('只有发起人可以撤销审批')
  if (approval.status !== APPROVAL_STATE.underWay) refuse('只能撤回审批中的流程')
  stir(ask, currentNode(approval))
  end(ask, approval, APPROVAL_STATE.revoked)
}

/** Whoever decides a step may name those of a later one, where the template says so. */
export function nameNext(ask: Ask, approval: Approval, id: unknown, userIds: unknown) {
  ownNode(ask, approval)
  const node = approval.nodes.find((each) => same(each.id, id) || same(each.step.id, id)) ?? stop('没有这个审批点')
  if (node.status !== DECISION.ahead || node.step.approvalType !== APPROVER.chosenBefore)
    stop('此审批点的审批人不能更改')
  replace(approval, {
    ...node,
    users: usersOf(
      ask.world,
      peopleOf(asLauncher(ask, approval), node.step, approval.deptId, Array.isArray(userIds) ? userIds : []),
    ),
  })
}

/** Takes over what those who decide now have changed in the form. */
export function update(ask: Ask, approval: Approval) {
  const form = filled(ask, approval, ask.input, rightsIn(ownNode(ask, approval).step))
  const carried = keepUp(ask, approval.carried, form.carried)
  Object.assign(approval, form, { carried, updateUser: ask.user.id, updateTime: ask.world.now() })
  ask.world.table(approvals).setFiles(approval, form.bizAttachmentList)
}
