/*
 * Sends requests to a test app and checks how files are stored and served, by form, by PUT and
 * through a bucket. Refusals mostly show as a `code` in the JSON reply, while the bucket test
 * compares HTTP statuses because success there is a redirect. Uploads come from a signed-in page,
 * and a page without a session shows what is open to others. Order matters within a test, since a
 * name that has been taken stays taken.
 */
import { expect, test } from 'vitest'
import { browser, signedIn, testApp } from '../testing'

/**
 * Tests can share this name because each one builds its own app. The extension decides the content
 * type, here an image, which is shown inline and so depends on the sandbox header.
 */
const NAME = 'velmor_0123456789abcdef0123456789abcdef.svg'

test('an uploaded file is returned unchanged, with headers that keep its scripts from running', async () => {
  const app = testApp()
  const page = await signedIn(app, 'sales')
  const put = (body: string) => page.request(`store/${NAME}`, { method: 'PUT', body })
  expect((await (await put('<svg onload="alert(1)"/>')).json()).code).toBe(200)
  expect((await (await put('<svg/>')).json()).code, 'an existing name').toBe(500)

  // This page has no session: without a bucket, reading a file needs none.
  const file = await browser(app).request(`store/${NAME}`)
  expect(await file.text()).toBe('<svg onload="alert(1)"/>')
  expect(file.headers.get('content-security-policy')).toMatch('sandbox')
  expect(file.headers.get('x-content-type-options')).toBe('nosniff')

  // Both ends of a range are included, so 1-3 returns three of the 24 bytes and skips the "<".
  const part = await page.request(`store/${NAME}`, { headers: { range: 'bytes=1-3' } })
  expect([part.status, await part.text(), part.headers.get('content-range')]).toEqual([206, 'svg', 'bytes 1-3/24'])
})

test('of two simultaneous uploads under one name, the first to finish is kept and the other is refused', async () => {
  const page = await signedIn(testApp(), 'sales')
  const uploads = async (path: string) => {
    const bodies = ['first', 'second']
    const replies = bodies.map(async (body) => (await (await page.request(path, { method: 'PUT', body })).json()).code)
    const codes: number[] = await Promise.all(replies)
    // Sorts a copy, because `sort` works in place and the next line needs the codes in the order
    // of the bodies to find the one that was kept.
    expect([...codes].sort()).toEqual([200, 500])
    return bodies[codes.indexOf(200)]
  }
  const kept = await uploads(`store/${NAME}`)
  expect(await (await page.request(`store/${NAME}`)).text()).toBe(kept)
  const small = await uploads(`store/small/${NAME}`)
  expect(await (await page.request(`store/${NAME}?small`)).text()).toBe(small)
})

test('lists get the small copy of a picture, which only its uploader can add', async () => {
  const app = testApp()
  const [page, other] = [await signedIn(app, 'sales'), await signedIn(app, 'engineer')]
  const put = async (by: typeof page, path: string, body: string) =>
    (await (await by.request(path, { method: 'PUT', body })).json()).code
  const read = async (path: string) => (await page.request(path)).text()
  await put(page, `store/${NAME}`, 'large')
  // Without a small copy, `?small` falls back to the original.
  expect(await read(`store/${NAME}?small`), 'none yet').toBe('large')
  expect(await put(other, `store/small/${NAME}`, 'false')).toBe(500)
  expect(await put(page, `store/small/${NAME}`, 'small')).toBe(200)
  expect([await read(`store/${NAME}?small`), await read(`store/${NAME}`)]).toEqual(['small', 'large'])
})

test('a form upload returns the URL of the file', async () => {
  const page = await signedIn(testApp(), 'sales')
  const body = new FormData()
  // The display name must come before the file: the server reads the parts in order and skips a
  // file that arrives while the name is still empty.
  body.append('values', '温升数据.csv')
  body.append('file', new File(['a,b'], '温升数据.csv'))
  const { data } = await (await page.request('Api/resourceInfo/upload', { method: 'POST', body })).json()
  // The reply holds a full URL, while `request` is given paths without the leading slash.
  const file = await page.request(new URL(data).pathname.slice(1))
  expect(await file.text()).toBe('a,b')
  expect(file.headers.get('content-disposition')).toBe('attachment')
})

