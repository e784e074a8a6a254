import { same } from '@/shared/codes'
import { AUTHORITY, type ResourceInfo } from '@/shared/resources'

/** What the sheet of actions is opened with. */
export interface FileMenu {
  /** What can be done in the open folder, with something of the public area, or with something of a project. */
  type: 'creative' | 'edit' | 'editProArea'
  item?: ResourceInfo
  /** The way to the open folder. */
  crumbsList: ResourceInfo[]
}

/** "scan.pdf(1)" is a pdf. */
export const suffixOf = (name = '') =>
  name.includes('.')
    ? name
        .split('.')
        .at(-1)!
        .replace(/\(.*?\)/g, '')
    : ''

/** Why somebody can put nothing into a folder, if so: nobody waits for the server to hear that. */
export const addError = (folder?: ResourceInfo) => (same(folder?.authority, AUTHORITY.view) ? '您只能查看此文件夹' : '')
