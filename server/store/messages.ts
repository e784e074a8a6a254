import { same, type Code } from '@/shared/codes'
import { MESSAGE, type LinkType, type MessageType } from '@/shared/messages'
import { parseParam } from '@/shared/query'
import type { Context } from './area'
import type { Stored } from './table'
import { defineTable } from './world'

/** The content of a card in the message centre: names, ids and texts, depending on the type. */
interface Card {
  title?: string
  content?: string
  /** The module of the record that the message is about. */
  businessCode?: string
  [detail: string]: unknown
}

/** An entry in a user's message centre. */
export interface Message extends Stored {
  userId: number
  /** One of `MESSAGE`. */
  type: string
  isRead: '0' | '1'
  /** Includes the `url` that a tap opens. */
  card: Card
}

export const messages = defineTable<Message>({ code: 'message' })

/** The names of the message types, to filter the message centre by. */
export const MESSAGE_NAMES: Record<MessageType, string> = {
  [MESSAGE.joined]: '新增项目成员',
  [MESSAGE.milestone]: '里程碑完成',
  [MESSAGE.started]: '项目开始',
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

/** The link contains the user's id: the app opens it for no other user. */
export const linkTo = (userId: number, link: Link) => `?${parseParam({ userId, ...link })}`

/** The target of a tap. */
export type Link = { type: LinkType } & Record<string, Code>

interface MessageContent extends Card {
  type: MessageType
  link?: Link
  /** The title of the push notice; its text is `content`. */
  notice: string
}

/** Sends users a push notice and adds the message to their message centre. */
export function sendMessage(ctx: Context, userIds: Iterable<number>, { type, link, notice, ...card }: MessageContent) {
  const urlFor = (userId: number) => link && { url: linkTo(userId, link) }
  const sent = [...new Set(userIds)].map((userId) => {
    const url = urlFor(userId)
    ctx.world.notices.send([userId], {
      title: notice,
      content: card.content ?? '',
      ...(url && { extra: { extra: `velmor://link${url.url}` } }),
    })
    return storeMessage(ctx, userId, type, { ...card, ...url })
  })
  // The sender of a reminder gets a message, too, which shows how many recipients have read theirs.
  if (same(type, MESSAGE.urge))
    storeMessage(ctx, ctx.user.id, MESSAGE.sentUrge, {
      ...card,
      ...urlFor(ctx.user.id),
      urged: sent.map(({ id }) => id),
    })
}

const storeMessage = ({ world, user }: Context, userId: number, type: Code, card: Card) =>
  world.table(messages).add({
    accKey: user.accKey,
    createUser: user.id,
    createTime: world.now(),
    userId,
    type: String(type),
    // Users need no unread message about their own actions.
    isRead: userId === user.id ? '1' : '0',
    card: { userName: user.nickname, ...card },
  })

/** Returns how many recipients of a reminder have read it. */
export function readCounts({ world }: Pick<Context, 'world'>, { card: { urged } }: Message) {
  if (!Array.isArray(urged)) return {}
  return {
    readNum: urged.filter((id) => world.table(messages).find(id)?.isRead === '1').length,
    allReadNum: urged.length,
  }
}
