import { same } from '@/shared/codes'
import { COMMENTS } from '@/shared/modules'
import type { COMMENT_TYPE } from '@/shared/recordTypes'
import type { Ask } from './area'
import { withAddresses } from './attachments'
import { authorOf } from './people'
import type { Stored } from './table'
import { source } from './world'

/** An entry of the discussion about anything: a record, a task, an order, an approval. */
export interface Comment extends Stored {
  businessCode: string
  /** Orders are known by a text of their own, everything else by its id. */
  businessIdStr: string
  commentContent: string
  /** "0" discussion, "1" approval opinion. */
  commentType: (typeof COMMENT_TYPE)[keyof typeof COMMENT_TYPE]
}

export const comments = source<Comment>({ code: COMMENTS })

/** What has been said about something, the oldest first. Two firms may have done so about what one sent the other. */
export const commentsOn = (ask: Ask, businessCode: unknown, id: unknown) =>
  ask.world
    .table(comments)
    .all()
    .filter((comment) => same(comment.businessCode, businessCode) && same(comment.businessIdStr, id))
    .map((comment) => asTold(comment, ask))

function asTold(
  { id, businessCode, businessIdStr, commentContent, commentType, createUser, createTime, bizAttachmentList }: Comment,
  ask: Ask,
) {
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
  const commentList = commentsOn(ask, businessCode, id)
  return { commentCnt: commentList.length, commentList }
}
