import { watch } from 'vue'
import { pagesIn } from '@/host/openPages'
import { hasUnsavedInput } from '@/host/unsavedInput'
import {
  closeFrame,
  frontWindow,
  hasUnsavedInputBelow,
  openFrame,
  openWin,
  type FrameOptions,
  type WindowOptions,
} from '@/host/windows'
import { same } from '@/shared/codes'
import { LINK_TYPE } from '@/shared/messages'
import { currentSession, isSameSession } from './currentSession'
import { isShared, linkTarget, sharedTarget } from './links'
import { HOME_TAB } from './openers'
import type { Requester, Page } from './page'
import type { PageName } from './pages'
import type { LinkAtParam, SharedRecord } from './payloads'
import { getPrefs, getUserId, removePrefs } from './prefs'
import { requests } from './requests'
import { knowsRights, unknownRightsToast } from './rights'

/** Going back from these pages leads to the to-do board if a notice or another app opened them. */
const LEADING_HOME = new Set<string>([
  'approval_detail_win',
  'task_detail_win',
  'need_detail_win',
  'wiki_detail_win',
  'record_detail_win',
  'report_detail_win',
  'order_detail_win',
] satisfies PageName[])

/**
 * Follows every link that reaches the app: tapped notices, calls from other apps, links that waited for the sign-in,
 * and links that pages store under `linkAtParam`. `rights` resolves when the current user's rights have been loaded.
 *
 * A link always opens a new window: the page's name plus a random suffix. It opens none if the user has moved on to
 * another window or begun a form in the meantime.
 */
export function followLinks(page: Page, rights: () => Promise<unknown>) {
  /** How often the user has moved to another window. Windows that links open do not count. */
  let moves = 0
  watch(
    () => frontWindow(),
    () => moves++,
    { flush: 'sync' },
  )

  /** Returns the window in front, for which to act until the user turns to something else. */
  function currentFront() {
    const start = moves
    return overFrontWindow(page, () => moves === start)
  }

  /** Opens the window that `find` returns. Returns whether it was opened. */
  async function open(
    find: (front: Requester) => Promise<(WindowOptions & { page: string; name?: string }) | undefined>,
  ) {
    const front = currentFront()
    if (!knowsRights()) front.toast(unknownRightsToast)
    await rights()
    const target = front.isOpen() && (await find(front))
    if (!target || !front.isOpen()) return false
    // The quick-access sheet may have a form open. Saving that form must not also close the window opened here.
    removePrefs('fastAdd')
    const before = moves
    openWin(target.name ?? target.page, target)
    moves = before
    return true
  }

  /** Closes the windows that a link from outside has opened. A window with unsaved input beneath them reappears. */
  const backFrom = (name: string) => () =>
    hasUnsavedInputBelow(name) ? page.closeWin(name) : page.goHome(HOME_TAB.workbench)

  async function follow(link: LinkAtParam, isOutside = false) {
    if (!getUserId() || !same(link.userId, getUserId())) return false
    return open(async (front) => {
      const id = (same(link.type, LINK_TYPE.record) && link.businessIdStr) || link.id
      const target = await linkTarget({ ...link, id }, front)
      if (!target) return
      const name = target.page + Math.random()
      return { ...target, name, back: isOutside && LEADING_HOME.has(target.page) ? backFrom(name) : undefined }
    })
  }

  const followShared = (link: SharedRecord) =>
    open(async (front) => {
      const target = await sharedTarget(link, front)
      return target && { ...target, reload: true }
    })

  function appintentBack(link: LinkAtParam | null) {
    if (link) return follow(link, true)
    const stored = getPrefs('linkAtParam')
    if (stored) return follow(stored)
  }
  const followOwn = (link: Omit<LinkAtParam, 'userId'>) => follow({ ...link, userId: getUserId() || '' })

  const pause = (ms: number) => new Promise<void>((resolve) => page.after(ms, resolve))

  /** A link from another app that has not been opened yet, for instance because the user must sign in first. */
  let waiting: LinkAtParam | SharedRecord | undefined
  async function followWaiting() {
    const link = waiting
    if (!link || !getUserId()) return
    const session = currentSession()
    const isOpen = await (isShared(link) ? followShared(link) : follow(link, true))
    // An expired session ends shortly after the refusal. The link then waits for the next sign-in.
    if (!isOpen) await pause(2000)
    if (isSameSession(session) && waiting === link) waiting = undefined
  }

  page.answers({ appintentBack })
  page.listen('appintent', ({ appParam }) => {
    waiting = appParam
    return followWaiting()
  })
  page.listen('noticeclicked', ({ extra }) => {
    const query = linkQuery(extra?.extra)
    if (query) return appintentBack(linkFields(query) as unknown as LinkAtParam)
  })
  page.listen('loginSuccessEvent', () =>
    // By then, the sign-in page has closed the windows over the home tabs.
    page.after(100, async () => {
      if (!waiting) return
      const front = currentFront()
      await front.busy(pause(1400))
      if (front.isOpen()) await followWaiting()
      else waiting = undefined
    }),
  )
  page.listen('logOutEvent', (session) => {
    if (!session?.expired) waiting = undefined
  })
  page.listen('localOpenPointDtlsTask', ({ data }) =>
    followOwn({ type: LINK_TYPE.taskPoint, taskId: data.nodeId, pointId: data.pointId }),
  )
  page.listen('localOpenPointDtlsCmpt', ({ data }) =>
    followOwn({
      type: LINK_TYPE.launchPoint,
      workflowId: data.workflowId,
      componentId: data.nodeId,
      pointId: data.pointId,
    }),
  )
}

/** Returns the query of a link: the whole text if it starts with "&", otherwise the part after the first "?". */
export function linkQuery(link: unknown = '') {
  const text = String(link)
  return text.startsWith('&') ? text.slice(1) : text.split('?').slice(1).join('?')
}

/** Parses the fields of a link. Their values are not URL-encoded. */
export const linkFields = (query: string): Record<string, string> =>
  Object.fromEntries(
    query
      .split('&')
      .filter((pair) => pair.includes('='))
      .map((pair) => pair.split('=', 2)),
  )

/**
 * Links are followed from the root window, but progress and messages belong to the window in front. It counts as closed
 * if the user has left it, or has begun a form there.
 */
function overFrontWindow(page: Page, hasStayed: () => boolean) {
  const winName = frontWindow()!.name
  const hasInput = () => hasUnsavedInput(pagesIn(winName))
  const hadInput = hasInput()
  const isOpen = () => hasStayed() && (hadInput || !hasInput())
  const front = {
    ...page,
    winName,
    isOpen,
    isAwaited: isOpen,
    toast: (text?: string) => {
      if (isOpen()) page.toast(text)
    },
    openWindow: (name: string, options?: WindowOptions) => openWin(name, options),
    openFrame: (name: string, options?: FrameOptions) => openFrame(winName, name, options),
    closeFrame: (name?: string) => closeFrame(winName, name!),
  }
  return { ...front, ...requests(front) }
}
