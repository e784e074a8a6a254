/** Files, folders and the rights to them. */
import type { Page } from '@playwright/test'
import { FILE_AREA } from '@/shared/resources'
import { resources } from '../../server/data/resources'
import type { World } from '../../server/store/world'
import { choose, expect, openWin, window } from '../app.ts'
import { countOf, enter, type Changes } from './change.ts'

/**
 * Window of the file manager, used wherever an entry works on the general files. The entry for a
 * project's file opens a different window and passes that name to `fileMenu` itself.
 */
const FILES = 'file_management_com_win'

const countFiles = countOf(resources)

/**
 * Matches the whole name and returns the first hit, or undefined if there is none. Callers that
 * need the file assert it with `!`, while the check for a deleted file relies on the undefined.
 */
const fileNamed = (world: World, name: string) =>
  world
    .table(resources)
    .all()
    .find(({ showName }) => showName === name)

/** The right of a colleague to the folder 销售工具. */
const rightOf = (world: World, userId: number) =>
  fileNamed(world, '销售工具')!.permissions.find(({ subjectId }) => subjectId === userId)

/** Opens the menu of the first file whose name contains the text, and taps an action. */
async function fileMenu(page: Page, list: string, name: string, action: string) {
  // Without `exact`, Playwright matches a part of the button's name, so a shortened file name
  // works and an empty one matches the menu button of whichever file comes first.
  await window(page, list)
    .getByRole('button', { name: `${name}：更多操作` })
    .first()
    .click()
  // The action is looked up on the whole page, not inside the list's window. `exact` keeps out
  // buttons whose names merely contain the action's word.
  await page.getByRole('button', { name: action, exact: true }).click()
}

/**
 * `prepare` brings the page to the point just before the change and returns the function that
 * makes it. The outcome is read from the world by `count`, `stored` or `isDone`, and from the page
 * by `showsEnd`. A step that has to happen again on a repeated run belongs in the returned
 * function, not in `prepare`.
 */
