import type { Field } from '@/fields/field'
import { holdsFiles, isEmpty, type Counts } from '@/fields/kinds'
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

/** What the window of an approval is opened with. */
export interface ApprovalParam {
  id: Code
  /** What the opener knows of it already. */
  data?: { userName?: string; portraitUrl?: string }
  /** "陆知遥提交的样品申请" */
  pageTitle: string
  type?: ApprovalList
  /** The page from which it was opened, when that one wants to know of its end. */
  fromLink?: string
  /** "msg": only to be read. */
  fromLinkType?: string
}

/** What was written before a decision. */
export interface Opinion {
  /** Where the drawn signature lies. */
  electronicSignatureUrl?: string
}

/**
 * Returns which fields have to be filled in, and can be read, before an action on a form with these `fields`. Agreeing takes all
 * of them. Refusing and discussing take only the approval's own, without files, rows and records; a refusal saves the form too.
 */
export const checkBefore =
  (action: ApprovalAction, fields: Field[]): Counts =>
  (field, value) =>
    action === APPROVAL_ACTION.agree ||
    (isEmpty(field, value) ? fields.includes(field) && !holdsFiles(field) : action === APPROVAL_ACTION.refuse)

/** The node to which opinions and discussions belong: the one in progress, the one that refused, else the last that has people. */
export const commentTarget = (flows: ApprovalFlow[]) => {
  const peopled = flows.filter(({ userAuthorityList }) => userAuthorityList?.length)
  return currentNode(flows) ?? peopled.find(({ status }) => same(status, DECISION.refused)) ?? peopled.at(-1)
}

/** The node whose people the one who decides now has to name. */
export const nodeWithoutApprovers = (flows: ApprovalFlow[]) =>
  flows.find(
    (node, i) =>
      i > 0 &&
      node.approvalType === APPROVER.chosenBefore &&
      same(flows.slice(1, i).findLast(({ type }) => type !== FLOW_NODE.copied)?.status, DECISION.open),
  )
