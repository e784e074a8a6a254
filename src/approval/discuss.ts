import type { LocalFile } from '@/host/files'
import type { Opener } from '@/kit/payloads'
import { APPROVAL_ACTION, type ApprovalAction } from '@/shared/approvals'
import { NAME_AND_SIZE, NO_NAME, sizeText, type BizAttachment } from '@/shared/attachments'
import type { Code } from '@/shared/codes'

/** What the window for opinions and discussions is opened with. */
export interface DiscussParam extends Opener {
  type: ApprovalAction
  /** Where it is kept: the approval's node, or the project's. */
  id: Code
  /** What it is about, for the people who are mentioned, */
  approvalId: Code
  /** and where these are looked up, if that is not the same. */
  atId?: Code
  /** The module, when it is not an approval's. */
  businessCode?: Code
  /** "1": it has to be signed. */
  electronicSignatureState?: Code
  /** A customer whom somebody else may look after already. */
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

/** A file as opinions and discussions of approvals store it. */
export const opinionAttachment = ({ name, size, url }: LocalFile, dicKey: string, isPicture: boolean): BizAttachment =>
  isPicture
    ? { attachmentType: 0, dicKey, dicValue: url, fieldCode: 'commentImage' }
    : {
        attachmentType: 1,
        dicKey,
        dicValue: [name || NO_NAME, sizeText(size)].join(NAME_AND_SIZE),
        fileName: name || NO_NAME,
        ksize: sizeText(size),
        fieldCode: 'commentAttachment',
      }
