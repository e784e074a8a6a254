import { area } from '../area.ts'
import { industryMenu, internalMenu, menus, type MenuGroup } from '../data/menus.ts'
import type { Person } from '../data/people.ts'
import { accountMenu } from '../rights.ts'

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

export const workBench = area('workBench')
  .get('queryUserMenuAuthNew', ({ user }) => ({
    enterpriseList: internalMenu.map((item) => group(user, item)),
    industryList: industryMenu.map((item) => group(user, item)),
  }))
  .get('getIsReadNum', () => 3)
