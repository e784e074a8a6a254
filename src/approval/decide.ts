import type { Field } from '@/fields/field'
import { isAttached, isEmpty, type FieldFilter } from '@/fields/kinds'
import {
  APPROVAL_ACTION,
  APPROVER,
  DECISION,
  FLOW_NODE,
  type ApprovalAction,
  type ApprovalList,
} from '@/shared/approvals'
import { same, type Code } from '@/shared/codes'
import type { ApprovalFlow } from './records'
import { currentNode } from './rights'

/** The parameters of an approval's window. */
export interface ApprovalParam {
  id: Code
  /** What the opener already knows about it. */
  data?: { userName?: string; portraitUrl?: string }
  /** "陆知遥提交的样品申请" */
  pageTitle: string
  type?: ApprovalList
  /** The page to notify of the result. */
  fromLink?: string
  /** "msg": read-only. */
  fromLinkType?: string
}

/** What was entered before a decision. */
export interface Opinion {
  /** The opinion as the server expects it. */
  comment?: object
  /** The address of the signature's picture. */
  electronicSignatureUrl?: string
}

/**
 * Returns which fields must be filled in and valid before an action. Agreeing requires all of them. Refusing and
 * commenting require only the approval's own fields, without files, rows and records; a refusal saves the form, too.
 */
export const checkBefore =
  (action: ApprovalAction, fields: Field[]): FieldFilter =>
  (field, value) =>
    action === APPROVAL_ACTION.agree ||
    (isEmpty(field, value) ? fields.includes(field) && !isAttached(field.kind) : action === APPROVAL_ACTION.refuse)

/**
 * Returns the node that opinions and comments belong to: the one in progress, the one that refused, or the last one
 * with approvers.
 */
export const commentTarget = (flows: ApprovalFlow[]) => {
  const peopled = flows.filter(({ userAuthorityList }) => userAuthorityList?.length)
  return currentNode(flows) ?? peopled.find(({ status }) => same(status, DECISION.refused)) ?? peopled.at(-1)
}

/** Returns the node whose approvers the current approver must choose. */
export const nodeWithoutApprovers = (flows: ApprovalFlow[]) =>
  flows.find(
    (node, i) =>
      i > 0 &&
      node.approvalType === APPROVER.chosenBefore &&
      same(flows.slice(1, i).findLast(({ type }) => type !== FLOW_NODE.copied)?.status, DECISION.open),
  )
