/*
 * Runs through the shared file area and the project files: creating folders, uploading, moving,
 * deleting, granting rights and filtering. The helpers find an item's card by its name and reach
 * an action through that item's menu. Failing, stuck or delayed requests are set up before the
 * step that sends them, and the server's resources table shows what was really stored or is
 * changed directly to imitate another device.
 */
import { writeFileSync } from 'node:fs'
import type { Page } from '@playwright/test'
import { resources } from '../server/data/resources'
import { choose, expect, filterBy, openWin, posted, test, window } from './app.ts'
import { hold, loseReply, NO_REPLY } from './connection.ts'

const PUBLIC = 'file_management_com_win'
const file = (page: Page, name: string) => window(page, PUBLIC).locator('.card', { hasText: name })
/**
 * With the same label on the page and on a sheet above it, last() takes the one later in the
 * document.
 */
const tap = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).last().click()
async function act(page: Page, name: string, action: string) {
  await page.getByRole('button', { name: `${name}：更多操作` }).click()
  await tap(page, action)
}

test('five files are uploaded to a new folder despite a failure at the third, and one is moved', async ({
  app: page,
  context,
  server,
}, info) => {
  await openWin(page, PUBLIC)
  await tap(page, '上传或新建文件夹')
  await tap(page, '新建文件夹')
  // Three blanks count as an empty name.
  await page.getByPlaceholder('输入文件夹名称').fill('   ')
  await tap(page, '提交')
  await expect(page.getByText('创建失败！文件夹名称不能为空')).toBeVisible()
  await page.getByPlaceholder('输入文件夹名称').fill('样品照片')
  await tap(page, '提交')
  await expect(file(page, '样品照片')).toBeVisible()
  // The back key leaves a folder before it closes the window.
  await file(page, '培训资料').getByRole('button').first().click()
  await page.goBack()
  await expect(window(page, PUBLIC).locator('[aria-current=true]')).toHaveText('公共区')

  // While the new folder is loading, no item of the old one can be tapped.
  const arrive = await hold(context, 'queryAllList')
  await file(page, '样品照片').getByRole('button').first().click()
  await expect(window(page, PUBLIC).locator('[aria-current=true]')).toHaveText('样品照片')
  await expect(window(page, PUBLIC).locator('.card')).toHaveCount(0)
  arrive()

  // Names with quotes, a character outside the basic plane and a length of 65 characters (1 + 60 +
  // 4) have to survive the upload.
  const names = ['一.txt', '二 "b".txt', "三'c.txt", '四😀.txt', `五${'长'.repeat(60)}.txt`]
  const paths = names.map((name) => info.outputPath(name))
  paths.forEach((path, i) => writeFileSync(path, `第${i + 1}份`))
  let uploads = 0
  // Counts every upload request and breaks the third. Five files and one retry make the 6 expected
  // below, so a retry that sent all files again would fail the test.
  await page.route('**/resourceInfo/upload', (route) => (++uploads === 3 ? route.abort() : route.continue()))
  await tap(page, '上传或新建文件夹')
  const chooser = page.waitForEvent('filechooser')
  await tap(page, '上传')
  await (await chooser).setFiles(paths)
  await expect(page.getByLabel('已上传')).toHaveCount(4)
  await expect(page.getByRole('alert')).toHaveText('网络连接失败，请检查网络')
  await page.getByRole('button', { name: /^重新上传/ }).click()
  await expect(window(page, PUBLIC).locator('.card')).toHaveCount(5)
  expect(uploads).toBe(6)

  const download = page.waitForEvent('download')
  await act(page, '二 "b".txt', '下载')
  expect((await download).suggestedFilename()).toContain('二')

  await act(page, '一.txt', '移动')
  const picker = window(page, 'file_management_move_win')
  // The picker starts at the top folder, although the file lies in a subfolder.
  await expect(picker.locator('[aria-current=true]')).toHaveText('公共区')
  await picker.getByText('培训资料').click()
  await tap(page, '移动到当前目录')
  await expect(window(page, PUBLIC).locator('.card')).toHaveCount(4)

  await act(page, '四😀.txt', '删除')
  await tap(page, '确定')
  await expect(window(page, PUBLIC).locator('.card')).toHaveCount(3)

  // The rights have been changed on another phone since the list was loaded.
  for (const item of server.world.table(resources).all()) item.allcan = false
  await act(page, '二 "b".txt', '权限设置')
  await expect(page.getByRole('switch', { name: '全员可见' })).not.toBeChecked()
})

