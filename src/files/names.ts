import type { Code } from '@/shared/codes'
import { FILE_AREA, FILE_TYPE, type ResourceInfo } from '@/shared/resources'
import { parentKeys } from './fileMenu'

/** A window that asks for a name, and the action that uses it. */
export interface NameForm {
  title: string
  hint: string
  /** The message if the name is empty. */
  nameless: string
  save: (
    param: { id?: Code; showName?: string; crumbsList?: ResourceInfo[] },
    showName: string,
  ) => { path: string; body: object }
}

export const newFolder: NameForm = {
  title: '新建文件夹',
  hint: '输入文件夹名称',
  nameless: '创建失败！文件夹名称不能为空',
  save: ({ crumbsList }, showName) => ({
    path: 'Api/resourceInfo/insert',
    body: {
      fileType: FILE_TYPE.folder,
      resourceAreaId: FILE_AREA.public,
      showName,
      ...parentKeys(crumbsList?.at(-1)),
    },
  }),
}

export const rename: NameForm = {
  title: '重命名',
  hint: '输入文件名称',
  nameless: '创建失败！文件名称不能为空',
  save: ({ id }, showName) => ({ path: 'Api/resourceInfo/update', body: { id, showName } }),
}
