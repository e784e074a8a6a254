import { same } from '@/shared/codes'
import { sortByKey_desc } from '@/shared/lists'
import { RIGHT } from '@/shared/rights'
import { approvalStateOf } from '../data/approvalNews'
import { industryMenu, internalMenu, type MenuGroup } from '../data/menus'
import { neededFor, quickAccess } from '../data/quickAccess'
import { newestVersions, versionLog } from '../data/versions'
import { area, type Ask } from '../store/area'
import { searchIn } from '../store/input'
import { MESSAGE_KINDS, messageReaders, messages, type Message } from '../store/messages'
import { paged } from '../store/paging'
import { accountMenu, holds } from '../store/rights'
import { searched } from './workflow'

/** A module or a group of them, as far as the person may look at any. */
function menuEntries(ask: Ask, item: MenuGroup) {
  const group = typeof item === 'string' ? undefined : item
  const entries = (group?.codes ?? [String(item)])
    .filter((code) => holds(ask, code + RIGHT.view))
    .map((code) =>
      accountMenu(
        ask,
        ask.world.menus.find((menu) => menu.code === code)!,
      ),
    )
  if (!group || !entries.length) return entries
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

/** The latest first. */
const ownMessages = ({ world, user }: Ask) =>
  sortByKey_desc(
    world
      .table(messages)
      .of(user.accKey)
      .filter(({ userId }) => userId === user.id)
      .reverse(),
    'createTime',
  )
const unread = ({ isRead }: Message) => isRead !== '1'
const asTold = (ask: Ask) => (message: Message) => {
  const { id, type, isRead, createTime, card } = message
  return {
    ...card,
    ...approvalStateOf(ask, message),
    ...messageReaders(ask, message),
    id,
    type,
    isRead,
    reminderTime: createTime,
  }
}

area('workBench')
  .get('queryUserMenuAuthNew', (ask) => ({
    enterpriseList: internalMenu.flatMap((item) => menuEntries(ask, item)),
    industryList: industryMenu.flatMap((item) => menuEntries(ask, item)),
  }))
  .get('getQuickAccess', (ask) => quickAccess.filter((item) => holds(ask, neededFor(item))))
  .get('searchMainNavigation', searched)
  .get('getIsReadNum', (ask) => ownMessages(ask).filter(unread).length)
  /** The kinds of which somebody has any, with how many are new. */
  .get('getTypeList', (ask) => {
    const own = ownMessages(ask)
    const entry = (type: string, titleName: string) => ({
      id: type || '0',
      type,
      titleName,
      number: own.filter((message) => unread(message) && (!type || message.type === type)).length,
    })
    return [
      entry('', '全部'),
      ...Object.entries(MESSAGE_KINDS)
        .filter(([type]) => own.some((message) => message.type === type))
        .map(([type, name]) => entry(type, name)),
    ]
  })
  .post('queryMessagePage', (ask) => {
    const { type, isRead, queryCondition } = ask.input
    const isFound = searchIn(queryCondition)
    const found = ownMessages(ask).filter(
      (message) =>
        (!type || same(message.type, type)) &&
        (!same(isRead, 0) || unread(message)) &&
        isFound(Object.values({ ...message.card, url: '' }).join(' ')),
    )
    return paged(found, ask.input, asTold(ask))
  })
  /** One message by its id, all of a kind by its type, or all. */
  .post('updateIsRead', (ask) => {
    const { id, type } = ask.input
    for (const message of ownMessages(ask)) {
      if (id ? same(message.id, id) : !type || same(message.type, type)) message.isRead = '1'
    }
    ask.world.notices.stir([ask.user.id])
  })
  .openPostForm('getVersionNum', () => newestVersions)

area('versionLog').postForm('queryPage', () => versionLog)
