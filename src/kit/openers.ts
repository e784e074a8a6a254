import type { FrameOptions, WindowOptions } from '@/host/windows'
import type { Code } from '@/shared/codes'
import { moduleOf, type BusinessCode, type ShareType } from '@/shared/modules'
import type { Opening, PageName, PageParams, ParamsOf } from './pages'
import type { HostPlace } from './place'

/** A picture in the viewer: its address, or a record that knows where it lies on this phone. */
export type Photo = string | { localFilePath: string }

/** The whole window but its header. */
const BELOW_HEADER: FrameOptions = { top: 'var(--header)' }
/** What stays free of an overlay frame: its window down to this element. */
export const below = (element: Element): FrameOptions => ({
  top: `${element.getBoundingClientRect().bottom - element.closest('.window')!.getBoundingClientRect().top}px`,
})

const CHAT_FOOTER_HEIGHT = 'calc(54px + var(--safe-bottom))'

/** A record as the public page knows it that shows what is shared; the link's query keeps this order. */
export interface ShareParam {
  type: ShareType
  id: Code
  /** The project of a task. */
  taskProjectId?: Code
  /** The title to share; it is no part of the link. */
  desc: string
}

/** The tabs of the home window, as `openHome` takes them. */
export const HOME_TAB = { workbench: 0, projects: 1, approvals: 2, followed: 3 }

/**
 * Opens windows, questions and the panels that every page uses, each always in the same place, with the same motion and
 * parameters. `wname` and `fname` tell a panel whom to answer.
 */
export function openers(place: HostPlace) {
  /** Tells a page who has opened it: a picker answers there. */
  const opener = { wname: place.winName, fname: place.frameName }
  const { openWindow, openFrame: openOverlay } = place

  /** Opens a page in a window. Without parameters it is told only who has opened it. */
  function openWin<P extends PageName>(page: P, ...[options = {}]: Opening<P, WindowOptions>) {
    const { name = page, ...given } = options
    openWindow(name, { pageParam: opener, ...given, page })
  }

  /**
   * Opens a window whose name only the running app knows: from the modules' table, a menu or a link. A page that the app
   * does not have is replaced by `later`.
   */
  const openNamed = (page: string, { name = page, ...given }: WindowOptions & { name?: string }) =>
    openWindow(name, { pageParam: opener, ...given, page })

  /** Lays a page over this window, in the same way. */
  function openFrame<P extends PageName>(page: P, ...[options = {}]: Opening<P, FrameOptions>) {
    const { name = page, ...given } = options
    openOverlay(name, { pageParam: opener, ...given, page })
  }

  /** Back to a home tab, with every window above it closed. */
  function goHome(index: number) {
    place.execScript('root', '', 'openHome', index)
    place.after(20, () => place.closeToWin('root'))
  }

  function closeChatFooter() {
    place.closeFrame('chat_footer')
    place.element?.style.removeProperty('margin-bottom')
  }

  return {
    opener,
    openWin,
    openNamed,
    openFrame,
    /** Asks for a yes. */
    confirmed: async (question: Parameters<HostPlace['confirm']>[0]) =>
      (await place.confirm(question, '取消', '确定')) === '确定',

    /** `word` stands for the module in the server's paths. */
    openFilterListMask: (fname: string, word: string, panel: PageName = 'mask_filter_list') =>
      openFrame(panel, { motion: 'fade', pageParam: { wname: place.winName, fname, word } }),
    openFilterListMaskNew: (pageParam: ParamsOf<'mask_filter_list_new'>) =>
      openFrame('mask_filter_list_new', { reload: true, pageParam }),
    openSearchMask: (fname: string) =>
      openFrame('mask_search_list', { ...BELOW_HEADER, pageParam: { wname: place.winName, fname } }),
    openSelectMask: (data: PageParams['mask_select']['data'], tag?: string) =>
      openFrame('mask_select', { motion: 'fade', pageParam: { ...opener, tag, data } }),
    openShareMask: (data: ShareParam) => openFrame('mask_share', { motion: 'fade', pageParam: { ...opener, data } }),
    /** The choice comes back as the event `selectInput_change` with the same item type. */
    openSelecSearchtWin: (options: PageParams['com_select_win']['options'], itemType: string) =>
      openWin('com_select_win', { pageParam: { ...opener, options, type: 'frame', itemType } }),
    openBusinessList: () =>
      openFrame('home_business_list', { reload: true, pageParam: { closeWinName: place.winName } }),
    openConfirm: (pageParam: ParamsOf<'order_overlay_msk_frm'>) => openFrame('order_overlay_msk_frm', { pageParam }),

    /** The form for a new record, which may begin as a copy, `id`, or belong to another record: a contact to their customer. */
    openAdd(code: BusinessCode, begin?: { id: Code } | { businessCode: string; businessId: Code }) {
      const { add = 'common_add_win', word: type } = moduleOf(code)!
      openNamed(add, { pageParam: { ...opener, type, pageBusinessCode: String(code), ...begin } })
    },

    /** The comment bar at the window's foot; the page above it gives up the room. `left` runs when the back key puts it away. */
    openChatFooter(param: PageParams['chat_footer']['param'], left: () => void = closeChatFooter) {
      place.answers({ leaveChatFooter: left })
      place.element?.style.setProperty('margin-bottom', CHAT_FOOTER_HEIGHT)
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
      // The viewer waits for an empty address without end. An address without a picture makes it say that there is none.
      const images = photos.map((photo) => (typeof photo === 'string' ? photo : photo.localFilePath) || 'data:,')
      openFrame('photo_browser', { motion: 'fade', duration: 200, pageParam: { images, current } })
    },

    goHome,
    /** Takes the focus from the field being written, which closes the keyboard. */
    blurInput: () => (document.activeElement as HTMLElement | null)?.blur(),
  }
}
