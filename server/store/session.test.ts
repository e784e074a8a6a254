/*
 * Tests sessions, sign-in, passwords, registration and the handling of requests by sending
 * requests to an app. A `browser` keeps its cookie between calls, so two of them on one app stand
 * for two separate clients. Each test builds its own app, because locks, codes and changed
 * passwords would otherwise disturb the next one. Most checks read the `code` in the reply's body,
 * which is separate from the HTTP status.
 */
import { expect, test } from 'vitest'
import { browser, signedIn, testApp } from '../testing'

test('signed-out users get what the app needs at its start, and 403 for everything else', async () => {
  const guest = browser(testApp())
  // Guests get an empty list here instead of a refusal.
  expect(await guest.get('Api/customer/queryDropDownList')).toMatchObject({ code: 200, data: [] })
  expect((await guest.get('Api/region/queryAll')).data).toHaveLength(34)
  expect((await guest.form('Api/workBench/getVersionNum')).code).toBe(200)
  for (const path of ['Api/accountMenu/queryAll', 'Api/user/101/findUser', 'Api/demand/queryDropDownList', 'notices']) {
    expect((await guest.get(path)).code, path).toBe(403)
  }
  // An unknown path gives 404 even to a guest, both as HTTP status and in the body.
  const unknown = await guest.request('Api/nothing/here')
  expect([unknown.status, (await unknown.json()).code]).toEqual([404, 404])
})

test('a session starts with the right password, belongs to one browser and ends when signing out', async () => {
  const app = testApp()
  const page = browser(app)
  // The message does not tell whether the account or the password was wrong.
  expect(await page.form('Api/login/login', { account: 'sales', password: 'velmor2' })).toMatchObject({
    code: 500,
    msg: '账号或密码错误',
  })

  const { data } = await page.form('Api/login/login', { account: 'sales', password: 'velmor1' })
  expect(data).toMatchObject({ account: 'sales', nickname: '陆知遥' })
  // Neither the password nor anything stored to check it may reach the browser.
  expect(JSON.stringify(data)).not.toMatch(/velmor1|salt|hash/)
  expect((await page.get(`Api/user/${data.id}/findUser`)).data.id).toBe(data.id)
  // A new browser on the same app has no cookie, so knowing the user's id does not help it.
  expect((await browser(app).get(`Api/user/${data.id}/findUser`)).code).toBe(403)

  const { headers } = await page.request('session/end', { method: 'POST' })
  // Max-Age=0 tells the browser to drop the cookie at once.
  expect(headers.get('set-cookie')).toMatch(/Max-Age=0/)
  expect((await page.get(`Api/user/${data.id}/findUser`)).code).toBe(403)
})

test('an account bound to a device cannot be used on another', async () => {
  const app = testApp()
  const page = browser(app)
  const from = (deviceId: string) => page.form('Api/login/login', { account: 'qiaoyi', password: 'velmor1', deviceId })
  // Signing in from another device gives data without a user id. Its `macAddress` must not repeat
  // the device id that was posted.
  const { data } = await from('another')
  expect(data.macAddress).not.toContain('another')
  expect(data.id).toBeUndefined()
  expect((await from('')).code).toBe(500)
  // The two failed attempts must not have left a session behind.
  expect((await page.get('Api/accountMenu/queryAll')).code).toBe(403)
  expect((await from('9f2c41d07be84a63')).data.id).toBe(112)
})

test('too many wrong passwords lock an account, but only for the address that they came from', async () => {
  const page = browser(testApp())
  // The forwarded address is set by hand, so that one browser can pose as clients from several
  // addresses.
  const signIn = async (password: string, from: string) =>
    (
      await (
        await page.request('Api/login/login', {
          method: 'POST',
          body: new URLSearchParams({ account: 'sales', password }),
          headers: { 'x-forwarded-for': from },
        })
      ).json()
    ).msg
  // The right password comes last, after 40 wrong ones. It has to fail as well, which shows that
  // the lock and not the password decides.
  const guesses = [...Array.from({ length: 40 }, (_, i) => `guess${i}`), 'velmor1']
  // All 41 requests start together, so the limit must hold while earlier guesses are still being
  // checked.
  const replies = await Promise.all(guesses.map((guess) => signIn(guess, '192.0.2.1')))
  expect(replies.at(-1), 'simultaneous guesses count, too').toMatch('次数过多')
  expect(await signIn('velmor1', '192.0.2.1')).toMatch('次数过多')
  // The same account stays usable from a second address, so guessing from elsewhere does not shut
  // its owner out.
  expect(await signIn('velmor1', '192.0.2.2')).toMatch('成功')
})

