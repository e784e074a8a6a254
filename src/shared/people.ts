/** Users, departments and project members, as the server sends them. */
import { entryOf, type Code, type ProjectId } from './codes'
import type { ServerTime } from './dates'
export interface UserInfo {
  id: number
  accKey?: string
  /** See `firmKind`. */
  accType?: string
  account?: string
  nickname?: string
  phone?: string
  portraitUrl?: string
  roleName?: string
  /** "1": administrator of the firm. */
  isRoleType?: string
  /** "1": may browse colleagues by department. */
  isShowOrgan?: string
  belongDepts?: Dept[]
  macAddress?: string[] | string
  /** "1": currently works for the firm. */
  state?: string
}

export interface Dept {
  id: number
  deptName?: string
  parentId?: number
  level?: number
  createTime?: ServerTime
}

/** A member of a project. */
export interface ProjectMember {
  participator: Code
  /** A `MEMBER_TYPE`. Any other value is a plain member. */
  participatorType?: Code
  participatorName?: string
  authUserList?: { portraitUrl?: string }[]
  taskCount?: number
  /** 1: the member comes from the project's template. */
  fromConfig?: Code
  projectId?: ProjectId
}

/** The types of firms: the `accountType` for registration and the `accType` of users. */
export const FIRM_TYPE = { maker: '1', agent: '3', buyer: '6' } as const
export type FirmKind = keyof typeof FIRM_TYPE
/** Firms that registered long ago have further types. */
const FIRM_KINDS: Record<string, FirmKind> = {
  2: 'agent',
  4: 'agent',
  5: 'buyer',
  ...Object.fromEntries(Object.entries(FIRM_TYPE).map(([kind, type]) => [type, kind as FirmKind])),
}
export const firmKind = (accType?: Code) => entryOf(FIRM_KINDS, accType)
