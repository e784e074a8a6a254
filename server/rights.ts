import { PROJECTS, WORKFLOWS } from '@/shared/modules'
import { RIGHT } from '@/shared/rights'
import { refuse } from './area'
import { menus, notInApp, roleRights, type Menu } from './data/menus'
import type { Person } from './data/people'
import type { World } from './world'

/** A workflow is a project. */
const rightsIn = ({ roleId }: Person, code: string) => roleRights[roleId]?.rights[code === WORKFLOWS ? PROJECTS : code] ?? []

/** Whether the person holds a function right, such as "10030002". */
export function holds(person: Person, right: string) {
  return rightsIn(person, right.slice(0, -4)).includes(right.slice(-4))
}

export function needAny(person: Person, rights: string[]) {
  if (rights.some((right) => holds(person, right))) return
  refuse(rights[0].endsWith(RIGHT.view) ? '您无查看权限，请联系贵司的管理员' : '您没有此操作的权限，请联系贵司的管理员')
}

export const need = (person: Person, right: string) => needAny(person, [right])

/** The people whose records the person sees; nothing when they see everybody's. */
export function reach(world: World, person: Person) {
  const scope = roleRights[person.roleId]?.scope ?? 'own'
  if (scope === 'all') return undefined
  const seen = scope === 'own' ? [person] : world.colleagues(person).filter(({ deptIds }) => deptIds.some((id) => person.deptIds.includes(id)))
  return new Set(seen.map(({ id }) => id))
}

/** A module as the firm has it in its menus, with what the person may do there. */
export function accountMenu(person: Person, { code, name }: Menu) {
  const enabled = notInApp.has(code) ? '0' : '1'
  return {
    id: Number(code),
    menuId: Number(code),
    accKey: person.accKey,
    businessCode: code,
    menuName: name,
    showName: name,
    menuDesc: '',
    menuUrl: '',
    menuType: '1',
    sort: menus.findIndex((menu) => menu.code === code) + 1,
    ifEnabled: '1',
    appIfEnabled: enabled,
    isAllowCustom: '1',
    state: '1',
    menuFunList: rightsIn(person, code).map((right) => ({ funId: `${code}${right}`, ifEnabled: '1' })),
    accountMenuList: [] as unknown[],
  }
}
