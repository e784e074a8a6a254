import { same } from '@/shared/codes'
import { COLLEAGUES, moduleOf, PROJECTS, WORKFLOWS, type BusinessCode } from '@/shared/modules'
import { RIGHT } from '@/shared/rights'
import { fromPrefs, getUserId } from './prefs'

/** The people of a project, as `Api/project/queryParticipator` lists them. */
export interface ProjectMembers {
  projectId: number | string
  authUserList?: { id: number | string }[]
}

/** The module is switched off. */
export const noAuthorityToast = '您无查看权限，请联系贵司的管理员'
/** The module is switched on, but the user may do nothing in it. */
export const noRoleAuthorityToast = noAuthorityToast
export const noProjectAuthorityToast = '您无查看权限，原因：您不是项目成员'
export const noAuthorityToastApproval = '业务套件涉及的业务模块已关闭，无法发起审批'

const enabledModules = fromPrefs('menuAuthority', (codes) => new Set((codes || []).map(String)))

const rightsByModule = fromPrefs('userPer', (menus) => {
  const rights = new Map<string, Set<string>>()
  for (const { businessCode, menuFunList } of menus || []) {
    if (rights.has(String(businessCode))) continue
    const held = (menuFunList ?? []).filter((right) => !same(right.ifEnabled, 0))
    rights.set(String(businessCode), new Set(held.map((right) => String(right.funId))))
  }
  return rights
})

// On a poor line the rights may arrive after a page that asks for them: what is computed from them follows.

/** Whether the module is switched on in the app. Colleagues always are, and a workflow is a project. */
export function getMenuAuthority(businessCode: BusinessCode) {
  const code = String(businessCode)
  return code === COLLEAGUES || enabledModules().has(code === WORKFLOWS ? PROJECTS : code)
}

/** Whether the user holds this right in the module. */
export const getPermission = (businessCode: BusinessCode, funId: number | string) =>
  rightsByModule().get(String(businessCode))?.has(String(funId)) ?? false

export const hasRight = (businessCode: BusinessCode, right: keyof typeof RIGHT) =>
  getPermission(businessCode, businessCode + ((right === 'add' && moduleOf(businessCode)?.addRight) || RIGHT[right]))

/** Whether the user holds any right in the module. */
export const getReadPermission = (businessCode: BusinessCode) => !!rightsByModule().get(String(businessCode))?.size

/** Whether the module has rights of its own of which the user holds none: the server refuses whatever is asked there. */
export const isClosed = (businessCode: BusinessCode) => rightsByModule().get(String(businessCode))?.size === 0

/** Whether the signed-in user belongs to the project. */
export function getProjectAuthority(projects: ProjectMembers[] | undefined, projectId?: number | string) {
  if (!projects || !projectId) return false
  const userId = getUserId()
  return projects.some(
    (project) => same(project.projectId, projectId) && !!project.authUserList?.some(({ id }) => same(id, userId)),
  )
}