// Each case gives a name, the expected code and the headers. The old browsers send no
// `sec-fetch-site`, which leaves the origin to decide. A different port makes a different origin,
// even on the same host.
test.each([
  ["the app's own", 200, { 'sec-fetch-site': 'same-origin', origin: 'http://localhost' }],
  ["the app's own, in an old browser", 200, { origin: 'http://localhost' }],
  ['another on the same host', 500, { 'sec-fetch-site': 'same-site', origin: 'http://localhost:3000' }],
  ['another on the same host, in an old browser', 500, { origin: 'http://localhost:3000' }],
  ['one that hides its origin', 500, { origin: 'null' }],
])('whether a page may use the session of a user: %s', async (_, code, headers) => {
  const page = await signedIn(testApp(), 'sales')
  // The request is the same in each case, so a different code can come from the headers alone.
  const reply = await page.request('Api/product/addProductFollow', {
    method: 'POST',
    body: new URLSearchParams({ productId: '1' }),
    headers,
  })
  expect((await reply.json()).code).toBe(code)
})

test('changing the password needs the old one, and ends the other sessions', async () => {
  const app = testApp()
  // Two sessions of one user: the first changes the password, the second should end.
  const [page, other] = [await signedIn(app, 'engineer'), await signedIn(app, 'engineer')]
  const change = { id: '103', account: 'engineer', password: 'fresh1' }
  // The first attempt comes before the old password was confirmed, and a wrong confirmation does
  // not help either.
  expect((await page.json('Api/user/edit', change)).code).toBe(500)
  expect((await page.form('Api/user/checkOldPassword', { oldPassword: 'wrong' })).code).toBe(500)
  expect((await page.form('Api/user/checkOldPassword', { oldPassword: 'velmor1' })).code).toBe(200)
  // A confirmation does not extend to user 101, and this refused attempt does not use it up: the
  // next change succeeds without another one.
  expect((await page.json('Api/user/edit', { ...change, id: '101' })).code).toBe(500)
  expect((await page.json('Api/user/edit', change)).code).toBe(200)
  expect((await page.get('Api/accountMenu/queryAll')).code).toBe(200)
  // The session that made the change goes on, while the other has to sign in again.
  expect((await other.get('Api/accountMenu/queryAll')).code).toBe(403)
  await signedIn(app, 'engineer', 'fresh1')
})

/** Records text messages: the codes that were sent, by phone number. */
function phones() {
  const codes = new Map<string, string>()
  // Keeps the latest code for a phone, taken from the text as its first six digits. A message
  // without them would make the test fail here.
  return { codes, sendSms: (phone: string, text: string) => void codes.set(phone, /\d{6}/.exec(text)![0]) }
}

test('a lost password is replaced with a code sent to the phone of that account', async () => {
  const { codes, sendSms } = phones()
  const app = testApp({ sendSms })
  const page = browser(app)
  const { phone } = app.world.user(102)!
  expect((await page.json('Api/account/verifyPhoneAccount', { account: phone })).data).toEqual({ id: 102 })

  const sent = await page.json('Api/sms/sendVerificationCode', { phoneNum: Number(phone) })
  const code = codes.get(phone)!
  // The code must arrive by phone alone, or anybody could ask for one and read it in the reply.
  expect(JSON.stringify(sent)).not.toContain(code)
  // A second code for the same phone has to wait, here one minute after the first.
  expect((await page.json('Api/sms/sendVerificationCode', { phoneNum: Number(phone) })).msg).toMatch('频繁')

  const reset = (id: number, typed: string) =>
    page.json('Api/user/edit', { account: Number(phone), id, password: 'found1', code: typed })
  // Picks a code that is certain to be wrong, even if the one sent happens to be 000000.
  expect((await reset(102, code === '000000' ? '111111' : '000000')).code).toBe(500)
  // The right code does not work for another account. The failing attempts come before the
  // successful one, which uses the code up, and two of them stay below the limit of five tries.
  expect((await reset(101, code)).code).toBe(500)
  expect((await reset(102, code)).code).toBe(200)
  expect((await reset(102, code)).code, 'a code works once').toBe(500)
  await signedIn(app, 'sales', 'found1')
})

