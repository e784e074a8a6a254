/** Codes and types of the firm's files, shared by app and server. */
import type { Code } from './codes'
import type { ServerTime } from './dates'

export const FILE_TYPE = { file: 1, folder: 2, picture: 3 } as const

/**
 * The areas in which files are stored: the firm's public area, all of its projects, one project, or a folder of one.
 */
export const FILE_AREA = { public: 1, projects: 2, project: 4, projectFolder: 5 } as const

/** A user's right to a file or folder. The highest is `edit`, which includes deleting. */
export const AUTHORITY = { view: 0, manage: 1, edit: 2 } as const
export type FileAuthority = (typeof AUTHORITY)[keyof typeof AUTHORITY]

/** A file or folder in lists. */
export interface ResourceInfo {
  id: string
  showName?: string
  fileType?: Code
  /** The URL of its content; missing for folders. */
  physicalPath?: string
  /** In bytes. */
  fileSize?: number
  parentId: string
  /** Must be sent back when something is added to the folder. */
  parentAbsPath?: string
  resourceAreaId: Code
  createUser?: number
  /** The name of its creator. */
  name?: string
  portraitUrl?: string
  createTime?: ServerTime
  updateTime?: ServerTime
  /** "1": all users of the firm can see it. */
  allcan?: Code
  /** The current user's right to it. */
  authority?: Code
  /** The id of its project's plan, and the project's name. */
  data3?: string
  data4?: string
}

/** A user's right to a file or folder. */
export interface ResourcePermission {
  id: number
  resourceInfoId: string
  subjectId: number
  subjectType?: string
  authority?: Code
  name?: string
  portraitUrl?: string
}
