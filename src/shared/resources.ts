/** What phone and server both know of the firm's files. */
import type { Code } from './codes'

export const FILE_TYPE = { file: 1, folder: 2, picture: 3 } as const

/** Where files lie: in the firm's public area, in all its projects, in one of them, in a folder of one. */
export const FILE_AREA = { public: 1, projects: 2, project: 4, projectFolder: 5 } as const

/** What somebody may do with a file or folder. The higher right is the one to edit: it allows to delete as well. */
export const AUTHORITY = { view: 0, manage: 1, edit: 2 } as const
export type FileAuthority = (typeof AUTHORITY)[keyof typeof AUTHORITY]

/** A file or folder as lists get it. */
export interface ResourceInfo {
  id: string
  showName?: string
  fileType?: Code
  /** The address of its content; folders have none. */
  physicalPath?: string
  /** In bytes. */
  fileSize?: number
  parentId: string
  /** Handed back when something is put into a folder. */
  parentAbsPath?: string
  resourceAreaId: Code
  createUser?: number
  /** Whoever made it. */
  name?: string
  portraitUrl?: string
  createTime?: string
  updateTime?: string
  /** "1": everybody of the firm sees it. */
  allcan?: Code
  /** What the person who asks may do. */
  authority?: Code
  /** The project that it belongs to, if any: the number of its workflow, and its name. */
  data3?: string
  data4?: string
}

/** The right of one person on one file or folder. */
export interface ResourcePermission {
  id: number
  resourceInfoId: string
  subjectId: number
  subjectType?: string
  authority?: Code
  name?: string
  portraitUrl?: string
}
