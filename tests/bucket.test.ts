/*
 * Runs the app against a local S3 server and checks that uploads go from the browser to the
 * bucket, and that files can be opened again. The serverOptions fixture starts the server on a
 * temporary directory and passes its address and key on to the app. Two options steer it: secret
 * changes what the app signs with, and cors what the bucket lets pages do. The tests with faults
 * override one of them and leave the rest of the setup alone.
 */
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import S3rver from '@20minutes/s3rver'
import type { Page } from '@playwright/test'
import { choose, drawPhoto, expect, openWin, test as base, window } from './app.ts'

/** The bucket's server accepts only this key and secret. */
const KEY = 'S3RVER'
const REGION = 'cn-south-1'
/**
 * Builds the bucket's CORS rule, with one AllowedMethod element per argument. A browser refuses a
 * page's cross-origin PUT if the rule does not list it.
 */
const allow = (...methods: string[]) =>
  `<CORSConfiguration><CORSRule><AllowedOrigin>*</AllowedOrigin><AllowedHeader>*</AllowedHeader>
  ${methods.map((method) => `<AllowedMethod>${method}</AllowedMethod>`).join('')}</CORSRule></CORSConfiguration>`

/** Runs the app with files in a bucket. */
const test = base.extend<{ secret: string; cors: string }>({
  secret: [KEY, { option: true }],
  cors: [allow('GET', 'PUT'), { option: true }],
  // What follows use runs after the test. The server is closed before its directory is deleted, so
  // it no longer works on files that disappear.
  serverOptions: async ({ secret, cors }, use) => {
    const directory = mkdtempSync(join(tmpdir(), 'bucket-'))
    const configureBuckets = [{ name: 'files', configs: [cors] }]
    // Port 0 lets the system pick a free port, so tests that run side by side do not collide. The
    // real port is known only after run.
    const store = new S3rver({ port: 0, silent: true, directory, configureBuckets })
    const { port } = await store.run()
    await use({ bucket: { url: `http://localhost:${port}/files`, keyId: KEY, secret, region: REGION } })
    await store.close()
    rmSync(directory, { recursive: true })
  },
})

/**
 * Fills in a title and a severity and returns the form still open and unsaved, so the caller can
 * attach files first.
 */
async function newBug(page: Page, title: string) {
  await openWin(page, 'common_add_new_win', { type: 'bugList', pageBusinessCode: '1005' })
  const form = window(page, 'common_add_new_win')
  await form.getByRole('textbox', { name: '标题' }).fill(title)
  await choose(form.getByRole('button', { name: '严重程度' }), '严重')
  return form
}

async function attach(page: Page, button: string, path: string) {
  // The wait starts before the click, because an event that fires earlier would be missed. It is
  // awaited only after the clicks that lead to it.
  const chooser = page.waitForEvent('filechooser')
  await page.getByRole('button', { name: button }).click()
  // The picture button first offers a choice of sources, and the file chooser opens from there.
  if (button === '上传图片') await page.getByText('从相册获取').click()
  await (await chooser).setFiles(path)
}

test('a colleague sees the thumbnail of a picture and opens a file, which went straight to the bucket', async ({
  app: page,
  signedIn,
  serverOptions,
}, info) => {
  const uploads: string[] = []
  page.on('request', (request) => request.method() === 'PUT' && uploads.push(request.url()))
  const [photo, data] = [info.outputPath('现场.png'), info.outputPath('测试数据.csv')]
  await drawPhoto(page, photo)
  writeFileSync(data, '样品,输出电压\n1,3.301\n')
  const form = await newBug(page, '上电过冲')
  // Matches the PUT of the reduced picture. Waiting for it before the next file is attached fixes
  // the order of the uploads that is compared below.
  const thumbnail = page.waitForResponse(
    (response) => /small/.test(response.url()) && response.request().method() === 'PUT',
  )
  await attach(page, '上传图片', photo)
  await thumbnail
  await attach(page, '上传附件', data)
  await expect(form.getByRole('button', { name: '测试数据.csv' }).first()).toBeVisible()
  const { url } = serverOptions.bucket!
  // The lengths must match too, so this means exactly three PUTs: the photo, its thumbnail under
  // small, and the data file.
  expect(uploads).toEqual(
    [`${url}/velmor`, `${url}/small/velmor`, `${url}/velmor`].map((start) => expect.stringContaining(start)),
  )
  // The region is part of the credential scope in a signed address, where slashes are escaped: the
  // text looked for is %2Fcn-south-1%2Fs3%2F.
  expect(uploads[0]).toContain(encodeURIComponent(`/${REGION}/s3/`))
  await form.getByRole('button', { name: '确定' }).click()
  await expect(form).toHaveCount(0)

  const colleague = await signedIn('engineer')
  await openWin(colleague, 'bug_list_win')
  await colleague.getByText('上电过冲').first().click()
  const picture = colleague.getByRole('button', { name: '查看图片 1' })
  const width = (image: HTMLImageElement) => image.naturalWidth
  // An image reports a natural width of 0 until it has loaded, so the width is polled.
  await expect.poll(() => picture.locator('img').evaluate(width)).toBe(320)
  const download = colleague.waitForEvent('download')
  await colleague.getByRole('button', { name: '测试数据' }).click()
  expect((await download).suggestedFilename()).toBe('测试数据.csv')
  // Compares the bytes with the file on disk, so a damaged or truncated download fails.
  expect(readFileSync(await (await download).path())).toEqual(readFileSync(data))
})

for (const [fault, options, message] of [
  ['with a wrong secret', { secret: 'wrong' }, '文件服务器拒绝了上传（403），请联系管理员'],
  ['if pages may not upload to the bucket', { cors: allow('GET') }, '文件服务器没有确认上传，请重试或联系管理员'],
] as const)
  test.describe(fault, () => {
    // Replaces the one option named in the row for this group; the other keeps its default.
    test.use(options)

    test('the upload fails with a clear message, and the form keeps its input', async ({ app: page }, info) => {
      const data = info.outputPath('测试数据.csv')
      writeFileSync(data, '1,3.301')
      const form = await newBug(page, '上电过冲')
      await attach(page, '上传附件', data)
      await expect(page.getByText(message)).toBeVisible()
      await expect(form.getByText('点按重新上传')).toBeVisible()
      await expect(form.getByRole('textbox', { name: '标题' })).toHaveValue('上电过冲')
    })
  })

// CORS restricts what scripts may read, but not navigation. The file can therefore still be opened
// by its address when the page cannot fetch it.
test.describe('if pages may not read from the bucket', () => {
  test.use({ cors: allow('PUT') })

  test('the browser opens the file', async ({ app: page, context, serverOptions }, info) => {
    const data = info.outputPath('测试数据.csv')
    writeFileSync(data, '1,3.301')
    const form = await newBug(page, '上电过冲')
    await attach(page, '上传附件', data)
    await form.getByRole('button', { name: '确定' }).click()
    await expect(form).toHaveCount(0)
    // The reload drops what the page held in memory from the upload.
    await page.reload()
    await openWin(page, 'bug_list_win')
    await page.getByText('上电过冲').first().click()
    // Listens on the whole context, since the file may open in another page, and starts after the
    // reload, whose own navigation would match too.
    const opened = context.waitForEvent('response', (reply) => reply.request().isNavigationRequest() && reply.ok())
    await page.getByRole('button', { name: '测试数据' }).click()
    expect((await opened).url()).toContain(serverOptions.bucket!.url)
  })
})
