import { afterAll } from 'vitest'
import { createApp, type AppOptions } from '../app'
import { dayAfter, timeText } from '../store/dates'

/** The type depends on the operation. */
// eslint-disable-next-line @typescript-eslint/no-explicit-any
export type ReplyData = any
interface Reply {
  code: number
  msg: string
  data: ReplyData
}

const apps: ReturnType<typeof createApp>[] = []
afterAll(() => apps.forEach(({ world }) => world.objects.clear()))

/** Creates an app for one test. */
export function testApp(options: AppOptions = {}) {
  const app = createApp(options)
  apps.push(app)
  return app
}
export type TestApp = ReturnType<typeof testApp>

/** Returns the day that is this many days from now. */
export const dayFromNow = (days: number) => dayAfter(timeText(), days)

/** A client that keeps its session cookie between requests, as a browser does. */
export function browser(app: TestApp) {
  let cookie = ''

  async function request(path: string, init: RequestInit = {}) {
    // Paths from a field configuration begin with a slash.
    const response = await app.request(`/${path.replace(/^\/+/, '')}`, {
      ...init,
      headers: { ...init.headers, cookie },
    })
    const given = response.headers.get('set-cookie')
    if (given) cookie = given.split(';')[0]
    return response
  }
  const reply = async (response: Promise<Response>) => (await (await response).json()) as Reply

  return {
    request,
    get: (path: string, query: Record<string, string> = {}) => reply(request(`${path}?${new URLSearchParams(query)}`)),
    form: (path: string, fields: Record<string, string | number> = {}) =>
      reply(request(path, { method: 'POST', body: new URLSearchParams(fields as Record<string, string>) })),
    json: (path: string, body: unknown = {}) =>
      reply(
        request(path, { method: 'POST', headers: { 'content-type': 'application/json' }, body: JSON.stringify(body) }),
      ),
  }
}
export type Browser = ReturnType<typeof browser>

export async function signedIn(app: TestApp, account: string, password = 'velmor1') {
  const page = browser(app)
  const { code, msg } = await page.form('Api/login/login', { account, password, deviceId: '' })
  if (code !== 200) throw new Error(msg)
  return page
}
