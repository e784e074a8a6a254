import type { Discussion } from '@/business/comments/comments'
import type { Page } from '@/kit/page'
import { same, type Code } from '@/shared/codes'

/** Something that has happened with a customer: what somebody did there, or a field that somebody has changed. */
export interface FeedItem extends Partial<Discussion> {
  id: Code
  /** 1, or none outside of a customer's feed: a follow-up. */
  type?: Code
  createUserName: string
  createTime: string

  createUserPortrait?: string
  followUpMethod?: string
  followContent?: string
  customerId?: Code
  customerName?: string
  projectList?: { id: Code; projectName: string }[] | null

  /** The name of the field. */
  filedName?: string
  oldValue?: string
  newValue?: string
}

export const isFollowUp = ({ type = 1 }: FeedItem) => same(type, 1)

/** All that has happened with a customer, in the server's order. */
export async function findFeed(page: Page, customerId: Code) {
  const reply = await page.ajaxGet<{ list?: FeedItem[] | null } | null>('Api/customer/findPage', { customerId })
  return reply && (reply.data?.list ?? [])
}
