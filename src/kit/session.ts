import { same } from '@/shared/codes'
import type { UserInfo } from '@/shared/people'
import type { AccountMenu } from '@/shared/rights'
import { sendEvent } from './names'
import type { Page } from './page'
import { getPrefs, getUserId, getUserInfo, removePrefs, setGlobalData, setPrefs } from './prefs'
import { api, ask, signIn, succeeded } from './requests'

const DEFAULT_AVATAR = ''

/** Tells the home headers whose picture to show. */
export function updateIndexUserEvt() {
  const user = getUserInfo()
  if (user) sendEvent('changeHeaderImgUrl', { data: user.portraitUrl || DEFAULT_AVATAR })
}

/** What belongs to one user or one firm. The next person must not see it, not even until their own arrives. */
const OWN_KEYS = ['menuAuthority', 'userPer', 'customerQueryAll', 'productQueryAll', 'allProObj', 'queryAllUsersFull', 'queryAllUsersFullRelative']

/** Keeps who has signed in. */
export function startSession(user: UserInfo) {
  if (!same(getUserInfo()?.id, user.id)) OWN_KEYS.forEach(removePrefs)
  setGlobalData('signIn', Symbol())
  setPrefs('userId', String(user.id))
  setPrefs('userInfo', user)
}

interface Entry { key: string | number; value: string }
const byKey = (entries?: Entry[] | null) => Object.fromEntries((entries ?? []).map(({ key, value }) => [key, value]))

/** Look-ups kept on the phone: names shown in lists and cards without asking again. */
const caches = {
  addressQueryAll: { path: 'Api/region/queryAll', keep: (data: unknown) => data ?? [] },
  customerQueryAll: { path: 'Api/customer/queryDropDownList', keep: byKey },
  productQueryAll: { path: 'Api/product/queryDropDownList?isAll=1', keep: byKey },
}

/** Silent: the app works on with the names it has. */
export async function refreshCaches() {
  await Promise.all(Object.entries(caches).map(async ([key, { path, keep }]) => {
    const { ret } = await ask.get<never>(path)
    if (succeeded(ret)) setPrefs(key, keep(ret!.data))
  }))
}

/** The directories of the firm's people and of its partners' people, by user id. */
export async function queryAllUsers(page: Page) {
  for (const [key, path] of [['queryAllUsersFull', 'Api/user/queryAllUsersFull'], ['queryAllUsersFullRelative', 'Api/user/queryUserFullRelative']]) {
    const reply = await page.ajaxGet<Record<string, UserInfo>>(path)
    if (!reply) return
    setPrefs(key, reply.data ?? {})
  }
  return {
    users: getPrefs<Record<string, UserInfo>>('queryAllUsersFull') || {},
    relatives: getPrefs<Record<string, UserInfo & { companyName: string }>>('queryAllUsersFullRelative') || {},
  }
}

/** Refreshes what the signed-in user may see and do, and their own record. */
export async function refreshSession(page: Page) {
  await Promise.all([refreshModules(page), refreshRights(page), refreshUser()])
}

async function refreshModules(page: Page) {
  const reply = await page.ajaxGet<AccountMenu[]>('Api/accountMenu/queryAll')
  if (Array.isArray(reply?.data)) setPrefs('menuAuthority', reply.data.filter((menu) => same(menu.appIfEnabled, 1)).map((menu) => String(menu.businessCode)))
}

export async function refreshRights(page: Page) {
  const { ret } = await ask.get<AccountMenu[]>('Api/login/queryUserMenuAuth')
  if (ret && !succeeded(ret)) return page.retCallback(ret, 'Api/login/queryUserMenuAuth')
  // An answer without them takes nobody's rights away.
  if (Array.isArray(ret?.data)) setPrefs('userPer', ret.data)
}

/** A user whose own record cannot be had is signed out. */
export async function refreshUser() {
  const userId = getUserId()
  if (!userId) return
  const asked = signIn()
  const { ret } = await ask.get<UserInfo>(api`Api/user/${userId}/findUser`)
  if (getUserId() !== userId || signIn() !== asked) return
  if (!succeeded(ret) || !ret!.data) return sendEvent('logOutEvent', { expired: true })
  setPrefs('userInfo', ret!.data)
  updateIndexUserEvt()
}
