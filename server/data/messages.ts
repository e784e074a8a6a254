/*
 * Makes the sample messages: mentions in comments on the latest demands, followed by the plan
 * messages. For each demand it picks a colleague who can read it, then fills a card with the
 * title, a comment and a link for that colleague.
 */
import { LINK_TYPE, MESSAGE } from '@/shared/messages'
import { DEMANDS } from '@/shared/modules'
import type { Context } from '../store/area'
import { linkTo, type Message } from '../store/messages'
import { visibilityOf } from '../store/module'
import { Random } from '../store/random'
import type { New } from '../store/table'
import type { World } from '../store/world'
import { demands } from './demand'
import { COLLEAGUE_IDS } from './people'
import { planMessages } from './planMessages'

const WORDS = [
  '这个需求客户催得急，请今天给个方案。',
  '参数已更新，麻烦再确认一下。',
  '样品寄出了，请跟进测试结果。',
  '请补充一下温升数据。',
]

export const sampleMessages = (world: World) => [...mentions(world), ...planMessages(world)]

/** Mentions in comments on recent demands, for users who can read these. */
function mentions(world: World): New<Message>[] {
  const random = new Random('messages')
  // The last 40 demands are handled from the end of the table backwards, so the random draws start
  // with the latest one. The final `reverse` restores the table's order.
  const recent = world.table(demands).all().slice(-40).reverse()
  const readers = COLLEAGUE_IDS.map((id) => ({
    id,
    ...visibilityOf(demands, { world, user: world.user(id)! } as Context),
  }))
  return recent
    .map((demand): New<Message> => {
      const { id, accKey, demandTitle, createTime, createUser } = demand
      // The demand's creator is the sender, so someone else who can read it must receive the
      // message.
      const { id: userId } = random.pick(readers.filter((reader) => reader.id !== createUser && reader.canRead(demand)))
      return {
        accKey,
        createUser,
        createTime,
        userId,
        type: String(MESSAGE.mention),
        isRead: random.chance(0.4) ? '1' : '0',
        card: {
          title: demandTitle,
          content: random.pick(WORDS),
          userName: world.nameOf(createUser),
          businessCode: DEMANDS,
          url: linkTo(userId, { type: LINK_TYPE.record, businessCode: DEMANDS, businessIdStr: id }),
        },
      }
    })
    .reverse()
}
