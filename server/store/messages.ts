import type { Code } from '@/shared/codes'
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

/** Whose message it is stands in its link: nobody else can follow it. */
export const linkTo = (userId: number, link: Link) => `?${parseParam({ userId, ...link })}`

/** Where a tap leads: 0 task, 1 approval, 2 a record by its module code, 3 and 4 approval points, 5 and 6 projects. */
type Link = { type: Code } & Record<string, Code>

interface Reminder extends Card {
  type: Code
  link?: Link
  /** What the phone shows at once, above the `content`. */
  notice: string
}

/** Tells people of something: on their phones now, and in their message centre until they have read it. */
export function remind({ world, user }: Ask, userIds: Iterable<number>, { type, link, notice, ...card }: Reminder) {
  for (const userId of new Set(userIds)) {
    const url = link && linkTo(userId, link)
    world.table(messages).add({
      accKey: user.accKey, createUser: user.id, createTime: world.now(), userId, type: String(type), isRead: '0',
      card: { userName: user.nickname, ...card, ...url && { url } },
    })
    world.notices.send([userId], { title: notice, content: card.content ?? '', ...url && { extra: { extra: `velmor://link${url}` } } })
  }
}
