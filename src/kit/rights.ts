import { same, type Code } from '@/shared/codes'
import { COLLEAGUES, FILES, moduleOf, PRODUCTS, PROJECTS, WORKFLOWS, type BusinessCode } from '@/shared/modules'
import { RIGHT } from '@/shared/rights'
import { corvalenKey } from './config'
import { fromPrefs, getPrefs, getUserId, getUserInfo } from './prefs'

/** A member of a project, as `Api/project/queryParticipator` returns them. */
export interface ProjectMemberRef {
  participator?: Code
  projectId?: Code
  /** The users who may see the project through this member. */
  authUserList?: { id: Code }[]
}

/** The module is switched off. */
export const noAuthorityToast = '您无查看权限，请联系贵司的管理员'
export const unknownRightsToast = '正在获取您的权限，请稍候'
/** The module is switched on, but the user has no rights in it. */
export const noRoleAuthorityToast = noAuthorityToast
export const noProjectAuthorityToast = '您无查看权限，原因：您不是项目成员'
export const noAuthorityToastApproval = '业务套件涉及的业务模块已关闭，无法发起审批'

const enabledModules = fromPrefs('menuAuthority', (codes) => new Set((codes || []).map(String)))

type Rights = Pick<Set<string>, 'has' | 'size'>
/** For files, where firms may define no rights. Each folder then decides who may change it. */
const EVERY_RIGHT: Rights = { has: () => true, size: Infinity }

const rightsByModule = fromPrefs('userPer', (menus) => {
  const rights = new Map<string, Rights>()
  for (const { businessCode, menuFunList } of menus || []) {
    if (rights.has(String(businessCode))) continue
    const held = (menuFunList ?? []).filter((right) => !same(right.ifEnabled, 0))
    const isOpenToAll = !menuFunList && same(businessCode, FILES)
    rights.set(String(businessCode), isOpenToAll ? EVERY_RIGHT : new Set(held.map((right) => String(right.funId))))
  }
  return rights
})

// On a slow connection the rights may arrive after a page that needs them, so values derived from them are reactive.

/** Returns whether the module is switched on in the app. Colleagues are always on; a workflow counts as a project. */
export function getMenuAuthority(businessCode: BusinessCode) {
  const code = String(businessCode)
  return code === COLLEAGUES || enabledModules().has(code === WORKFLOWS ? PROJECTS : code)
}

/** Whether the rights have arrived since the sign-in. */
export const knowsRights = () => !!getPrefs('menuAuthority') && !!getPrefs('userPer')
/** What users are told when a module does not open. */
export const whyClosed = () => (knowsRights() ? noAuthorityToast : unknownRightsToast)

/** Returns whether the user has this right in the module. */
export const getPermission = (businessCode: BusinessCode, funId: number | string) =>
  rightsByModule().get(String(businessCode))?.has(String(funId)) ?? false

export const hasRight = (businessCode: BusinessCode, right: keyof typeof RIGHT) =>
  getPermission(businessCode, businessCode + ((right === 'add' && moduleOf(businessCode)?.addRight) || RIGHT[right]))

/** Returns the query for records to choose from: one firm may choose any product, regardless of the user's rights. */
export const everyProduct = (module?: Code) =>
  same(module, PRODUCTS) && corvalenKey() && getUserInfo()?.accKey === corvalenKey() ? { isAll: 1 } : {}

/** Returns whether the user has any right in the module. */
export const getReadPermission = (businessCode: BusinessCode) => !!rightsByModule().get(String(businessCode))?.size

/** Returns whether the module defines rights but the user has none of them: the server refuses every request there. */
export const isClosed = (businessCode: BusinessCode) => rightsByModule().get(String(businessCode))?.size === 0

/** Returns whether the current user is a member of the project. */
export function getProjectAuthority(members: ProjectMemberRef[] | undefined, projectId?: Code) {
  if (!members || !projectId) return false
  const isMine = (id?: Code) => same(id, getUserId())
  return members.some(
    (member) =>
      isMine(member.participator) ||
      (same(member.projectId, projectId) && !!member.authUserList?.some(({ id }) => isMine(id))),
  )
}
