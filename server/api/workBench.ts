import { same } from '@/shared/codes'
import { sortByKey_desc } from '@/shared/lists'
import { isFound } from '@/shared/text'
import { industryMenu, internalMenu, type MenuGroup } from '../data/menus'
import { neededFor, quickAccess } from '../data/quickAccess'
import { newestVersions, versionLog } from '../data/versions'
import { area, type Ask } from '../store/area'
import { MESSAGE_KINDS, messages, readersOf, type Message } from '../store/messages'
import { paged } from '../store/paging'
import { accountMenu, holds } from '../store/rights'
import { searched } from './workflow'

const entry = (ask: Ask, code: string) => accountMenu(ask, ask.world.menus.find((menu) => menu.code === code)!)

function group(ask: Ask, item: MenuGroup) {
  if (typeof item === 'string') return entry(ask, item)
  return {
    ...entry(ask, item.codes[0]),
    businessCode: '',
    menuName: item.name,
    showName: item.name,
    menuFunList: [],
    accountMenuList: item.codes.map((code) => entry(ask, code)),
  }
}

/** The latest first. */
const ownMessages = ({ world, user }: Ask) =>
  sortByKey_desc(world.table(messages).of(user.accKey).filter(({ userId }) => userId === user.id).reverse(), 'createTime')
const unread = ({ isRead }: Message) => isRead !== '1'
const asTold = (ask: Ask) => (message: Message) => {
  const { id, type, isRead, createTime, card } = message
  return { ...card, ...readersOf(ask, message), id, type, isRead, reminderTime: createTime }
}

area('workBench')
  .get('queryUserMenuAuthNew', (ask) => ({
    enterpriseList: internalMenu.map((item) => group(ask, item)),
    industryList: industryMenu.map((item) => group(ask, item)),
  }))
  .get('getQuickAccess', (ask) => quickAccess.filter((item) => holds(ask, neededFor(item))))
  .get('searchMainNavigation', searched)
  .get('getIsReadNum', (ask) => ownMessages(ask).filter(unread).length)
  /** The kinds of which somebody has any, with how many are new. */
  .get('getTypeList', (ask) => {
    const own = ownMessages(ask)
    const entry = (type: string, titleName: string) => ({ id: type || '0', type, titleName, number: own.filter((message) => unread(message) && (!type || message.type === type)).length })
    return [entry('', '全部'), ...Object.entries(MESSAGE_KINDS).filter(([type]) => own.some((message) => message.type === type)).map(([type, name]) => entry(type, name))]
  })
  .post('queryMessagePage', (ask) => {
    const { type, isRead, queryCondition } = ask.input
    const found = ownMessages(ask).filter((message) => (!type || same(message.type, type)) && (!same(isRead, 0) || unread(message))
      && isFound(queryCondition, Object.values({ ...message.card, url: '' }).join(' ')))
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
  .openPost('getVersionNum', () => newestVersions)

area('versionLog').post('queryPage', () => versionLog)
