import type { Page } from '@/kit/page'
import { pageListOf } from '@/kit/reply'
import { same, type Code } from '@/shared/codes'
import { HISTORY_TYPE } from '@/shared/recordTypes'
import type { FollowUp } from './followUps'
import type { ServerTime } from '@/shared/dates'

/** A change to a field of the customer. */
interface FieldChange {
  type?: Code
  createUserName?: string
  createTime?: ServerTime
  filedName?: string
  oldValue?: string
  newValue?: string
}

/** An event in a customer's history. */
export type TimelineItem = FollowUp | FieldChange

export const isFollowUp = (item: TimelineItem): item is FollowUp => same(item.type, HISTORY_TYPE.followUp)

/** Loads a customer's history in the server's order. */
export const findTimeline = (page: Page, customerId: Code) =>
  pageListOf(page.ajaxGet<{ list?: TimelineItem[] }>('Api/customer/findPage', { customerId }, { unnamed: true }))
