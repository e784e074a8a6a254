/** A user as the server describes them. */
import { entryOf, type Code, type ProjectId } from './codes'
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
  /** "1": may browse people by department. */
  isShowOrgan?: string
  belongDepts?: Dept[]
  macAddress?: string[] | string
  /** "1": works for the firm today. */
  state?: string
}

export interface Dept {
  id: number
  deptName?: string
  parentId?: number
  level?: number
  createTime?: string
}

/** Somebody who takes part in a project. */
export interface ProjectMember {
  participator: Code
  /** 9 owner, 5 sub-owner; everybody else is a plain member. */
  participatorType?: Code
  participatorName?: string
  authUserList?: { portraitUrl?: string }[]
  taskCount?: number
  /** 1: the project's template has brought them in. */
  fromConfig?: Code
  projectId?: ProjectId
}

/** What a firm does: the `accountType` with which it registers, and the `accType` of its users. */
export const FIRM_TYPE = { maker: '1', agent: '3', buyer: '6' } as const
export type FirmKind = keyof typeof FIRM_TYPE
/** Firms that registered long ago have more types. */
const FIRM_KINDS: Record<string, FirmKind> = {
  2: 'agent',
  4: 'agent',
  5: 'buyer',
  ...Object.fromEntries(Object.entries(FIRM_TYPE).map(([kind, type]) => [type, kind as FirmKind])),
}
export const firmKind = (accType?: Code) => entryOf(FIRM_KINDS, accType)
