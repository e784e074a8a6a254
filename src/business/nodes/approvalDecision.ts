import type { Comment } from '@/business/comments/comments'
import { http } from '@/kit/http'
import { succeeded } from '@/kit/reply'
import type { Page } from '@/kit/page'
import { getUserId } from '@/kit/prefs'
import { APPROVAL_ACTION, APPROVAL_OPERATION, DECISION } from '@/shared/approvals'
import { REPLY_CODE, same, type Code } from '@/shared/codes'
import { COMMENT_TYPE } from '@/shared/recordTypes'

/** A node of an approval, as far as decisions depend on it. */
export interface DecidedNode {
  id: Code
  status?: Code
  userAuthorityList?: { userId: Code; status?: Code }[]
  commentList?: Comment[]
}

/** Whether a node waits for a user's decision. */
export const waitsFor = (node: DecidedNode | undefined, userId: Code | false) =>
  same(node?.status, DECISION.open) &&
  !!node?.userAuthorityList?.some((user) => same(user.userId, userId) && same(user.status, DECISION.open))

/**
 * How a decision has ended. `late`: the server does not expect it any more, usually because another user has decided.
 * `invalid`: the user can correct it. `open`: it could not be sent, or got no reply.
 */
export type DecisionOutcome = 'done' | 'late' | 'invalid' | 'open'

const { agree, refuse, handOn } = APPROVAL_ACTION
const OPERATIONS = {
  [agree]: (body: object) => http.json('Api/approval/flowAgree', body),
  [refuse]: (body: object) => http.json('Api/approval/flowRefuse', body),
  [handOn]: (body: object) => http.form('Api/approval/approvalOperation', { type: APPROVAL_OPERATION.handOn, ...body }),
}

interface SentDecision {
  approvalId: Code
  flowId: Code
  electronicSignatureUrl?: string
  /** The new approver, if the decision is handed on. */
  userId?: Code
}

/**
 * Sends a decision on an approval, and notifies the user and the pages that show approvals of the result. `flows`
 * contains the approval's nodes as the server has them, if it may still have an opinion on an earlier decision that was not
 * stored: it is deleted first.
 */
export async function sendDecision(
  page: Page,
  action: keyof typeof OPERATIONS,
  decision: SentDecision,
  flows: DecidedNode[] = [],
): Promise<DecisionOutcome> {
  const node = flows.find(({ id }) => same(id, decision.flowId))
  if (waitsFor(node, getUserId()) && !(await deleteOpinions(page, node))) return 'open'

  const { ret, err } = await OPERATIONS[action]({ ...decision })
  page.sendEvent('aprvDtlsSuccess')
  if (!succeeded(ret)) {
    page.showFailure({ ret, err })
    if (err) return 'open'
    return same(ret.code, REPLY_CODE.refused) ? 'late' : 'invalid'
  }
  page.toast(ret!.msg)
  page.sendEvent('approvalHandleEvent', { id: decision.approvalId })
  page.sendEvent('updateAprvNum')
  return 'done'
}

/** Deletes the user's opinions at a node. Returns false if they may still be there; the user has been notified. */
export async function deleteOpinions(page: Page, node?: DecidedNode) {
  const isOwn = ({ commentType, createUser }: Comment) =>
    same(commentType, COMMENT_TYPE.opinion) && same(createUser, getUserId())
  for (const { id } of (node?.commentList ?? []).filter(isOwn)) {
    const { err } = await http.json('Api/comment/deleteComment', { id })
    if (err) {
      page.showFailure({ err })
      return false
    }
  }
  return true
}
