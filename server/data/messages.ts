import { linkTo, type Message } from '../store/messages'
import { Random } from '../store/random'
import type { New } from '../store/table'
import type { World } from '../store/world'
import { demands } from './demand'
import { COLLEAGUES } from './people'
import { planMessages } from './planNews'

const WORDS = ['这个需求客户催得急，请今天给个方案。', '参数已更新，麻烦再确认一下。', '样品寄出了，请跟进测试结果。', '请补充一下温升数据。']

export const sampleMessages = (world: World) => [...mentions(world), ...planMessages(world)]

/** People are mentioned in discussions about the latest demands. */
function mentions(world: World): New<Message>[] {
  const random = new Random('messages')
  const recent = world.table(demands).all().slice(-40).reverse()
  return recent.map(({ id, accKey, demandTitle, createTime, createUser }): New<Message> => {
    const userId = random.pick(COLLEAGUES.filter((person) => person !== createUser))
    return {
      accKey,
      createUser,
      createTime,
      userId,
      type: '15',
      isRead: random.chance(0.4) ? '1' : '0',
      card: {
        title: demandTitle,
        content: random.pick(WORDS),
        userName: world.nameOf(createUser),
        businessCode: '1002',
        url: linkTo(userId, { type: 2, businessCode: '1002', businessIdStr: id }),
      },
    }
  }).reverse()
}
