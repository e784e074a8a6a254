import { ORDERS } from '@/shared/modules'
import { same } from '@/shared/codes'
import { area, done, refuse, type Ask } from '../area'
import { keepAttachment, postedAttachments } from '../attachments'
import { commentsOn } from '../comments'
import { comments } from '../data/comments'
import { demandSteps } from '../data/demandSteps'
import { moduleOf } from '../module'
import { workflowOfPoint } from '../projects'
import { recordsOf } from '../records'

/**
 * What a discussion is about. Orders are named by their number, everything else by its id. Nobody reads or joins the
 * discussion of a record that is hidden from them.
 */
function subject(ask: Ask): string {
  const { businessCode, businessId, businessIdStr } = ask.input
  const id = same(businessCode, ORDERS) ? businessIdStr : businessId ?? businessIdStr
  if (!businessCode || !id) refuse('缺少讨论的对象')
  const module = moduleOf(businessCode)
  // A demand's steps are discussed under the demand's code, the points of an approval under the project's.
  const recordId = ask.world.table(demandSteps).find(id)?.demandId ?? workflowOfPoint(ask, id) ?? id
  if (module && ask.world.table(module).find(recordId)) recordsOf(ask, businessCode).one(recordId)
  return String(id)
}

function queryPage(ask: Ask) {
  const list = commentsOn(ask, ask.input.businessCode, subject(ask))
  return { count: list.length, list }
}

export const comment = area('comment')
  .get('queryPage', queryPage)
  .get('queryCrossPage', queryPage)
  .post('save', (ask) => {
    const { world, user, input } = ask
    const files = postedAttachments(input.bizAttachmentVoList)
    const commentContent = String(input.commentContent ?? '')
    const businessIdStr = subject(ask)
    if (!commentContent && !files.length) refuse('讨论内容不能为空')
    const said = world.table(comments).add({
      accKey: user.accKey,
      createUser: user.id,
      createTime: world.now(),
      businessCode: String(input.businessCode),
      businessIdStr,
      commentContent,
      commentType: same(input.commentType, 1) ? '1' : '0',
    })
    said.bizAttachmentList = files.map((file) => keepAttachment(file, { businessCode: comments.code, businessId: said.id }, ask))
    return done('发送成功', said.id)
  })
  .post('deleteComment', ({ world, user, input }) => {
    const table = world.table(comments)
    const said = table.find(input.id)
    if (said?.accKey !== user.accKey) refuse('讨论不存在或已被删除')
    if (said!.createUser !== user.id) refuse('只能删除自己的讨论')
    table.remove(said!)
    return done('删除成功')
  })
  /** Tells people that somebody has mentioned them: on their phones, and in their message centre. */
  .post('sendMessage', ({ world, user, input }) => {
    const ids = Array.isArray(input.ids) ? input.ids : []
    const mentioned = world.colleagues(user).filter(({ id }) => ids.some((each) => same(each, id)))
    const content = String(input.commentContent ?? '')
    for (const { id: userId } of mentioned) {
      const link = `?userId=${userId}&type=2&businessCode=${input.businessCode}&businessIdStr=${input.businessIdStr}`
      const title = `${user.nickname}在讨论中@了你`
      world.messages.unshift({
        id: Math.max(0, ...world.messages.map(({ id }) => id)) + 1,
        userId, type: '15', isRead: '0', reminderTime: world.now(), title, content, userName: user.nickname, businessCode: String(input.businessCode), url: link,
      })
      world.notices.send([userId], { title, content, extra: { extra: `velmor://link${link}` } })
    }
  })
