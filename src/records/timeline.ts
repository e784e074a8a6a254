import type { Page } from '@/kit/page'
import { same, type Code } from '@/shared/codes'
import { HISTORY_TYPE } from '@/shared/recordTypes'
import type { FollowUp } from './followUps'

/** Somebody has changed a field of the customer. */
export interface FieldChange {
  id: Code
  type?: Code
  createUserName?: string
  createTime?: string
  filedName?: string
  oldValue?: string
  newValue?: string
}

/** Something that has happened with a customer. */
export type TimelineItem = FollowUp | FieldChange

export const isFollowUp = (item: TimelineItem): item is FollowUp => same(item.type, HISTORY_TYPE.followUp)

/** All that has happened with a customer, in the server's order. */
export async function findTimeline(page: Page, customerId: Code) {
  const reply = await page.ajaxGet<{ list?: TimelineItem[] }>(
    'Api/customer/findPage',
    { customerId },
    { unnamed: true },
  )
  return reply && (reply.data?.list ?? [])
}
