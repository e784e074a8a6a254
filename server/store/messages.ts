import { same, type Code } from '@/shared/codes'
import { parseParam } from '@/shared/query'
import type { Ask } from './area'
import type { Stored } from './table'
import { source } from './world'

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
  /** "1" to "23": 15 is a mention. */
  type: string
  isRead: '0' | '1'
  /** With the `url` that a tap follows. */
  card: Card
}

export const messages = source<Message>({ code: 'message' })

/** What people choose from to see messages of one kind. */
export const MESSAGE_KINDS = {
  1: '新增项目成员',
  2: '里程碑完成',
  3: '项目开始',
  4: '项目暂停',
  5: '项目继续',
  6: '项目归档',
  7: '项目超期',
  8: '项目预警',
  9: '任务已开始',
  10: '任务已完成',
  11: '任务暂停',
  12: '任务继续',
  19: '任务待开始',
  20: '任务超期',
  21: '任务预警',
  22: '任务审批',
  13: '待发起审批',
  14: '发起的审批',
  17: '审批结果',
  18: '抄送我的审批',
  15: '有人@我',
  16: '我的催办',
  23: '催办',
}

/** Whose message it is stands in its link: nobody else can follow it. */
export const linkTo = (userId: number, link: Link) => `?${parseParam({ userId, ...link })}`

/** Where a tap leads: 0 task, 1 approval, 2 a record by its module code, 3 and 4 approval points, 5 and 6 projects. */
export type Link = { type: Code } & Record<string, Code>

interface Reminder extends Card {
  type: Code
  link?: Link
  /** What the phone shows at once, above the `content`. */
  notice: string
}

const URGED = 23
const HAS_URGED = 16

/** Tells people of something: on their phones now, and in their message centre until they have read it. */
export function remind(ask: Ask, userIds: Iterable<number>, { type, link, notice, ...card }: Reminder) {
  const urlFor = (userId: number) => link && { url: linkTo(userId, link) }
  const left = [...new Set(userIds)].map((userId) => {
    const url = urlFor(userId)
    ask.world.notices.send([userId], {
      title: notice,
      content: card.content ?? '',
      ...(url && { extra: { extra: `velmor://link${url.url}` } }),
    })
    return leave(ask, userId, type, { ...card, ...url })
  })
  // Whoever urges finds it among their own messages, and there how many have read it.
  if (same(type, URGED))
    leave(ask, ask.user.id, HAS_URGED, { ...card, ...urlFor(ask.user.id), urged: left.map(({ id }) => id) })
}

const leave = ({ world, user }: Ask, userId: number, type: Code, card: Card) =>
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
export function messageReaders({ world }: Pick<Ask, 'world'>, { card: { urged } }: Message) {
  if (!Array.isArray(urged)) return {}
  return {
    readNum: urged.filter((id) => world.table(messages).find(id)?.isRead === '1').length,
    allReadNum: urged.length,
  }
}
