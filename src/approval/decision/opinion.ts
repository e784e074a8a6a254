import type { LocalFile } from '@/host/files'
import type { Opener } from '@/kit/payloads'
import { APPROVAL_ACTION, DECISION, type ApprovalAction } from '@/shared/approvals'
import { NAME_AND_SIZE, NO_NAME, sizeText, type BizAttachment } from '@/shared/attachments'
import { same, type Code } from '@/shared/codes'
import type { FlowNode } from '../approval'
import { currentNode } from '../form/rights'

/** What was entered before a decision. */
export interface Opinion {
  /** The opinion as the server expects it. */
  comment?: object
  /** The address of the signature's picture. */
  electronicSignatureUrl?: string
}

/**
 * Returns the node that opinions and comments belong to: the one in progress, the one that refused, or the last one
 * with approvers.
 */
export const commentTarget = (flows: FlowNode[]) => {
  const peopled = flows.filter(({ userAuthorityList }) => userAuthorityList?.length)
  return currentNode(flows) ?? peopled.find(({ status }) => same(status, DECISION.refused)) ?? peopled.at(-1)
}

/** The parameters of the window for opinions and comments. */
export interface DiscussParam extends Opener {
  type: ApprovalAction
  /** The node of the approval or of the project that stores them. */
  id: Code
  /** The id for notifying mentioned colleagues, */
  approvalId: Code
  /** and the id for finding them, if it differs. */
  atId?: Code
  /** The module, if it is not that of approvals. */
  businessCode?: Code
  /** "1": a signature is required. */
  electronicSignatureState?: Code
  /** A reported customer who may already have an owner. */
  customerName?: string
}

interface Texts {
  title: string
  hint: string
}
const OPINION = '请输入审批意见'
export const TEXTS: Record<string, Texts | undefined> = {
  [APPROVAL_ACTION.agree]: { title: '确认同意', hint: OPINION },
  [APPROVAL_ACTION.refuse]: { title: '确认拒绝', hint: OPINION },
}
export const DISCUSSION: Texts = { title: '添加讨论', hint: '请输入讨论(必填)' }

/** Builds the attachment of an opinion or a comment on an approval. */
export const opinionAttachment = ({ name, size, url }: LocalFile, isPicture: boolean): BizAttachment =>
  isPicture
    ? { attachmentType: 0, dicKey: url, dicValue: url, fieldCode: 'commentImage' }
    : {
        attachmentType: 1,
        dicKey: url,
        dicValue: [name || NO_NAME, sizeText(size)].join(NAME_AND_SIZE),
        fileName: name || NO_NAME,
        ksize: sizeText(size),
        fieldCode: 'commentAttachment',
      }