test('files whose upload is cancelled are not stored, and can be chosen again', async ({
  app: page,
  context,
  server,
}) => {
  const before = server.world.table(resources).all().length
  const upload = async (...names: string[]) => {
    await tap(page, '上传或新建文件夹')
    const chooser = page.waitForEvent('filechooser')
    await tap(page, '上传')
    await (
      await chooser
    ).setFiles(names.map((name) => ({ name, mimeType: 'text/plain', buffer: Buffer.from(`${name} 12 mV`) })))
  }
  await openWin(page, PUBLIC)
  // The first two uploads get stuck.
  await page.route('**/resourceInfo/upload', () => {}, { times: 2 })
  await upload('一.txt', '二.txt', '三.txt')
  // Registered before the tap, since the event can fire during it; the failure proves that
  // cancelling also aborts the request.
  const cancelled = page.waitForEvent('requestfailed')
  await page.getByRole('button', { name: '取消上传一.txt' }).click()
  await cancelled
  const stopped = page.waitForEvent('requestfailed')
  await tap(page, '取消')
  await page.getByRole('alertdialog', { name: '停止上传吗？' }).getByRole('button', { name: '确定' }).click()
  await stopped

  // The sheet stays open until the file is in the folder.
  const store = await hold(context, 'resourceInfo/insert')
  await upload('三.txt')
  await expect(page.getByRole('progressbar', { name: '请稍候' })).toBeVisible()
  await page.goBack()
  await expect(page.getByRole('status')).toHaveText('正在保存，请稍候')
  store()
  await expect(file(page, '三.txt')).toBeVisible()
  // Only the second batch has left an entry: none of the three files of the cancelled one counts,
  // not even the one that was not stuck.
  expect(server.world.table(resources).all().length).toBe(before + 1)
})

test('colleagues have the rights on a folder that its owner has granted', async ({ app: page, context, signedIn }) => {
  await openWin(page, PUBLIC)
  await act(page, '会议纪要', '权限设置')
  const rights = window(page, 'file_permission_win')
  const add = rights.getByRole('button', { name: '添加管理员' })
  await choose(add, '陆知遥')
  const colleague = rights.getByRole('button', { name: /陆知遥/ })
  await expect(colleague).toContainText('可查看')
  await colleague.click()
  await page.getByRole('button', { name: '可管理' }).last().click()
  await expect(colleague).toContainText('可管理')
  // Those who have rights already are not offered again.
  await add.click()
  await expect(page.getByRole('button', { name: '苏柠' })).toBeVisible()
  await expect(page.getByRole('button', { name: '陆知遥', exact: true })).toHaveCount(0)
  await page.goBack()

  // A second page for the colleague; the owner's page stays as it is and is used again at the end.
  const sales = await signedIn('sales')
  await openWin(sales, PUBLIC)
  await sales.getByRole('button', { name: '会议纪要：更多操作' }).click()
  // The exact list shows that managing a folder here means moving and renaming it, with no entry
  // for deletion or rights.
  await expect(sales.locator('[data-page=file_menu_msk_frm] .menu-rows button:not(.cancel)')).toHaveText([
    '移动',
    '重命名',
  ])
  await tap(sales, '重命名')
  await sales.getByPlaceholder('输入文件名称').fill('会议 "纪要"')
  await tap(sales, '提交')
  await expect(file(sales, '会议 "纪要"')).toBeVisible()
  await filterBy(window(sales, PUBLIC), '类型', '文件')
  await expect(file(sales, '会议 "纪要"')).toHaveCount(0)
  // Guards against an empty list, which would also satisfy the line above.
  await expect(window(sales, PUBLIC).locator('.card').first()).toBeVisible()

  // Colleagues whose removal got no reply can be added again at once.
  await loseReply(context, 'Api/resourcePermission/delete')
  await colleague.click()
  await tap(page, '删除')
  await tap(page, '确定')
  await expect(page.getByRole('status')).toHaveText(NO_REPLY)
  await choose(add, '陆知遥')
  await expect(colleague).toContainText('可查看')
})

test('project files are filtered by template and project, and sorting keeps the filter', async ({ app: page }) => {
  await openWin(page, 'file_management_project_win')
  const win = window(page, 'file_management_project_win')
  await expect(win.locator('.card').first()).toBeVisible()
  // Recording starts after the first list has loaded, so that load is not among the requests
  // counted below.
  const requests = posted(page, 'queryAllList')

  await win.getByRole('button', { name: '筛选' }).click()
  const panel = win.locator('.filter-panel')
  // Hides the imported choose within this test. The index counts from zero, so 1 takes the second
  // entry.
  const choose = async (field: string, at: number) => {
    await panel.getByRole('button', { name: field, exact: true }).click()
    await panel.locator('.choices button').nth(at).click()
  }
  await choose('所属模版', 1)
  await choose('所属项目', 1)
  await choose('所属环节', 1)
  await expect(panel.getByRole('button', { name: '所属任务' })).toBeVisible()
  // Choosing another template removes the project of the first one.
  await choose('所属模版', 2)
  await expect(panel.getByRole('button', { name: '所属环节' })).toHaveCount(0)
  await choose('所属项目', 1)
  await tap(page, '提交')
  await expect.poll(() => requests.length).toBe(1)
  await win.getByRole('button', { name: '时间正序' }).click()
  await win.getByRole('menuitemradio', { name: '时间倒序' }).click()
  await expect.poll(() => requests.length).toBe(2)
  // Template and project are set at submit, while the third level was dropped with the first
  // project, so the first two keys are present and data5 is absent.
  expect(['data1', 'data3', 'data5'].map((level) => level in requests[0])).toEqual([true, true, false])
  // Sorting must add its two keys and leave the rest of the filter untouched.
  expect(requests[1]).toEqual({ ...requests[0], sortKey: 'updateTime', order: 'desc' })

  await tap(page, '显示全部')
  await win
    .getByRole('button', { name: /：更多操作$/ })
    .first()
    .click()
  await tap(page, '同步')
  await window(page, 'file_management_move_win').getByText('培训资料').click()
  await tap(page, '同步到当前目录')
  await expect(page.getByText('同步成功')).toBeVisible()
})
