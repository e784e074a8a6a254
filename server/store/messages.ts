import { same, type Code } from '@/shared/codes'
import { MESSAGE, type LinkType, type MessageType } from '@/shared/messages'
import { parseParam } from '@/shared/query'
import type { Context } from './area'
import type { Stored } from './table'
import { defineTable } from './world'

/** What a card of the message centre shows, which depends on the kind: names, ids and texts. */
interface Card {
  title?: string
  content?: string
  /** The module of the record that it is about. */
  businessCode?: string
  [detail: string]: unknown
}

/** A message in somebody's message centre. */
export interface Message extends Stored {
  userId: number
  /** One of `MESSAGE`. */
  type: string
  isRead: '0' | '1'
  /** With the `url` that a tap follows. */
  card: Card
}

export const messages = defineTable<Message>({ code: 'message' })

/** What people choose from to see messages of one kind. */
export const MESSAGE_NAMES: Record<MessageType, string> = {
  [MESSAGE.joined]: '新增项目成员',
  [MESSAGE.milestone]: '里程碑完成',
  [MESSAGE.begun]: '项目开始',
  [MESSAGE.paused]: '项目暂停',
  [MESSAGE.resumed]: '项目继续',
  [MESSAGE.archived]: '项目归档',
  [MESSAGE.overdue]: '项目超期',
  [MESSAGE.warned]: '项目预警',
  [MESSAGE.taskStarted]: '任务已开始',
  [MESSAGE.taskFinished]: '任务已完成',
  [MESSAGE.taskPaused]: '任务暂停',
  [MESSAGE.taskResumed]: '任务继续',
  [MESSAGE.taskWaiting]: '任务待开始',
  [MESSAGE.taskOverdue]: '任务超期',
  [MESSAGE.taskWarned]: '任务预警',
  [MESSAGE.taskToDecide]: '任务审批',
  [MESSAGE.toLaunch]: '待发起审批',
  [MESSAGE.launchToDecide]: '发起的审批',
  [MESSAGE.approvalResult]: '审批结果',
  [MESSAGE.approvalCopy]: '抄送我的审批',
  [MESSAGE.mention]: '有人@我',
  [MESSAGE.sentUrge]: '我的催办',
  [MESSAGE.urge]: '催办',
}

/** Whose message it is stands in its link: nobody else can follow it. */
export const linkTo = (userId: number, link: Link) => `?${parseParam({ userId, ...link })}`

/** Where a tap leads. */
export type Link = { type: LinkType } & Record<string, Code>

interface MessageContent extends Card {
  type: MessageType
  link?: Link
  /** What the phone shows at once, above the `content`. */
  notice: string
}

/** Tells people of something: on their phones now, and in their message centre until they have read it. */
export function sendMessage(ctx: Context, userIds: Iterable<number>, { type, link, notice, ...card }: MessageContent) {
  const urlFor = (userId: number) => link && { url: linkTo(userId, link) }
  const left = [...new Set(userIds)].map((userId) => {
    const url = urlFor(userId)
    ctx.world.notices.send([userId], {
      title: notice,
      content: card.content ?? '',
      ...(url && { extra: { extra: `velmor://link${url.url}` } }),
    })
    return storeMessage(ctx, userId, type, { ...card, ...url })
  })
  // Whoever urges finds it among their own messages, and there how many have read it.
  if (same(type, MESSAGE.urge))
    storeMessage(ctx, ctx.user.id, MESSAGE.sentUrge, {
      ...card,
      ...urlFor(ctx.user.id),
      urged: left.map(({ id }) => id),
    })
}

const storeMessage = ({ world, user }: Context, userId: number, type: Code, card: Card) =>
  world.table(messages).add({
    accKey: user.accKey,
    createUser: user.id,
    createTime: world.now(),
    userId,
    type: String(type),
    // What people have done themselves is no news to them.
    isRead: userId === user.id ? '1' : '0',
    card: { userName: user.nickname, ...card },
  })

/** How many of those whom an urge went to have read it. */
export function readCounts({ world }: Pick<Context, 'world'>, { card: { urged } }: Message) {
  if (!Array.isArray(urged)) return {}
  return {
    readNum: urged.filter((id) => world.table(messages).find(id)?.isRead === '1').length,
    allReadNum: urged.length,
  }
}
