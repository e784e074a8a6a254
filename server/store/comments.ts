import { same } from '@/shared/codes'
import { COMMENTS } from '@/shared/modules'
import type { COMMENT_TYPE } from '@/shared/recordTypes'
import type { Context } from './area'
import { withFileUrls } from './attachments'
import type { Stored } from './table'
import { authorOf } from './users'
import { defineTable } from './world'

/** A comment on a record, task, order or approval. */
export interface Comment extends Stored {
  businessCode: string
  /** Orders are identified by a text, all other records by their id. */
  businessIdStr: string
  commentContent: string
  commentType: (typeof COMMENT_TYPE)[keyof typeof COMMENT_TYPE]
}

export const comments = defineTable<Comment>({ code: COMMENTS })

/** Returns the comments on a record, oldest first. A record that one firm sent to another has comments of both. */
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
    bizAttachmentList: withFileUrls(bizAttachmentList, ctx),
  }
}

/** Returns the comments that are sent along with a record. */
export function discussionOf(ctx: Context, businessCode: string, id: unknown) {
  const commentList = commentsOn(ctx, businessCode, id)
  return { commentCnt: commentList.length, commentList }
}
