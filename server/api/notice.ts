import { same } from '@/script/prefs'
import { area, refuse } from '../area'

/** Sends a notice with any link to a colleague's phone: for trying out what links open. An administrator's alone. */
export const notice = area('notice')
  .post('send', ({ world, user, input }) => {
    const { userId, title, content, link } = input
    if (!same(user.isRoleType, 1)) refuse('只有管理员可以发送通知')
    const receiver = world.colleagues(user).find(({ id }) => same(id, userId)) ?? refuse('未找到该用户')
    world.notify([receiver.id], { title: String(title ?? ''), content: String(content ?? ''), extra: { extra: String(link ?? '') } })
  })
