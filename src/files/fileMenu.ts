import { same } from '@/shared/codes'
import { AUTHORITY, type ResourceInfo } from '@/shared/resources'

/** The parameters of the action sheet. */
export interface FileMenu {
  /** For the open folder, an item of the public area, or an item of a project. */
  type: 'creative' | 'edit' | 'editProArea'
  item?: ResourceInfo
  /** The path of the open folder. */
  crumbsList: ResourceInfo[]
}

/** Returns the suffix of a name: "scan.pdf(1)" is a pdf. */
export const suffixOf = (name = '') =>
  name.includes('.')
    ? name
        .split('.')
        .at(-1)!
        .replace(/\(.*?\)/g, '')
    : ''

/** Returns what the server expects about the folder of a new entry; nothing for the top level. */
export const parentKeys = (folder?: ResourceInfo) =>
  folder && { parentId: folder.id, parentAbsPath: folder.parentAbsPath }

/** Returns why the user cannot add anything to a folder, to show it before an upload. */
export const addError = (folder?: ResourceInfo) => (same(folder?.authority, AUTHORITY.view) ? '您只能查看此文件夹' : '')