test('an empty or too large file is refused, in a form and as a PUT', async () => {
  const page = await signedIn(testApp({ maxMB: 1 }), 'sales')
  const msg = async (response: Promise<Response>) => (await (await response).json()).msg
  for (const [size, refusal] of [
    [0, '文件大小不能为0'],
    [1.5 * 1024 * 1024, '文件不能超过1MB'],
  ] as const) {
    const body = new FormData()
    body.append('values', 'a.bin')
    body.append('file', new File([Buffer.alloc(size)], 'a.bin'))
    expect(await msg(page.request('Api/resourceInfo/upload', { method: 'POST', body }))).toBe(refusal)
    expect(await msg(page.request(`store/${NAME}`, { method: 'PUT', body: Buffer.alloc(size) }))).toBe(refusal)
  }
  // Neither refused size has left a file under the name, which is also why both rounds can use it.
  expect((await page.request(`store/${NAME}`)).status).toBe(404)
})

test('uploading needs a session, and no file name leads out of the store', async () => {
  const app = testApp()
  expect((await (await browser(app).request(`store/${NAME}`, { method: 'PUT', body: 'x' })).json()).code).toBe(403)
  const page = await signedIn(app, 'sales')
  // The encoded slashes keep this a single path segment, so it reaches the upload route as a name
  // instead of being resolved as a path.
  expect((await (await page.request('store/..%2F..%2Fetc%2Fvelmor', { method: 'PUT', body: 'x' })).json()).code).toBe(
    500,
  )
  expect((await page.request('store/..%2Fpackage.json')).status).toBe(404)
})

test('with a bucket, signed-in users are sent there, and only its address for their own file is signed', async () => {
  const app = testApp({ bucket: { url: 'https://bucket.test/files', keyId: 'key', secret: 'secret' }, maxMB: 1 })
  const page = await signedIn(app, 'sales')
  // No body is needed, as the server signs the address from the declared size alone.
  const put = (by: typeof page, size: number) =>
    by.request(`store/${NAME}`, { method: 'PUT', headers: { 'content-length': String(size) } })
  expect((await put(browser(app), 9)).status, 'signed out').toBe(400)
  expect((await put(page, 2 * 1024 * 1024)).status, 'too large').toBe(400)
  const upload = await put(page, 9)
  // The signature covers `content-length`, so the address is good only for an upload of the 9
  // bytes declared here.
  expect([upload.status, upload.headers.get('location')]).toEqual([
    307,
    expect.stringMatching(`^https://bucket.test/files/${NAME}\\?.*SignedHeaders=content-length%3Bhost`),
  ])
  // Signing an address already takes the name, although nothing has been uploaded to the bucket
  // yet.
  expect((await put(page, 9)).status, 'an existing name').toBe(400)

  const read = async (by: typeof page, name: string) => (await by.request(`store/${name}`)).status
  expect(await read(page, NAME)).toBe(307)
  expect(await read(browser(app), NAME), 'signed out').toBe(400)
  // The store has no record of this name, so the reply is 404 and no address is signed.
  expect(await read(page, 'backup.sql'), 'another file in the bucket').toBe(404)
})

test("a new portrait is part of the user's profile", async () => {
  const page = await signedIn(testApp(), 'sales')
  expect((await page.json('Api/user/edit', { id: 102, headPortrait: 'data:text/html;base64,PGI+' })).code).toBe(500)
  // Both edits are sent at once and change different properties; if either wrote back an outdated
  // copy of the user, the other's change would be lost.
  const edits = [{ headPortrait: 'data:image/png;base64,iVBORw0K' }, { nickname: '陆之遥' }]
  for (const { code } of await Promise.all(edits.map((edit) => page.json('Api/user/edit', { id: 102, ...edit }))))
    expect(code).toBe(200)
  const { portraitUrl, nickname } = (await page.get('Api/user/102/findUser')).data
  expect(nickname, 'a simultaneous change').toBe('陆之遥')
  // The content type follows from the name of the stored file, so this also shows that the
  // portrait was saved with a matching extension.
  expect((await page.request(new URL(portraitUrl).pathname.slice(1))).headers.get('content-type')).toBe('image/png')
})
