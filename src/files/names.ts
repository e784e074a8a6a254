import type { Page } from '@/kit/page'
import type { Code } from '@/shared/codes'
import { FILE_AREA, FILE_TYPE, type ResourceInfo } from '@/shared/resources'
import { parentKeys } from './fileMenu'

/** A window that asks for a name, and the action that uses it. */
export interface NameForm {
  title: string
  hint: string
  /** The message if the name is empty. */
  nameless: string
  /** Returns `undefined` on failure; the user has been notified. */
  save: (page: Page<NameParam>, showName: string) => Promise<object | undefined>
}
export interface NameParam {
  id?: Code
  showName?: string
  crumbsList?: ResourceInfo[]
}

export const newFolder: NameForm = {
  title: '新建文件夹',
  hint: '输入文件夹名称',
  nameless: '创建失败！文件夹名称不能为空',
  save(page, showName) {
    const folder = { fileType: FILE_TYPE.folder, resourceAreaId: FILE_AREA.public, showName }
    const body = { ...folder, ...parentKeys(page.pageParam.crumbsList?.at(-1)) }
    return page.save('Api/resourceInfo/insert', body, { done: '' })
  },
}

export const rename: NameForm = {
  title: '重命名',
  hint: '输入文件名称',
  nameless: '创建失败！文件名称不能为空',
  save: (page, showName) =>
    page.change('Api/resourceInfo/update', { id: page.pageParam.id, showName }, { named: true, done: '' }),
}
