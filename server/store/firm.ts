/** Firms, their users and roles. */
import type { UserInfo } from '@/shared/people'

export interface Firm {
  accKey: string
  name: string
  /** One of `FIRM_TYPE`: 1 manufacturer; 2, 3, 4 agent; 5, 6 electronics company. */
  accType: string
}

export interface Dept {
  id: number
  accKey: string
  deptName: string
  deptCode: string
  /** -1 for a top-level department. */
  parentId: number
  /** The id of the department head. */
  chargeUser: number | null
  level: number
}

/** All firms have the same roles. */
export interface Role {
  id: number
  roleName: string
  showName: string
  isRoleType: string
  sort: number
}

/** The role of the user who registers a firm; it has every right. */
export const ADMIN_ROLE = 1

/** A user account; passwords are stored separately. */
export interface User extends Required<Omit<UserInfo, 'belongDepts' | 'macAddress'>> {
  email: string
  roleId: number
  deptIds: number[]
  lastLoginTime: string
  createTime: string
}

/** A module in the firm's menus and rights. */
export interface Menu {
  code: string
  name: string
  /** Whether the app offers the module; some exist only on the web. */
  inApp: boolean
  /** The rights of each role in the module, by the last four digits of their codes. */
  rights: Record<number, string[] | undefined>
}

/** Whose records a role can see, in modules whose records have owners. */
export type Scope = 'all' | 'dept' | 'own'
