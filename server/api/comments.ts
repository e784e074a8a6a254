/*
 * Serves the discussions of records: it lists, adds and deletes comments and notifies mentioned
 * users. Listing, saving and notifying all pass through subjectOf, which turns the code and id of
 * the request into a record that the user can read, so nothing is stored or sent if that is
 * refused. Deleting starts from the id of the comment instead and checks the firm and the author.
 */
import { ORDERS, WORKFLOWS } from '@/shared/modules'
import { same } from '@/shared/codes'
import { LINK_TYPE, MESSAGE } from '@/shared/messages'
import { COMMENT_TYPE } from '@/shared/recordTypes'
import { area, type Context } from '../store/area'
import { postedAttachments, toStoredFile } from '../store/attachments'
import { comments, commentsOn } from '../store/comments'
import { listIn, textIn } from '../store/input'
import { sendMessage } from '../store/messages'
import { titlesOf } from '../store/module'
import { done, refuse } from '../store/outcome'
import { recordsOf } from '../store/records'
import { linkToDiscussion } from './projectPlans'

/**
 * Returns the record that a discussion belongs to; refuses if the user cannot read it. Orders are identified by their
 * number, all other records by their id.
 */
function subjectOf(ctx: Context) {
  const { businessCode, businessId, businessIdStr } = ctx.input
  // The fallback applies only to null and undefined. A businessId of 0 or '' is therefore kept and
  // then refused by the next check.
  const id = same(businessCode, ORDERS) ? businessIdStr : (businessId ?? businessIdStr)
  if (!businessCode || !id) refuse('缺少讨论的对象')
  const { module, one } = recordsOf(ctx, businessCode)
  // The id may be that of a part, such as a step of a demand. Rights and title then come from the
  // record that the part belongs to, while the reply keeps the id of the part, so that each step
  // has its own discussion. An id that no part has is looked up as a record.
  const record = one(module.recordOfPart?.(id, ctx) ?? id)
  return { businessCode: module.code, businessIdStr: String(id), title: titlesOf(ctx)(module.code, record.id) }
}

function queryPage(ctx: Context) {
  const { businessCode, businessIdStr } = subjectOf(ctx)
  const list = commentsOn(ctx, businessCode, businessIdStr)
  return { count: list.length, list }
}

area('comment')
  .get('queryPage', queryPage)
  .get('queryCrossPage', queryPage)
  .post('save', (ctx) => {
    const { world, user, input } = ctx
    const files = postedAttachments(input.bizAttachmentVoList)
    const commentContent = textIn(input.commentContent, '讨论内容')
    const { businessCode, businessIdStr } = subjectOf(ctx)
    const table = world.table(comments)
    // Any type other than an opinion counts as a discussion, so a missing or unknown type cannot
    // avoid the check for empty comments.
    const commentType = same(input.commentType, COMMENT_TYPE.opinion) ? COMMENT_TYPE.opinion : COMMENT_TYPE.discussion
    // Approvers need not give reasons.
    if (!commentContent && !files.length && commentType === COMMENT_TYPE.discussion) refuse('讨论内容不能为空')
    const { id } = table.add({
      accKey: user.accKey,
      createUser: user.id,
      createTime: world.now(),
      businessCode,
      businessIdStr,
      commentContent,
      commentType,
      bizAttachmentList: files.map((file) => toStoredFile(file, ctx)),
    })
    return done('发送成功', id)
  })
  .post('deleteComment', ({ world, user, input }) => {
    const table = world.table(comments)
    const comment = table.find(input.id)
    // If no comment is found, the left side is undefined and differs from the user's firm, so a
    // missing comment and one of another firm get the same answer.
    if (comment?.accKey !== user.accKey) refuse('讨论不存在或已被删除')
    if (comment.createUser !== user.id) refuse('只能删除自己的讨论')
    table.remove(comment)
    return done('删除成功')
  })
  /** Notifies the users who are mentioned in a comment. */
  .post('sendMessage', (ctx) => {
    const { world, user, input } = ctx
    const ids = listIn(input.ids, '提醒的人')
    // Filtering the colleagues, not the ids, drops unknown ids and notifies a user once even if an
    // id is sent twice.
    const mentioned = world.colleagues(user).filter(({ id }) => ids.some((each) => same(each, id)))
    const { title, ...record } = subjectOf(ctx)
    sendMessage(
      ctx,
      mentioned.map(({ id }) => id),
      {
        type: MESSAGE.mention,
        notice: `${user.nickname}在讨论中@了你`,
        title,
        content: textIn(input.commentContent, '讨论内容'),
        businessCode: record.businessCode,
        link: same(record.businessCode, WORKFLOWS)
          ? linkToDiscussion(ctx, record.businessIdStr)
          : { type: LINK_TYPE.record, ...record },
      },
    )
  })
