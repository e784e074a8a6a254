import type { Discussion } from '@/business/comments/comments'
import type { ModuleRecord } from '@/business/record'
import type { Page } from '@/kit/page'
import type { BizAttachment } from '@/shared/attachments'
import type { Code } from '@/shared/codes'

/** What a customer needs. */
export interface Demand extends ModuleRecord {
  demandTitle?: string
  /** The state's key; its name where another page has told of a change. */
  demandState?: string
  /** Who is in charge; empty while nobody is. */
  chargeUser?: Code
  isFollow?: Code
}

/** A step of a demand's progress. */
export interface DemandFollowUpRecord extends Partial<Discussion> {
  id: number
  demandId: number
  followUpContent?: string
  followUpRecordImage?: string
  bizAttachmentList?: BizAttachment[]
  createUserName?: string
  createUserPortrait?: string
  createTime?: string
  /** 1: done. */
  followUpState?: Code
}

export const confirmsState = (page: Page, name: string) => page.confirmed({ title: `确定修改成 "${name}" 状态吗？` })
