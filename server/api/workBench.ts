/*
 * Serves the work bench: menus and quick access cut down to the user's rights, the user's
 * messages, and version information. The message endpoints all start from `ownMessages`, so
 * counting, paging and marking as read cover the same set, and no request can reach another user's
 * messages.
 */
import { same } from '@/shared/codes'
import { sortByKey_desc } from '@/shared/lists'
import { RIGHT } from '@/shared/rights'
import { approvalStateOf } from '../data/approvalMessages'
import { industryMenu, internalMenu, type MenuGroup } from '../data/menus'
import { neededFor, quickAccess } from '../data/quickAccess'
import { newestVersions, versionLog } from '../data/versions'
import { area, type Context } from '../store/area'
import { searchIn } from '../store/input'
import { MESSAGE_NAMES, messages, readCounts, type Message } from '../store/messages'
import { paged } from '../store/paging'
import { accountMenu, hasRight } from '../store/rights'
import { edit } from '../store/transaction'
import { searchProjects } from './workflow'

/** Returns the menu entry of a module or of a group, limited to the modules that the user can view. */
function menuEntries(ctx: Context, item: MenuGroup) {
  // A plain string is a single module. It is treated as a list of one code, so modules and groups
  // take the same path through the rights check.
  const group = typeof item === 'string' ? undefined : item
  const entries = (group?.codes ?? [String(item)])
    .filter((code) => hasRight(ctx, code + RIGHT.view))
    .map((code) =>
      accountMenu(
        ctx,
        ctx.world.menus.find((menu) => menu.code === code)!,
      ),
    )
  // A module gives one entry or none, and a group without viewable modules disappears instead of
  // leaving an empty heading.
  if (!group || !entries.length) return entries
  // The group takes its remaining fields from its first viewable module, while the code, names and
  // functions that belong to that module are replaced. A group with one viewable module out of
  // three is still shown as a group.
  return [
    {
      ...entries[0],
      businessCode: '',
      menuName: group.name,
      showName: group.name,
      menuFunList: [],
      accountMenuList: entries,
    },
  ]
}

const ownMessages = ({ world, user }: Context) =>
  sortByKey_desc(
    world
      .table(messages)
      .ofFirm(user.accKey)
      .filter(({ userId }) => userId === user.id)
      .reverse(),
    'createTime',
  )
const isUnread = ({ isRead }: Message) => isRead !== '1'
const messageReply = (ctx: Context) => (message: Message) => {
  const { id, type, isRead, createTime, card } = message
  // The message's own fields come last, so a card with an `id` or `type` cannot replace them.
  return {
    ...card,
    ...approvalStateOf(ctx, message),
    ...readCounts(ctx, message),
    id,
    type,
    isRead,
    reminderTime: createTime,
  }
}

area('workBench')
  .get('queryUserMenuAuthNew', (ctx) => ({
    enterpriseList: internalMenu.flatMap((item) => menuEntries(ctx, item)),
    industryList: industryMenu.flatMap((item) => menuEntries(ctx, item)),
  }))
  .get('getQuickAccess', (ctx) => quickAccess.filter((item) => hasRight(ctx, neededFor(item))))
  .get('searchMainNavigation', searchProjects)
  .get('getIsReadNum', (ctx) => ownMessages(ctx).filter(isUnread).length)
  /** Returns the types of the user's messages, with the number of unread ones. */
  .get('getTypeList', (ctx) => {
    const messages = ownMessages(ctx)
    // An empty type stands for all messages and gets the id '0'. Two unread messages of one type
    // and one of another give 3 here, then 2 and 1.
    const entry = (type: string, titleName: string) => ({
      id: type || '0',
      type,
      titleName,
      number: messages.filter((message) => isUnread(message) && (!type || message.type === type)).length,
    })
    // A type whose messages have all been read stays listed with 0; a type without messages is
    // left out.
    return [
      entry('', '全部'),
      ...Object.entries(MESSAGE_NAMES)
        .filter(([type]) => messages.some((message) => message.type === type))
        .map(([type, name]) => entry(type, name)),
    ]
  })
  .post('queryMessagePage', (ctx) => {
    const { type, isRead, queryCondition } = ctx.input
    const isFound = searchIn(queryCondition)
    // Only 0 in `isRead` narrows the result, to unread messages; other values keep both kinds. The
    // card's `url` is blanked so that a search does not match text inside it.
    const found = ownMessages(ctx).filter(
      (message) =>
        (!type || same(message.type, type)) &&
        (!same(isRead, 0) || isUnread(message)) &&
        isFound(Object.values({ ...message.card, url: '' }).join(' ')),
    )
    return paged(found, ctx.input, messageReply(ctx))
  })
  /** Marks one message as read, all messages of a type, or all messages. */
  .post('updateIsRead', (ctx) => {
    const { id, type } = ctx.input
    for (const message of ownMessages(ctx)) {
      // An `id` takes precedence over `type`, and with neither of them everything is marked.
      if (id ? same(message.id, id) : !type || same(message.type, type)) edit(message).isRead = '1'
    }
    // One notice after the loop is enough, however many messages changed.
    ctx.world.notices.sendChange([ctx.user.id])
  })
  .publicPostForm('getVersionNum', () => newestVersions)

area('versionLog').postForm('queryPage', () => versionLog)
