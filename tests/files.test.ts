/*
 * Follows files from the choice on disk through upload, comment or form, and download or picture
 * view. Comparing contents, sizes and pixel widths shows that the right data arrives, and
 * interrupted requests show which message and state remain. Reloading the page before a download
 * or thumbnail check matters, because the app could otherwise serve the file from what it still
 * holds locally.
 */
import { readFileSync, truncateSync, writeFileSync } from 'node:fs'
import type { Page } from '@playwright/test'
import { comments } from '../server/store/comments'
import { drawPhoto, expect, openWin, signIn, test, window } from './app.ts'

const MB = 1024 * 1024

/** Writes in the comment editor, which also accepts files. */
const write = async (page: Page, text: string) => {
  await openWin(page, 'chat_comment_frm', { param: { businessCode: '1003', businessId: 1 } })
  await page.getByLabel('讨论内容').fill(text)
}

async function attach(page: Page, path: string) {
  // Waiting for the chooser has to begin before the click that opens it, or the event could be
  // missed.
  const chooser = page.waitForEvent('filechooser')
  await page.getByRole('button', { name: '附件' }).click()
  await (await chooser).setFiles(path)
}

test('a file of 100 MB is uploaded with progress while the page stays responsive', async ({
  app: page,
  context,
}, info) => {
  const path = info.outputPath('板级测试.zip')
  writeFileSync(path, 'PK')
  // Extends the two bytes to 104,857,600 with zeros, without building a buffer of that size in the
  // test.
  truncateSync(path, 100 * MB)
  // The DevTools protocol needs a Chromium browser. Throughput is in bytes per second and -1 means
  // no limit; at 60 MB per second 100 MB take about 1.7 seconds, long enough to see the bar
  // between 10 and 100.
  const network = await context.newCDPSession(page)
  await network.send('Network.emulateNetworkConditions', {
    offline: false,
    latency: 5,
    downloadThroughput: -1,
    uploadThroughput: 60 * MB,
  })

  await write(page, '测试数据见附件')
  await page.evaluate(() => {
    // The observer and the later check share this object through globalThis. It starts after the
    // window has opened and before the upload, so only work from then on counts; tasks up to 50 ms
    // are not reported at all.
    const longest = { ms: 0 }
    new PerformanceObserver((list) =>
      list.getEntries().forEach(({ duration }) => {
        longest.ms = Math.max(longest.ms, duration)
      }),
    ).observe({ type: 'longtask' })
    Object.assign(globalThis, { longest })
  })
  await attach(page, path)
  const progress = page.locator('progress')
  await expect.poll(() => progress.evaluate((bar: HTMLProgressElement) => bar.value > 10 && bar.value < 100)).toBe(true)
  await expect(page.getByText('上传成功')).toBeVisible({ timeout: 15_000 })
  await expect(progress).toHaveCount(0)
  await expect(page.getByText('板级测试.zip')).toBeVisible()
  expect(await page.evaluate(() => (globalThis as unknown as { longest: { ms: number } }).longest.ms)).toBeLessThan(200)
})

test('a file whose upload has failed stays with the comment and is sent with it later', async ({
  app: page,
  context,
  server,
}, info) => {
  const [path, empty] = [info.outputPath('a.txt'), info.outputPath('b.txt')]
  writeFileSync(path, '纹波 12 mV')
  writeFileSync(empty, '')
  await write(page, '测试数据见附件')
  await attach(page, empty)
  await expect(page.getByText('文件大小不能为0')).toBeVisible()

  // One failure only: the retry further down uses the real route. Set after the empty file, which
  // therefore cannot use it up.
  await context.route('**/resourceInfo/upload', (route) => route.abort(), { times: 1 })
  await attach(page, path)
  await expect(page.getByText('网络连接失败')).toBeVisible()
  const send = page.getByRole('button', { name: '发送' })
  await send.click()
  await expect(page.getByText('有未上传的内容，请重新上传或删除')).toBeVisible()
  await expect(page.getByLabel('讨论内容')).toHaveValue('测试数据见附件')
  await page.getByText('点按重新上传').click()
  await expect(page.getByText('上传成功')).toBeVisible()
  await send.click()
  await expect(page.locator('[data-window=chat_comment_frm]')).toHaveCount(0)
  // The newest comment must carry a.txt alone; the empty file has left nothing behind.
  const { commentContent, bizAttachmentList } = server.world.table(comments).all().at(-1)!
  expect([commentContent, bizAttachmentList.map(({ showName }) => showName)]).toEqual(['测试数据见附件', ['a.txt']])
})

