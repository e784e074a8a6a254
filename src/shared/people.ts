/** A user as the server describes them. */
import type { Code, ProjectId } from './codes'
export interface UserInfo {
  id: number
  accKey?: string
  /** The firm's role: 1 manufacturer; 2, 3, 4 agent; 5, 6 electronics company. */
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
