import { same } from '@/shared/codes'
import { COMMENTS } from '@/shared/modules'
import type { COMMENT_TYPE } from '@/shared/recordTypes'
import type { Context } from './area'
import { withAddresses } from './attachments'
import { authorOf } from './users'
import type { Stored } from './table'
import { defineTable } from './world'

/** An entry of the discussion about anything: a record, a task, an order, an approval. */
export interface Comment extends Stored {
  businessCode: string
  /** Orders are known by a text of their own, everything else by its id. */
  businessIdStr: string
  commentContent: string
  /** "0" discussion, "1" approval opinion. */
  commentType: (typeof COMMENT_TYPE)[keyof typeof COMMENT_TYPE]
}

export const comments = defineTable<Comment>({ code: COMMENTS })

/** What has been said about something, the oldest first. Two firms may have done so about what one sent the other. */
export const commentsOn = (ctx: Context, businessCode: unknown, id: unknown) =>
  ctx.world
    .table(comments)
    .all()
    .filter((comment) => same(comment.businessCode, businessCode) && same(comment.businessIdStr, id))
    .map((comment) => commentReply(comment, ctx))

function commentReply(
  { id, businessCode, businessIdStr, commentContent, commentType, createUser, createTime, bizAttachmentList }: Comment,
  ctx: Context,
) {
  return {
    id,
    businessCode,
    businessId: Number(businessIdStr) || null,
    businessIdStr,
    commentContent,
    commentType,
    ...authorOf(ctx, createUser),
    createTime,
    state: '1',
    bizAttachmentList: withAddresses(bizAttachmentList, ctx),
  }
}

/** A record is read together with what has been said about it. */
export function discussionOf(ctx: Context, businessCode: string, id: unknown) {
  const commentList = commentsOn(ctx, businessCode, id)
  return { commentCnt: commentList.length, commentList }
}
