/*
 * Loads the roles that can be given access to wiki entries and turns a selection of them into the
 * fields that are saved. Both steps use the same WikiRole objects, in which ifEnabled is 0 until a
 * role is selected.
 */
import { http } from '@/kit/http'
import { same, type Code } from '@/shared/codes'
import { WIKI } from '@/shared/modules'
import { WIKI_READERS } from '@/shared/recordTypes'

/** A role, and whether it may read a wiki entry. */
export interface WikiRole {
  businessCode: typeof WIKI
  ifEnabled: number
  roleId: Code
  roleName: string
}

interface Role {
  id: number
  roleName?: string
  showName?: string
}

/** All roles, none of them selected. */
export async function findRoles(): Promise<WikiRole[]> {
  // A response without data gives an empty list. An empty showName falls back to roleName.
  const { ret } = await http.get<Role[]>(`Api/role/${WIKI}/queryAuthRoleList`)
  return (ret?.data ?? []).map(({ id, roleName, showName }) => ({
    businessCode: WIKI,
    ifEnabled: 0,
    roleId: id,
    roleName: showName || roleName || '',
  }))
}

/**
 * No selection means that everyone may read: roles with ifEnabled 0 and 0 give all, 0 and 1 give
 * chosenRoles. The unselected roles are sent too.
 */
export const wikiReaders = (roles: WikiRole[] = []) => ({
  authBusinessDataList: roles,
  dataAuthType: roles.some(({ ifEnabled }) => same(ifEnabled, 1)) ? WIKI_READERS.chosenRoles : WIKI_READERS.all,
})
