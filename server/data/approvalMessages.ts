/** The messages and push notices about approvals. */
import { APPROVAL_STATE, DECISION } from '@/shared/approvals'
import { LINK_TYPE, MESSAGE } from '@/shared/messages'
import { APPROVALS } from '@/shared/modules'
import type { Context } from '../store/area'
import { linkTo, sendMessage, type Message } from '../store/messages'
import { refuse } from '../store/outcome'
import { approvals, asLauncher, currentNode, type Approval } from './approval'
import { type FlowNode, type FlowStep } from './approvalFlow'
import { summaryOf } from './approvalSummary'

/**
 * Shared by the copy, result and reminder messages. The step decides the summary: recipients of
 * copies get that of their own node, the launcher that of the first node, and reminded approvers
 * that of the current node.
 */
const approvalCard = (ctx: Context, approval: Approval, step: FlowStep) => ({
  link: { type: LINK_TYPE.approval, id: approval.id },
  approvalId: String(approval.id),
  approvalName: approval.approvalName,
  approvalNumber: approval.approvalNumber,
  showFields: summaryOf(ctx, approval, step),
})

/** Notifies approvers that it is their turn. They need no message, since the approval is among their to-dos. */
export function notifyApprovers({ world }: Context, { id, title }: Approval, userIds: number[]) {
  // Sent one by one because the link is built for each user.
  for (const userId of userIds) {
    world.notices.send([userId], {
      title: '待审批',
      content: `${title}，需要您审批`,
      extra: { extra: `velmor://link${linkTo(userId, { type: LINK_TYPE.approval, id })}` },
    })
  }
}

/**
 * The message is sent in the launcher's context, while the card is built with the context of the
 * current request.
 */
export function sendCopies(ctx: Context, approval: Approval, { step, users }: FlowNode) {
  sendMessage(
    asLauncher(ctx, approval),
    users.map(({ userId }) => userId),
    {
      type: MESSAGE.approvalCopy,
      notice: '抄送给您的审批',
      content: `${approval.title}，抄送给您，请知晓`,
      ...approvalCard(ctx, approval, step),
    },
  )
}

export function sendResult(ctx: Context, approval: Approval) {
  // Any status other than approved reads as refused, so this must run only after the final status
  // is set; an ongoing approval would be announced as refused.
  const result = approval.status === APPROVAL_STATE.approved ? '已同意' : '已拒绝'
  sendMessage(ctx, [approval.createUser], {
    type: MESSAGE.approvalResult,
    notice: `审批${result}`,
    content: `您提交的${approval.approvalName}，${result}，请知晓`,
    approvalType: approval.status,
    ...approvalCard(ctx, approval, approval.nodes[0].step),
  })
}

/** Returns the current state of a message's approval, which may have changed since the message was sent. */
export function approvalStateOf({ world }: Pick<Context, 'world'>, { card: { approvalId } }: Message) {
  // A message without an approval, or one whose approval is no longer found, yields no state
  // instead of failing.
  const approval = approvalId ? world.table(approvals).find(approvalId) : undefined
  return approval && { status: approval.status, approvalState: approval.status }
}

/** Reminds the current approvers to decide. */
export function urgeApproval(ctx: Context, approval: Approval) {
  const node = currentNode(approval) ?? refuse('审批已结束，无需催办')
  const title = `${approval.title}，请尽快审批`
  // Approvers who have already decided are left out: if one of two has agreed, only the other is
  // reminded.
  sendMessage(
    ctx,
    node.users.filter(({ status }) => status === DECISION.open).map(({ userId }) => userId),
    {
      type: MESSAGE.urge,
      notice: '催办',
      title,
      content: title,
      businessCode: APPROVALS,
      ...approvalCard(ctx, approval, node.step),
    },
  )
}