test('a file counts as input during its upload, which ends with the form', async ({ app: page }) => {
  await openWin(page, 'common_add_new_win', { type: 'bugList', pageBusinessCode: '1005' })
  const form = window(page, 'common_add_new_win')
  await form.getByRole('textbox', { name: '标题' }).waitFor()
  // A PUT gets no answer and hangs, so the upload is still running when the user leaves; other
  // methods go on.
  await page.route('**/store/velmor*', (route) => route.request().method() === 'PUT' || route.continue())
  // Listens from the start, because the request is aborted as a consequence of closing the form.
  const upload = page.waitForEvent('requestfailed')
  const chooser = page.waitForEvent('filechooser')
  await form.getByRole('button', { name: '上传附件' }).click()
  await (await chooser).setFiles({ name: '波形.csv', mimeType: 'text/csv', buffer: Buffer.from('1,2') })
  await expect(form.getByText('正在上传')).toBeVisible()
  await page.goBack()
  await page.getByRole('alertdialog', { name: '确认离开吗？' }).getByRole('button', { name: '确定' }).click()
  await expect(form).toHaveCount(0)
  expect((await upload).url()).toContain('/store/velmor')
})

test('a downloaded file equals the uploaded one, and a missing file is reported', async ({
  app: page,
  context,
}, info) => {
  const path = info.outputPath('测试数据.csv')
  writeFileSync(path, '样品,输出电压\n1,3.301\n')
  await openWin(page, 'chat_comment_frm', { param: { businessCode: '1005', businessId: 1 } })
  await attach(page, path)
  await page.getByRole('button', { name: '发送' }).click()
  await expect(page.locator('[data-window=chat_comment_frm]')).toHaveCount(0)

  // Uploaded files stay available locally until the app restarts, which forces the download.
  await page.reload()
  await openWin(page, 'common_chat_frm', { row_from_list: { id: 1 }, pageBusinessCode: '1005' })
  const file = page.getByRole('button', { name: /数据\.csv/ })
  const download = page.waitForEvent('download')
  await file.click()
  expect((await download).suggestedFilename()).toBe('测试数据.csv')
  // Buffers are compared byte by byte, which covers the line breaks and the encoding.
  expect(readFileSync(await (await download).path())).toEqual(readFileSync(path))

  await context.route('**/store/*', (route) => route.abort(), { times: 1 })
  await file.click()
  await expect(page.getByText('网络连接失败，请检查网络')).toBeVisible()
  // An answer with 404 gives another message than a connection that breaks.
  await context.route('**/store/*', (route) => route.fulfill({ status: 404 }))
  await file.click()
  await expect(page.getByText('下载失败')).toBeVisible()
})

test('a list shows a thumbnail, and a tap opens the full photo', async ({ app: page }, info) => {
  const photo = info.outputPath('现场.png')
  await drawPhoto(page, photo)
  await openWin(page, 'chat_comment_frm', { param: { businessCode: '1005', businessId: 2 } })
  // Sending waits for the reply about the small copy, so that the list has a thumbnail to show.
  const copied = page.waitForResponse(/store\/small\//)
  const chooser = page.waitForEvent('filechooser')
  await page.getByRole('button', { name: '图片' }).click()
  await page.getByText('从相册获取').click()
  await (await chooser).setFiles(photo)
  await copied
  await page.getByRole('button', { name: '发送' }).click()
  await expect(page.locator('[data-window=chat_comment_frm]')).toHaveCount(0)

  await page.reload()
  await openWin(page, 'common_chat_frm', { row_from_list: { id: 2 }, pageBusinessCode: '1005' })
  const picture = page.getByRole('button', { name: '查看图片' }).last()
  // naturalWidth is the width of the image data, not of its box on the page, so it tells the 320
  // pixel thumbnail from the 1200 pixel original.
  const width = (image: HTMLImageElement) => image.naturalWidth
  await expect.poll(() => picture.locator('img').evaluate(width)).toBe(320)
  await picture.click()
  await expect.poll(() => page.locator('.van-image-preview img').evaluate(width)).toBe(1200)
})

test('the picture viewer works with a mouse', async ({ browser }) => {
  // The app fixture is not used, as this test needs a context without touch and signs in itself.
  const page = await (await browser.newContext({ isMobile: false, hasTouch: false })).newPage()
  await signIn(page, 'admin')
  const picture = 'data:image/svg+xml,<svg xmlns="http://www.w3.org/2000/svg" width="9" height="9"/>'
  await openWin(page, 'photo_browser', { images: [picture, ''], current: 0 })
  const viewer = page.locator('[data-window=photo_browser]')
  // current counts from 0 and the display from 1, so one step leads from 1/2 to 2/2.
  await viewer.getByRole('button', { name: '下一张' }).click()
  await expect(viewer).toContainText('2/2')
  // A picture without an address is reported as missing at once.
  await expect(viewer.locator('.van-image__error')).toHaveCount(1)
  await viewer.getByRole('button', { name: '上一张' }).click()
  await expect(viewer).toContainText('1/2')
})
