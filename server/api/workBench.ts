import { same } from '@/shared/codes'
import { area, type Ask } from '../area'
import { industryMenu, internalMenu, menus, type MenuGroup } from '../data/menus'
import type { Person } from '../data/people'
import { newestVersions, versionLog } from '../data/versions'
import { quickAccess } from '../data/quickAccess'
import { paged } from '../paging'
import { accountMenu } from '../rights'
import { searched } from './workflow'

const entry = (person: Person, code: string) => accountMenu(person, menus.find((menu) => menu.code === code)!)

function group(person: Person, item: MenuGroup) {
  if (typeof item === 'string') return entry(person, item)
  return {
    ...entry(person, item.codes[0]),
    businessCode: '',
    menuName: item.name,
    showName: item.name,
    menuFunList: [],
    accountMenuList: item.codes.map((code) => entry(person, code)),
  }
}

const ownMessages = ({ world, user }: Ask) => world.messages.filter(({ userId }) => userId === user.id)
const unread = ({ isRead }: { isRead: string }) => isRead !== '1'

export const workBench = area('workBench')
  .get('queryUserMenuAuthNew', ({ user }) => ({
    enterpriseList: internalMenu.map((item) => group(user, item)),
    industryList: industryMenu.map((item) => group(user, item)),
  }))
  .get('getQuickAccess', () => quickAccess)
  .get('searchMainNavigation', searched)
  .get('getIsReadNum', (ask) => ownMessages(ask).filter(unread).length)
  .post('queryMessagePage', (ask) => {
    const { type, isRead, queryCondition = '' } = ask.input
    const found = ownMessages(ask).filter((message) => (!type || same(message.type, type)) && (!same(isRead, 0) || unread(message))
      && `${message.title} ${message.content} ${message.userName}`.includes(String(queryCondition)))
    return paged(found, ask.input, (message) => message)
  })
  /** One message by its id, all of a kind by its type, or all. */
  .post('updateIsRead', (ask) => {
    const { id, type } = ask.input
    for (const message of ownMessages(ask)) {
      if (id ? same(message.id, id) : !type || same(message.type, type)) message.isRead = '1'
    }
  })
  .openPost('getVersionNum', () => newestVersions)

export const versionLogs = area('versionLog').post('queryPage', () => versionLog)
