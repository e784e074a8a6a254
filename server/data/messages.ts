import { Random } from '../random'
import type { World } from '../world'
import { demands } from './demand'
import { COLLEAGUES } from './people'

/** A reminder in somebody's message centre. Each kind uses some of the texts; mentions are kind 15. */
export interface Message {
  id: number
  userId: number
  type: string
  isRead: string
  reminderTime: string
  title: string
  content: string
  userName: string
  businessCode: string
  /** The link that a tap follows: "?userId=…&type=2&businessCode=…&businessIdStr=…". */
  url: string
}

const WORDS = ['这个需求客户催得急，请今天给个方案。', '参数已更新，麻烦再确认一下。', '样品寄出了，请跟进测试结果。', '请补充一下温升数据。']

/** The latest first. */
export function sampleMessages(world: World): Message[] {
  const random = new Random('messages')
  const recent = world.table(demands).all().slice(-40).reverse()
  return recent.map(({ id, demandTitle, createTime, createUser }, i) => {
    const userId = random.pick(COLLEAGUES.filter((person) => person !== createUser))
    return {
      id: i + 1,
      userId,
      type: '15',
      isRead: random.chance(0.4) ? '1' : '0',
      reminderTime: createTime,
      title: demandTitle,
      content: random.pick(WORDS),
      userName: world.person(createUser)!.nickname,
      businessCode: '1002',
      url: `?userId=${userId}&type=2&businessCode=1002&businessIdStr=${id}`,
    }
  })
}
