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
import { isShared, linkTarget, sharedTarget } from './links'
import { HOME_TAB } from './openers'
import type { Requester, Page } from './page'
import type { PageName } from './pages'
import type { LinkAtParam, SharedRecord } from './payloads'
import { getPrefs, getUserId, removePrefs } from './prefs'
import { requests } from './requests'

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
 * A link always opens a new window: the page's name plus a random suffix.
 */
export function followLinks(page: Page, rights: () => Promise<unknown>) {
  /** Closes the windows that a link from outside has opened. A window with unsaved input beneath them reappears. */
  const backFrom = (name: string) => () =>
    hasUnsavedInputBelow(name) ? page.closeWin(name) : page.goHome(HOME_TAB.workbench)

  const open: Page['openNamed'] = (...given) => {
    // The quick-access sheet may have a form open. Saving that form must not also close the window opened here.
    removePrefs('fastAdd')
    page.openNamed(...given)
  }

  /** Returns whether a window was opened. */
  async function follow(link: LinkAtParam, isOutside = false) {
    const isMine = () => !!getUserId() && same(link.userId, getUserId())
    if (!isMine()) return false
    await rights()
    const id = (same(link.type, LINK_TYPE.record) && link.businessIdStr) || link.id
    const target = await linkTarget({ ...link, id }, overFrontWindow(page))
    if (!target || !isMine()) return false
    const name = target.page + Math.random()
    const back = isOutside && LEADING_HOME.has(target.page) ? backFrom(name) : undefined
    open(target.page, { ...target, name, back })
    return true
  }

  /** Opens the record of a shared link over the home window. */
  async function jumpToDetail(link: SharedRecord) {
    await rights()
    const target = await sharedTarget(link, overFrontWindow(page))
    if (!target || !getUserId()) return false
    open(target.page, { ...target, reload: true })
    return true
  }

  function appintentBack(link: LinkAtParam | null) {
    if (link) return follow(link, true)
    const stored = getPrefs('linkAtParam')
    if (stored) return follow(stored)
  }
  const followOwn = (link: Omit<LinkAtParam, 'userId'>) => follow({ ...link, userId: getUserId() || '' })

  /** A link from another app that has not been opened yet, for instance because the user must sign in first. */
  let waiting: LinkAtParam | SharedRecord | undefined
  async function followWaiting() {
    const link = waiting
    if (!link || !getUserId()) return
    const isOpen = await (isShared(link) ? jumpToDetail(link) : appintentBack(link))
    if (isOpen && waiting === link) waiting = undefined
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
  // The sign-in page closes all windows over the home tabs, so wait until it has.
  page.listen('loginSuccessEvent', () => page.after(1500, followWaiting))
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

/** Links are followed from the root window, but the progress overlay belongs on the front window. */
function overFrontWindow(page: Page): Requester {
  const winName = frontWindow()!.name
  const front = {
    ...page,
    winName,
    openWindow: (name: string, options?: WindowOptions) => openWin(name, options),
    openFrame: (name: string, options?: FrameOptions) => openFrame(winName, name, options),
    closeFrame: (name?: string) => closeFrame(winName, name!),
  }
  return { ...front, ...requests(front) }
}
