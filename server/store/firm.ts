/** Firms, their people and what these may do. */
import type { UserInfo } from '@/shared/people'

export interface Firm {
  accKey: string
  name: string
  /** 1 manufacturer; 2, 3, 4 agent; 5, 6 electronics company. */
  accType: string
}

export interface Dept {
  id: number
  accKey: string
  deptName: string
  deptCode: string
  /** -1 for a top department. */
  parentId: number
  /** The head's user id. */
  chargeUser: number | null
  level: number
}

/** Roles are the same in every firm. */
export interface Role {
  id: number
  roleName: string
  showName: string
  isRoleType: string
  sort: number
}

/** Whoever registers a firm gets this role, and with it every right. */
export const ADMIN_ROLE = 1

/** A person as the app knows them; the password is kept apart. */
export interface User extends Required<Omit<UserInfo, 'belongDepts' | 'macAddress'>> {
  email: string
  roleId: number
  deptIds: number[]
  lastLoginTime: string
  createTime: string
}

/** A module in the menus and in the rights of the firm. */
export interface Menu {
  code: string
  name: string
  /** Whether it is switched on in the app; some modules are used on the web alone. */
  inApp: boolean
  /** What each role may do there, by the last four digits of the rights. */
  rights: Record<number, string[] | undefined>
}

/** Whose records a role sees where a module says whose they are. */
export type Scope = 'all' | 'dept' | 'own'
