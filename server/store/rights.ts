import { PROJECTS, WORKFLOWS } from '@/shared/modules'
import { RIGHT } from '@/shared/rights'
import type { Context } from './area'
import type { Menu } from './firm'
import { refuse } from './outcome'

type UserContext = Pick<Context, 'world' | 'user'>

/** A workflow is a project. */
const rightsIn = ({ world, user }: UserContext, code: string) =>
  world.menus.find((menu) => menu.code === (code === WORKFLOWS ? PROJECTS : code))?.rights[user.roleId] ?? []

/** Whether the person holds a function right, such as `CUSTOMERS + RIGHT.add`. */
export const hasRight = (who: UserContext, right: string) => rightsIn(who, right.slice(0, -4)).includes(right.slice(-4))

export function needAny(who: UserContext, rights: string[]) {
  if (rights.some((right) => hasRight(who, right))) return
  refuse(rights[0].endsWith(RIGHT.view) ? '您无查看权限，请联系贵司的管理员' : '您没有此操作的权限，请联系贵司的管理员')
}

export const need = (who: UserContext, right: string) => needAny(who, [right])

/** The people whose records the person sees; nothing when they see everybody's. */
export function visibleOwners({ world, user }: UserContext) {
  const scope = world.scopes[user.roleId] ?? 'own'
  if (scope === 'all') return undefined
  const others =
    scope === 'own'
      ? []
      : world.colleagues(user).filter(({ deptIds }) => deptIds.some((id) => user.deptIds.includes(id)))
  return new Set([user, ...others].map(({ id }) => id))
}

/** A module as the firm has it in its menus, with what the person may do there. */
export function accountMenu(who: UserContext, menu: Menu) {
  const { code, name, inApp } = menu
  return {
    id: Number(code),
    menuId: Number(code),
    accKey: who.user.accKey,
    businessCode: code,
    menuName: name,
    showName: name,
    menuDesc: '',
    menuUrl: '',
    menuType: '1',
    sort: who.world.menus.indexOf(menu) + 1,
    ifEnabled: '1',
    appIfEnabled: inApp ? '1' : '0',
    isAllowCustom: '1',
    state: '1',
    menuFunList: rightsIn(who, code).map((right) => ({ funId: `${code}${right}`, ifEnabled: '1' })),
    accountMenuList: [] as unknown[],
  }
}
