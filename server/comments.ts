/*
 * Finds the comments on a record and prepares them for replies. `discussionOf` gets the list from
 * `commentsOn`, which selects by firm, business code and record id and passes each match to
 * `asTold` for its author and attachments.
 */
import { same } from '@/shared/codes'
import type { Ask } from './area'
import { withAddresses } from './attachments'
import { comments, type Comment } from './data/comments'
import { authorOf } from './people'

/** What has been said about something, the oldest first. */
export const commentsOn = (ask: Ask, businessCode: unknown, id: unknown) =>
  ask.world.table(comments).of(ask.user.accKey)
    .filter((comment) => same(comment.businessCode, businessCode) && same(comment.businessIdStr, id))
    .map((comment) => asTold(comment, ask))

/**
 * Records are identified by text, and `businessId` is derived from it: "12" gives 12, while an id
 * that is not numeric gives null.
 */
function asTold({ id, businessCode, businessIdStr, commentContent, commentType, createUser, createTime, bizAttachmentList }: Comment, ask: Ask) {
  return {
    id,
    businessCode,
    businessId: Number(businessIdStr) || null,
    businessIdStr,
    commentContent,
    commentType,
    ...authorOf(ask, createUser),
    createTime,
    state: '1',
    bizAttachmentList: withAddresses(bizAttachmentList, ask),
  }
}

/** A record is read together with what has been said about it. */
export function discussionOf(ask: Ask, businessCode: string, id: unknown) {
  // The count is taken from the selected list, so the two always agree.
  const commentList = commentsOn(ask, businessCode, id)
  return { commentCnt: commentList.length, commentList }
}
