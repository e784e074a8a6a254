import { whenIdle } from '@/host/device'
import { ajax } from '@/host/network'
import { REPLY_CODE, same } from '@/shared/codes'
import type { UserInfo } from '@/shared/people'
import type { AccountMenu } from '@/shared/rights'
import { changesEnd, upToDate } from './changes'
import { urlOf } from './config'
import { sendEvent } from './names'
import { trackNewest } from './once'
import type { Page } from './page'
import { getPrefs, getUserId, getUserInfo, removePrefs, setGlobalData, setPrefs } from './prefs'
import { api, http } from './http'
import { dataOf, listOf, succeeded } from './reply'
import { knowsRights, unknownRightsToast } from './rights'
import { isSameSession, currentSession } from './currentSession'

/** Shows the current user's picture in the home headers. */
export function updateIndexUserEvt() {
  const user = getUserInfo()
  if (user) sendEvent('changeHeaderImgUrl', { data: user.portraitUrl || '' })
}

/** Data of one user or firm. Removed when another user signs in, before their own data has loaded. */
const OWN_KEYS = [
  'menuAuthority',
  'userPer',
  'customerQueryAll',
  'productQueryAll',
  'allProObj',
  'queryAllUsersFull',
  'queryAllUsersFullRelative',
  'toDoByUser',
] as const

/** Stores the current user after a sign-in. */
export function startSession(user: UserInfo) {
  if (!same(getUserInfo()?.id, user.id)) OWN_KEYS.forEach(removePrefs)
  setGlobalData('signIn', Symbol())
  setPrefs('userId', user.id)
  setPrefs('userInfo', user)
}

let lastTurn: Promise<unknown> = Promise.resolve()
/** Runs sign-ins and sign-outs one after the other: the late reply to a sign-out would end the next session, too. */
export function inTurn<T>(change: () => Promise<T>) {
  const turn = lastTurn.then(change)
  lastTurn = turn.catch(() => {})
  return turn
}

const MINUTE = 60_000
/** In ms. A sign-in may be waiting. */
const SIGN_OUT_TIMEOUT = 5000

/** Signs the user out, on the phone and on the server. */
export function endSession() {
  removePrefs('userId')
  setPrefs('isSigningOut', true)
  finishSignOut()
}

/** Ends the last session on the server. Repeats a lost request, also after a restart, until a user signs in. */
export async function finishSignOut() {
  const request = { url: urlOf('session/end'), method: 'post', timeout: SIGN_OUT_TIMEOUT } as const
  for (let pause = 500; getPrefs('isSigningOut') && !getUserId(); pause = Math.min(2 * pause, MINUTE)) {
    await inTurn(async () => {
      if (!getUserId() && (await ajax(request)).err?.statusCode !== 0) removePrefs('isSigningOut')
    })
    await new Promise((resolve) => setTimeout(resolve, pause))
  }
}

/**
 * Loads data of the current user. Returns `undefined` if another user has signed in since. A 403 ends the session; other
 * failures are ignored.
 */
export async function fetchOwn<T>(path: string) {
  const session = currentSession()
  const { ret } = await http.get<T>(path)
  if (!isSameSession(session)) return
  if (same(ret?.code, REPLY_CODE.signedOut)) sendEvent('logOutEvent', { expired: true })
  if (succeeded(ret)) return ret
}

/** Names that lists and cards show without a request. If loading fails, the stored names remain. */
const names = [
  ['customerQueryAll', 'Api/customer/queryDropDownList'],
  ['productQueryAll', 'Api/product/queryDropDownList?isAll=1'],
] as const

export const refreshNames = () =>
  Promise.all(
    names.map(async ([key, path]) => {
      const entries = await listOf(fetchOwn<{ key: string | number; value: string }[]>(path))
      if (entries) setPrefs(key, Object.fromEntries(entries.map(({ key, value }) => [key, value])))
    }),
  )

/** Loads the directories of colleagues and of partner firms' users. */
export async function queryAllUsers(page: Page) {
  const session = currentSession()
  for (const [key, path] of [
    ['queryAllUsersFull', 'Api/user/queryAllUsersFull'],
    ['queryAllUsersFullRelative', 'Api/user/queryUserFullRelative'],
  ] as const) {
    const reply = await page.ajaxGet<Record<string, UserInfo>>(path)
    if (!reply || !isSameSession(session)) return
    setPrefs(key, reply.data ?? {})
  }
}

/**
 * Refreshes the current user's record and rights, and retries until everything has loaded. Resolves when the rights are
 * known.
 */
export function refreshSession(page: Page) {
  const session = currentSession()
  return new Promise<void>((know) => {
    async function attempt(pause: number) {
      if (knowsRights()) {
        know()
        await whenIdle()
        // The user may have signed out in the meantime.
        if (!isSameSession(session)) return
      }
      const arrived = await Promise.all([refreshUser(), refreshModules(), refreshRights()])
      if (!isSameSession(session)) return
      if (knowsRights()) know()
      else page.toast(unknownRightsToast)
      if (!arrived.every(Boolean))
        page.after(pause, () => isSameSession(session) && attempt(Math.min(2 * pause, MINUTE)))
    }
    attempt(2000)
  })
}

async function refreshModules() {
  const menus = await listOf(fetchOwn<AccountMenu[]>('Api/accountMenu/queryAll'))
  if (!menus) return false
  setPrefs(
    'menuAuthority',
    menus.filter((menu) => same(menu.appIfEnabled, 1)).map((menu) => String(menu.businessCode)),
  )
  return true
}

export async function refreshRights() {
  const menus = await listOf(fetchOwn<AccountMenu[]>('Api/login/queryUserMenuAuth'))
  if (!menus) return false
  setPrefs('userPer', menus)
  return true
}

const newestCount = trackNewest()
/** Counts the unread messages, for all pages that show their number. */
export async function countUnread() {
  const isNewest = newestCount()
  await changesEnd()
  if (!isNewest()) return
  const reply = await upToDate(() => fetchOwn<number>('Api/workBench/getIsReadNum'), isNewest)
  if (reply && isNewest()) sendEvent('changeMsgTotalLen', { data: Math.min(reply.data || 0, 99) || '' })
}

export async function refreshUser() {
  const user = await dataOf(upToDate(() => fetchOwn<UserInfo>(api`Api/user/${getUserId()}/findUser`)))
  if (!user) return false
  setPrefs('userInfo', user)
  updateIndexUserEvt()
  return true
}