export default {
  newRecords: {
    'a folder': {
      operation: 'Api/resourceInfo/insert',
      async prepare(page, world) {
        await openWin(page, FILES)
        await window(page, FILES).getByRole('button', { name: '上传或新建文件夹' }).click()
        await page.getByRole('button', { name: '新建文件夹', exact: true }).click()
        // The current number of files becomes part of the name: with 12 files the folder is called
        // "样品照片 12", and after one more is stored the next run of `prepare` would use 13.
        await page.getByPlaceholder('输入文件夹名称').fill(`样品照片 ${countFiles(world)}`)
        // The form stays filled in, so running this again submits the same name.
        return () => page.getByRole('button', { name: '提交' }).click()
      },
      count: countFiles,
      text: (page) => page.getByPlaceholder('输入文件夹名称'),
    },
    'a file in a folder': {
      operation: 'Api/resourceInfo/insert',
      async prepare(page) {
        await openWin(page, FILES)
        await window(page, FILES).getByRole('button', { name: '上传或新建文件夹' }).click()
        const again = page.getByRole('button', { name: '重新上传纹波.txt' })
        // There are two ways to send the file. If the page offers to upload it again, that button
        // is enough, otherwise the file has to be chosen first. `isVisible` answers at once
        // without waiting.
        return async () => {
          if (await again.isVisible()) return again.click()
          // Waiting for the chooser has to start before the click that opens it, or the event
          // could pass unnoticed. That is why the promise is awaited only after the click.
          const chooser = page.waitForEvent('filechooser')
          await page.getByRole('button', { name: '上传', exact: true }).click()
          await (await chooser).setFiles({ name: '纹波.txt', mimeType: 'text/plain', buffer: Buffer.from('12 mV') })
        }
      },
      count: countFiles,
    },
    "a public copy of a project's file": {
      operation: 'Api/resourceInfo/synchronization',
      async prepare(page) {
        await openWin(page, 'file_management_project_win')
        // The empty name takes the first file in the project's window, whichever it is.
        await fileMenu(page, 'file_management_project_win', '', '同步')
        await window(page, 'file_management_move_win').getByText('培训资料').click()
        return () => page.getByRole('button', { name: '同步到当前目录' }).click()
      },
      count: countFiles,
    },
  },
  edits: {
    'the name of a file': {
      operation: 'Api/resourceInfo/update',
      async prepare(page) {
        await openWin(page, FILES)
        return async (name) => {
          // The callback opens the rename form through the menu. It asks for "归档须知.txt", which is
          // also the end of "新归档须知.txt", so the same call finds the file before and after it gets
          // the longer name.
          await enter(page.getByPlaceholder('输入文件名称'), name, () =>
            fileMenu(page, FILES, '归档须知.txt', '重命名'),
          )
          await page.getByRole('button', { name: '提交' }).click()
        }
      },
      values: ['新归档须知.txt', '归档须知.txt'],
      // The name itself is what changes, so the file is found by its ending, which both values
      // share.
      stored: (world) =>
        world
          .table(resources)
          .all()
          .find(({ showName }) => showName.endsWith('归档须知.txt'))?.showName,
    },
    'the folder of a file': {
      operation: 'Api/resourceInfo/move',
      async prepare(page, world) {
        // The id is read once, before the first move. It stays valid because a move changes the
        // parent and not the file.
        const { id } = fileNamed(world, '资料归档须知.txt')!
        const item = { id: String(id), parentId: '', resourceAreaId: FILE_AREA.public }
        const folders = window(page, 'file_management_move_win')
        return async (name) => {
          // The window is opened inside the action, so a second move starts from a newly opened
          // window rather than from where the first one left it.
          await openWin(page, 'file_management_move_win', { type: 'edit', item })
          // The public area has to be entered first, as the target folders are picked from its
          // list.
          await folders.getByRole('button', { name: '公共区' }).click()
          await folders.getByText(name).click()
          await folders.getByRole('button', { name: '移动到当前目录' }).click()
        }
      },
      values: ['培训资料', '会议纪要'],
      // Takes two lookups: the file gives the id of its parent, and the record with that id gives
      // the folder's name to compare with `values`. Without such a record the result is undefined.
      stored(world) {
        const folder = fileNamed(world, '资料归档须知.txt')!.parentId
        return world
          .table(resources)
          .all()
          .find(({ id }) => id === folder)?.showName
      },
    },
    "a colleague's right to a file": {
      operation: 'Api/resourcePermission/update',
      async prepare(page) {
        await openWin(page, FILES)
        await fileMenu(page, FILES, '销售工具', '权限设置')
        return async (right) => {
          // The pattern is tied to the start of the button's name, so whatever follows the
          // colleague's name, such as the current right, does not matter.
          await page.getByRole('button', { name: /^陆知遥/ }).click()
          // More than one button can carry the name of the right, and the last in document order
          // is taken.
          await page.getByRole('button', { name: right }).last().click()
        }
      },
      values: ['可查看', '可管理'],
      // `authority` serves as an index into the list: 0 gives "可查看", 1 gives "可管理" and 2 gives
      // "可编辑". The order of the names must therefore follow the stored numbers.
      stored: (world) => ['可查看', '可管理', '可编辑'][rightOf(world, 102)!.authority],
    },
  },
  finals: {
    'deleting a file': {
      operation: 'Api/resourceInfo/delete',
      async prepare(page) {
        await openWin(page, FILES)
        return async () => {
          // The menu is opened within the action, so a repeat goes through the menu and the
          // question again.
          await fileMenu(page, FILES, '资料归档须知.txt', '删除')
          await page.getByRole('button', { name: '确定' }).click()
        }
      },
      isDone: (world) => !fileNamed(world, '资料归档须知.txt'),
      showsEnd: (page) => expect(window(page, FILES).getByText('资料归档须知.txt')).toHaveCount(0),
    },
    'closing a file to colleagues': {
      operation: 'Api/resourceInfo/update',
      async prepare(page) {
        await openWin(page, FILES)
        await fileMenu(page, FILES, '销售工具', '权限设置')
        return () => page.getByRole('switch', { name: '全员可见' }).click()
      },
      isDone: (world) => !fileNamed(world, '销售工具')!.allcan,
      showsEnd: (page) => expect(page.getByRole('switch', { name: '全员可见' })).not.toBeChecked(),
    },
    'granting a colleague a right to a file': {
      operation: 'Api/resourcePermission/insert',
      async prepare(page) {
        await openWin(page, FILES)
        await fileMenu(page, FILES, '销售工具', '权限设置')
        return () => choose(page.getByRole('button', { name: '添加管理员' }), '顾听澜')
      },
      // Turns the found right, or undefined, into a boolean. The colleague chosen above has to be
      // user 103 for this to hold.
      isDone: (world) => !!rightOf(world, 103),
      showsEnd: (page) => expect(page.getByRole('button', { name: /^顾听澜/ })).toBeVisible(),
    },
    "taking a colleague's right to a file away": {
      operation: 'Api/resourcePermission/delete',
      async prepare(page) {
        await openWin(page, FILES)
        await fileMenu(page, FILES, '销售工具', '权限设置')
        return async () => {
          await page.getByRole('button', { name: /^陆知遥/ }).click()
          // The last matching button is taken, as others on the page may bear the same word. The
          // removal then needs a confirmation.
          await page.getByRole('button', { name: '删除' }).last().click()
          await page.getByRole('button', { name: '确定' }).click()
        }
      },
      isDone: (world) => !rightOf(world, 102),
      showsEnd: (page) => expect(page.getByRole('button', { name: /^陆知遥/ })).toHaveCount(0),
    },
  },
} satisfies Changes