test('a new firm registers with a verified phone, and sees no data of other firms', async () => {
  const { codes, sendSms } = phones()
  const app = testApp({ sendSms })
  const page = browser(app)
  const phone = '14200000001'
  const register = (EnterpriseName: string) => page.form('Api/customer/findEnterpriseSim', { EnterpriseName })
  const [{ name: companyName }] = (await register('照明')).data
  // The business register must not reveal a firm's customers, and signed-out clients can send only small requests.
  const [customer] = (await (await signedIn(app, 'admin')).get('Api/customer/queryDropDownList')).data
  expect((await register(customer.value)).data).toEqual([])
  // Each of these characters takes three bytes in UTF-8, so this is 150,000 bytes even before form
  // encoding. The signed-in user below is refused at about 2.4 million bytes.
  expect((await register('照'.repeat(50_000))).msg).toBe('提交的内容过大')
  expect((await (await signedIn(app, 'sales')).json('Api/demand/save', '照'.repeat(800_000))).msg).toBe(
    '提交的内容过大',
  )
  const data = { phone, passWord: 'a1', companyName, accountType: '6' }
  // No code has been sent to this phone yet, so any code is wrong.
  expect((await page.form('Api/login/register', { ...data, code: '123456' })).code).toBe(500)
  await page.form('Api/login/getVerificationCode', { phone })
  // Checking a code leaves it valid, so the same one can be used to register in the next step.
  expect((await page.form('Api/login/checkVerificationCode', { phone, code: codes.get(phone)! })).code).toBe(200)
  expect((await page.form('Api/login/register', { ...data, code: codes.get(phone)! })).code).toBe(200)

  const mine = await signedIn(app, phone, 'a1')
  // The new firm starts without customers, cannot open customer 1 by its id, and sees a single
  // user.
  expect((await mine.json('Api/customer/queryList')).data.total).toBe(0)
  expect((await mine.get('Api/customer/1/findCustomer')).code).toBe(500)
  expect(Object.keys((await mine.get('Api/user/queryAllUsersFull')).data)).toHaveLength(1)
})

test('malformed requests are refused and never crash the operation', async () => {
  const page = await signedIn(testApp(), 'admin')
  // Sends the body as it is, which allows text that is not valid JSON.
  const post = async (path: string, body: string, type = 'application/json') =>
    (await (await page.request(path, { method: 'POST', headers: { 'content-type': type }, body })).json()).code
  // Three of these bodies are valid JSON but not objects, and are refused like the broken one.
  for (const body of ['{', '[]', 'null', '"text"']) expect(await post('Api/customer/queryList', body), body).toBe(500)
  // The type announces a multipart form, but the body has no parts and the header names no
  // boundary.
  expect(await post('Api/customer/delete', 'no form at all', 'multipart/form-data')).toBe(500)
  // Paging is checked for its range as well as its type.
  for (const body of [{ page: -1 }, { page: 'x' }, { rows: 1e9 }])
    expect((await page.json('Api/customer/queryList', body)).code).toBe(500)
  // These operations get no values at all and must answer with a refusal.
  for (const path of ['Api/customer/edit', 'Api/userConf/updateShowField'])
    expect((await page.json(path)).code, path).toBe(500)
  for (const path of ['Api/customer/delete', 'Api/customer/addCustomerFollow'])
    expect((await page.form(path)).code, path).toBe(500)
})

test('an operation accepts only its own type of body', async () => {
  const page = await signedIn(testApp(), 'admin')
  // Posts the same values first as JSON and then as a form. Of each pair one is accepted and the
  // other gets 415.
  const codes = async (path: string, body: Record<string, number>) => [
    (await page.json(path, body)).code,
    (await page.form(path, body)).code,
  ]
  expect(await codes('Api/customer/queryList', { page: 1, rows: 10 })).toEqual([200, 415])
  expect(await codes('Api/customer/addCustomerFollow', { customerId: 1 })).toEqual([415, 200])
})

test('phones cache the regions and revalidate them cheaply', async () => {
  const phone = browser(testApp())
  const load = (headers: HeadersInit) =>
    phone.request('Api/region/queryAll', { headers: { 'accept-encoding': 'gzip', ...headers } })
  const { headers } = await load({})
  // `no-cache` lets a phone keep the regions but makes it ask whether they are still current.
  expect(headers.get('cache-control')).toBe('no-cache')
  // With the current tag the reply is 304, which has no body; an older tag gets the full data
  // again.
  expect((await load({ 'if-none-match': headers.get('etag')! })).status).toBe(304)
  expect((await load({ 'if-none-match': '"older"' })).status).toBe(200)
})
