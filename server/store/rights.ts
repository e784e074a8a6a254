import { PROJECTS, WORKFLOWS } from '@/shared/modules'
import { RIGHT } from '@/shared/rights'
import type { Context } from './area'
import type { Menu } from './firm'
import { refuse } from './outcome'

type UserContext = Pick<Context, 'world' | 'user'>

/** A workflow has the rights of projects. */
const rightsIn = ({ world, user }: UserContext, code: string) =>
  world.menus.find((menu) => menu.code === (code === WORKFLOWS ? PROJECTS : code))?.rights[user.roleId] ?? []

/** Whether the user has a function right, such as `CUSTOMERS + RIGHT.add`. */
export const hasRight = (ctx: UserContext, right: string) => rightsIn(ctx, right.slice(0, -4)).includes(right.slice(-4))

export function needAny(ctx: UserContext, rights: string[]) {
  if (rights.some((right) => hasRight(ctx, right))) return
  refuse(rights[0].endsWith(RIGHT.view) ? '您无查看权限，请联系贵司的管理员' : '您没有此操作的权限，请联系贵司的管理员')
}

export const need = (ctx: UserContext, right: string) => needAny(ctx, [right])

/** Returns the ids of the users whose records the user can see; `undefined` if that is everybody. */
export function visibleOwners({ world, user }: UserContext) {
  const scope = world.scopes[user.roleId] ?? 'own'
  if (scope === 'all') return undefined
  const others =
    scope === 'own'
      ? []
      : world.colleagues(user).filter(({ deptIds }) => deptIds.some((id) => user.deptIds.includes(id)))
  return new Set([user, ...others].map(({ id }) => id))
}

/** Returns a module of the firm's menu, with the user's rights in it. */
export function accountMenu(ctx: UserContext, menu: Menu) {
  const { code, name, inApp } = menu
  return {
    id: Number(code),
    menuId: Number(code),
    accKey: ctx.user.accKey,
    businessCode: code,
    menuName: name,
    showName: name,
    menuDesc: '',
    menuUrl: '',
    menuType: '1',
    sort: ctx.world.menus.indexOf(menu) + 1,
    ifEnabled: '1',
    appIfEnabled: inApp ? '1' : '0',
    isAllowCustom: '1',
    state: '1',
    menuFunList: rightsIn(ctx, code).map((right) => ({ funId: `${code}${right}`, ifEnabled: '1' })),
    accountMenuList: [] as unknown[],
  }
}
