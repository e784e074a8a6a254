import type { FrameOptions, WindowOptions } from '@/host/windows'
import type { Code } from '@/shared/codes'
import { moduleOf, type BusinessCode, type ShareType } from '@/shared/modules'
import type { Opening, PageName, PageParams, ParamsOf } from './pages'
import type { HostPage } from './hostPage'

/** A picture for the viewer: its URL, or a record with its local path. */
type Photo = string | { localFilePath: string }

/** Covers the window except its header. */
const BELOW_HEADER: FrameOptions = { top: 'var(--header)' }
/** Positions an overlay frame below this element. */
export const below = (element: Element): FrameOptions => ({
  top: `${element.getBoundingClientRect().bottom - element.closest('.window')!.getBoundingClientRect().top}px`,
})

const CHAT_FOOTER_HEIGHT = 'calc(54px + var(--safe-bottom))'

/** The query of a shared link, in the order in which the public page expects it. */
export interface ShareParam {
  type: ShareType
  id: Code
  /** The project of a task. */
  taskProjectId?: Code
  /** The title shown when sharing; not part of the link. */
  desc: string
}

/** The indexes of the home tabs for `openHome`. */
export const HOME_TAB = { workbench: 0, projects: 1, approvals: 2, followed: 3 }

/**
 * Opens windows, dialogs and common panels with consistent positions, motions and parameters. Panels answer to the page
 * named by `wname` and `fname`.
 */
export function openers(page: HostPage) {
  /** Identifies this page to the pages it opens, so that pickers can answer it. */
  const opener = { wname: page.winName, fname: page.frameName }
  const { openWindow, openFrame: openOverlay } = page

  /** Opens a page in a window. Its parameters include the opener. */
  function openWin<P extends PageName>(page: P, ...[options = {}]: Opening<P, WindowOptions>) {
    const { name = page, ...given } = options
    openWindow(name, { pageParam: opener, ...given, page })
  }

  /**
   * Opens a window whose name is only known at run time: from the module table, a menu or a link. An unknown page is
   * replaced by `later`.
   */
  const openNamed = (page: string, { name = page, ...given }: WindowOptions & { name?: string }) =>
    openWindow(name, { pageParam: opener, ...given, page })

  /** Opens a page as a frame over this window. Its parameters include the opener. */
  function openFrame<P extends PageName>(page: P, ...[options = {}]: Opening<P, FrameOptions>) {
    const { name = page, ...given } = options
    openOverlay(name, { pageParam: opener, ...given, page })
  }

  /** Closes all windows above the home window and shows one of its tabs. */
  function goHome(index: number) {
    page.execScript('root', '', 'openHome', index)
    page.after(20, () => page.closeToWin('root'))
  }

  function closeChatFooter() {
    page.closeFrame('chat_footer')
    page.element?.style.removeProperty('margin-bottom')
  }

  return {
    opener,
    openWin,
    openNamed,
    openFrame,
    /** Asks the user to confirm with the button `yes`. Returns whether they did. */
    confirmed: async (question: Parameters<HostPage['confirm']>[0], yes = '确定', no = '取消') =>
      (await page.confirm(question, no, yes)) === yes,

    /** `apiName` is the module's name in operation paths. */
    openFilterListMask: (fname: string, apiName: string, panel: PageName = 'mask_filter_list') =>
      openFrame(panel, { motion: 'fade', pageParam: { wname: page.winName, fname, apiName } }),
    openFilterListMaskNew: (pageParam: ParamsOf<'mask_filter_list_new'>) =>
      openFrame('mask_filter_list_new', { reload: true, pageParam }),
    openSearchMask: (fname: string) =>
      openFrame('mask_search_list', { ...BELOW_HEADER, pageParam: { wname: page.winName, fname } }),
    /** `chosen` is the value at which the wheel starts. */
    openSelectMask: (data: PageParams['mask_select']['data'], tag?: string, chosen?: Code) =>
      openFrame('mask_select', { motion: 'fade', pageParam: { ...opener, tag, data, chosen } }),
    openShareMask: (data: ShareParam) => openFrame('mask_share', { motion: 'fade', pageParam: { ...opener, data } }),
    /** The choice arrives as the event `selectInput_change` with the same `itemType`. */
    openSelecSearchtWin: (options: PageParams['com_select_win']['options'], itemType: string) =>
      openWin('com_select_win', { pageParam: { ...opener, options, type: 'frame', itemType } }),
    openBusinessList: () =>
      openFrame('home_business_list', { reload: true, pageParam: { closeWinName: page.winName } }),
    openConfirm: (pageParam: ParamsOf<'order_overlay_msk_frm'>) => openFrame('order_overlay_msk_frm', { pageParam }),

    /**
     * Opens the form for a new record. It can start as a copy (`id`), or belong to another record, for example a
     * contact to their customer.
     */
    openAdd(code: BusinessCode, begin?: { id: Code } | { businessCode: string; businessId: Code }) {
      const { add = 'common_add_win', apiName: type } = moduleOf(code)!
      openNamed(add, { pageParam: { ...opener, type, pageBusinessCode: String(code), ...begin } })
    },

    /**
     * Opens the comment bar at the bottom of the window; the page above shrinks. `left` runs when the back key closes
     * the bar.
     */
    openChatFooter(param: PageParams['chat_footer']['param'], left: () => void = closeChatFooter) {
      page.answers({ leaveChatFooter: left })
      page.element?.style.setProperty('margin-bottom', CHAT_FOOTER_HEIGHT)
      openFrame('chat_footer', {
        top: 'auto',
        height: CHAT_FOOTER_HEIGHT,
        reload: true,
        pageParam: { ...opener, param },
      })
    },
    closeChatFooter,

    openBigPhoto(photos: Photo[], current = 0) {
      if (!photos.length) return
      // The viewer waits forever for an empty URL. A URL without a picture makes it show its error instead.
      const images = photos.map((photo) => (typeof photo === 'string' ? photo : photo.localFilePath) || 'data:,')
      openFrame('photo_browser', { motion: 'fade', duration: 200, pageParam: { images, current } })
    },

    goHome,
    /** Removes the focus from the current input, which closes the keyboard. */
    blurInput: () => (document.activeElement as HTMLElement | null)?.blur(),
  }
}
