import { closeFrame, frontWindow, holdsInputBeneath, openFrame, type FrameOptions } from '@/host/windows'
import { same } from '@/shared/codes'
import { LINK_TYPE } from '@/shared/messages'
import { isShared, linkTarget, sharedTarget } from './links'
import { HOME_TAB } from './openers'
import type { Requester, Page } from './page'
import type { PageName } from './pages'
import type { LinkAtParam, SharedRecord } from './payloads'
import { getPrefs, getUserId, removePrefs } from './prefs'
import { requests } from './requests'

/** Going back from these leads to the to-do board when a notice or another app has opened them. */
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
 * Follows every link that reaches the app: a tapped notice, a call from another app, one that waited for the sign-in, and
 * what pages leave under `linkAtParam`. `rights` settles when the signed-in user's rights are there.
 *
 * A link always opens a window of its own: its name is the page's with a random suffix.
 */
export function followLinks(page: Page, rights: () => Promise<unknown>) {
  /** Closes what a link from outside has opened. Unsaved input in a window beneath comes into sight again. */
  const backFrom = (name: string) => () =>
    holdsInputBeneath(name) ? page.closeWin(name) : page.goHome(HOME_TAB.workbench)

  /** Returns whether a window was opened. */
  async function follow(link: LinkAtParam, isOutside = false) {
    const isMine = () => !!getUserId() && same(link.userId, getUserId())
    if (!isMine()) return false
    await rights()
    const lead = await linkTarget({ ...link, id: link.businessIdStr ?? link.id }, overFrontWindow(page))
    if (!lead || !isMine()) return false
    // A form of the quick-access sheet that is still open closes alone when it is saved, not with what lies over it.
    removePrefs('fastAdd')
    const name = lead.page + Math.random()
    const back = isOutside && LEADING_HOME.has(lead.page) ? backFrom(name) : undefined
    page.openNamed(lead.page, { ...lead, name, back })
    return true
  }

  /** Opens a record from the link that was shared to it, over the home window. */
  async function jumpToDetail(link: SharedRecord) {
    await rights()
    const lead = await sharedTarget(link, overFrontWindow(page))
    if (!lead || !getUserId()) return false
    page.openNamed(lead.page, { ...lead, reload: true })
    return true
  }

  function appintentBack(link: LinkAtParam | null) {
    if (link) return follow(link, true)
    const stored = getPrefs('linkAtParam')
    if (stored) return follow(stored)
  }
  const followOwn = (link: Omit<LinkAtParam, 'userId'>) => follow({ ...link, userId: getUserId() || '' })

  /** What another app has asked for, until it is open: it may take a sign-in first. */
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
  // The sign-in page closes whatever lies over the home tabs.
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

/** Returns the query of a link text: the whole text when it begins with "&", else what follows its first "?". */
export function linkQuery(link: unknown = '') {
  const text = String(link)
  return text.startsWith('&') ? text.slice(1) : (text.split('?')[1] ?? '')
}

/** The fields of a link text as they stand: nothing in it is encoded. */
export const linkFields = (query: string): Record<string, string> =>
  Object.fromEntries(
    query
      .split('&')
      .filter((pair) => pair.includes('='))
      .map((pair) => pair.split('=', 2)),
  )

/** Links are followed from the root window, but what waits for them is whatever window lies over it. */
function overFrontWindow(page: Page): Requester {
  const winName = frontWindow()!.name
  const place = {
    ...page,
    winName,
    openFrame: (name: string, options?: FrameOptions) => openFrame(winName, name, options),
    closeFrame: (name?: string) => closeFrame(winName, name!),
  }
  return { ...place, ...requests(place) }
}
