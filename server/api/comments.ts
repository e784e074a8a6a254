import { ORDERS } from '@/shared/modules'
import { same } from '@/shared/codes'
import { demandSteps } from '../data/demandSteps'
import { area, type Ask } from '../store/area'
import { keepAttachment, postedAttachments } from '../store/attachments'
import { comments, commentsOn } from '../store/comments'
import { remind } from '../store/messages'
import { moduleOf, titlesOf } from '../store/module'
import { done, refuse } from '../store/outcome'
import { recordsOf } from '../store/records'
import { nodeOfPoint } from './projectPlans'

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
  const recordId = ask.world.table(demandSteps).find(id)?.demandId ?? nodeOfPoint(ask, id)?.workflowId ?? id
  if (module && ask.world.table(module).find(recordId)) recordsOf(ask, businessCode).one(recordId)
  return String(id)
}

function queryPage(ask: Ask) {
  const list = commentsOn(ask, ask.input.businessCode, subject(ask))
  return { count: list.length, list }
}

area('comment')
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
  .post('sendMessage', (ask) => {
    const { world, user, input } = ask
    const ids = Array.isArray(input.ids) ? input.ids : []
    const mentioned = world.colleagues(user).filter(({ id }) => ids.some((each) => same(each, id)))
    const [businessCode, businessIdStr] = [String(input.businessCode), String(input.businessIdStr)]
    const notice = `${user.nickname}在讨论中@了你`
    remind(ask, mentioned.map(({ id }) => id), {
      type: 15,
      title: titlesOf(ask)(businessCode, businessIdStr) || notice,
      content: String(input.commentContent ?? ''),
      businessCode,
      link: { type: 2, businessCode, businessIdStr },
      notice,
    })
  })
