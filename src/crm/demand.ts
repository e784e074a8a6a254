import type { Discussion } from '@/business/comments/comments'
import type { ModuleRecord } from '@/business/record'
import type { Page } from '@/kit/page'
import type { BizAttachment } from '@/shared/attachments'
import type { Code } from '@/shared/codes'
import type { ServerTime } from '@/shared/dates'

/** A customer's demand. */
export interface Demand extends ModuleRecord {
  demandTitle?: string
  /** The state's key; its name after a change on another page. */
  demandState?: string
  /** The owner; empty if there is none. */
  chargeUser?: Code
  isFollow?: Code
}

/** A step in the progress of a demand. */
export interface DemandFollowUpRecord extends Partial<Discussion> {
  id: number
  demandId: number
  followUpContent?: string
  followUpRecordImage?: string
  bizAttachmentList?: BizAttachment[]
  createUserName?: string
  createUserPortrait?: string
  createTime?: ServerTime
  /** 1: done. */
  followUpState?: Code
}

export const confirmsState = (page: Page, name: string) => page.confirmed({ title: `确定修改成 "${name}" 状态吗？` })
