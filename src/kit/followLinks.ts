import { closeFrame, frontWindow, openFrame, type FrameOptions } from '@/host/windows'
import { same } from '@/shared/codes'
import { LINK_TYPE } from '@/shared/messages'
import { leadOf } from './links'
import type { Asker, Page } from './page'
import type { LinkAtParam } from './payloads'
import { getPrefs, getUserId, removePrefs } from './prefs'
import { requests } from './requests'

/**
 * Follows every link that reaches the app: a tapped notice, a call from another app, one that waited for the sign-in, and
 * what pages leave under `linkAtParam`. `rights` settles when the signed-in person's rights are there.
 *
 * A link always opens a window of its own: its name is the page's with a random suffix. The way back leads to whatever the
 * person was at.
 */
export function followLinks(page: Page, rights: () => Promise<unknown>) {
  async function follow(link: LinkAtParam) {
    const isMine = () => !!getUserId() && same(link.userId, getUserId())
    if (!isMine()) return
    await rights()
    const lead = await leadOf({ ...link, id: link.businessIdStr ?? link.id }, overFrontWindow(page))
    if (!lead || !isMine()) return
    // A form of the quick-access sheet that is still open closes alone when it is saved, not with what lies over it.
    removePrefs('fastAdd')
    page.openNamed(lead.page, { ...lead, name: lead.page + Math.random() })
  }

  function appintentBack(link: LinkAtParam | null) {
    const stored = link ?? getPrefs('linkAtParam')
    if (stored) return follow(stored)
  }
  const followOwn = (link: Omit<LinkAtParam, 'userId'>) => follow({ ...link, userId: getUserId() || '' })

  /** What another app has asked for while nobody was signed in. */
  let waiting: LinkAtParam | undefined

  page.answers({ appintentBack })
  page.listen('appintent', ({ appParam }) => {
    if (getUserId()) return appintentBack(appParam)
    waiting = appParam
  })
  page.listen('noticeclicked', ({ extra }) => {
    const query = linkQuery(extra?.extra)
    if (query) return appintentBack(linkFields(query) as unknown as LinkAtParam)
  })
  page.listen('loginSuccessEvent', () => {
    const link = waiting
    waiting = undefined
    // The sign-in page closes whatever lies over the home tabs.
    if (link) page.after(1500, () => appintentBack(link))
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
function overFrontWindow(page: Page): Asker {
  const winName = frontWindow()!.name
  const place = {
    ...page,
    winName,
    openFrame: (name: string, options?: FrameOptions) => openFrame(winName, name, options),
    closeFrame: (name?: string) => closeFrame(winName, name!),
  }
  return { ...place, ...requests(place) }
}
