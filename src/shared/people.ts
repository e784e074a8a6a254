/** A user as the server describes them. */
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
