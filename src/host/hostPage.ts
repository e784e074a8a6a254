import { inject, provide, type InjectionKey } from 'vue'
import { leaveWin } from './backKey'
import { pageDialogs, toast } from './dialogs'
import { execScript, sendEvent, type Listener, type PageFunction, type OpenPage } from './openPages'
import { discardInput, type UnsavedInput } from './unsavedInput'
import {
  closeFrame,
  closeToWin,
  closeWin,
  goBack,
  blockBack,
  findWindow,
  isInFront,
  leaveFrame,
  openFrame,
  openWin,
  setFrameAttr,
  type FrameOptions,
  type WindowOptions,
} from './windows'

const pageKey: InjectionKey<OpenPage> = Symbol('page')
export const providePage = (page: OpenPage) => provide(pageKey, page)

/**
 * Gives a page access to its window, to other pages and to dialogs. Must be called in the page's `setup`. Listeners,
 * timers and dialogs end with the page. `P` is the type of the page's parameters.
 */
export function useHostPage<P = Record<string, never>>() {
  const page = inject(pageKey)
  if (!page) throw new Error('useHostPage must be called in the setup of a page')
  const { winName, frameName } = page
  const win = findWindow(winName)
  const load = win?.load
  /** False after the window has closed or was reloaded, even if another one has its name by now. */
  const isOwnWindow = () => findWindow(winName) === win && win?.load === load
  /** The user also waits for a covered page while it saves what was entered in the window over it. */
  const isAwaited = () => isInFront(page) || (!page.ended && !!findWindow(winName)?.pendingWork.size)

  return {
    winName,
    frameName,
    pageParam: page.pageParam as P,
    /** The scrolling element, once the page is mounted. */
    get element() {
      return page.element
    },

    /** Listens to an event until the page closes or the returned function is called. */
    listen(event: string, fn: Listener) {
      const listeners = page.listeners.get(event) ?? new Set()
      page.listeners.set(event, listeners.add(fn))
      return () => listeners.delete(fn)
    },
    /** Registers functions that other pages can call by name. */
    answers(functions: Record<string, PageFunction>) {
      for (const [name, fn] of Object.entries(functions)) page.functions.set(name, fn)
    },
    sendEvent: (event: string, payload?: unknown) => sendEvent(event, payload),
    /** Sends an event to the pages of this window only, for example from a panel to its list. */
    sendToWindow: (event: string, payload?: unknown) =>
      isOwnWindow() && sendEvent(event, payload, (listener) => listener.winName === winName),
    execScript: (...[toWindow, ...call]: Parameters<typeof execScript>) =>
      (toWindow !== winName || isOwnWindow()) && execScript(toWindow, ...call),

    /** Starts a timer that is cancelled when the page closes. Returns a function that cancels it earlier. */
    after(ms: number, fn: () => void) {
      const timer = setTimeout(() => {
        page.onEnd.delete(stop)
        fn()
      }, ms)
      const stop = () => clearTimeout(timer)
      page.onEnd.add(stop)
      return stop
    },
    /** Registers a function to call when the page closes. Returns a function that removes it. */
    onEnd(fn: () => void) {
      page.onEnd.add(fn)
      return () => page.onEnd.delete(fn)
    },
    isOpen: () => !page.ended,
    isAwaited,

    // Code that continues after the user has left the page must not open windows or dialogs over something else.
    openWindow: (name: string, options?: WindowOptions) => !isInFront(page) || openWin(name, options),
    openFrame: (name: string, options?: FrameOptions) => page.ended || openFrame(winName, name, options),
    // Nor must it close a new window with the same name.
    closeWin: (name?: string) => (name ? closeWin(name) : page.ended || closeWin(winName)),
    /** Closes the window, or calls its `back` function, without sending the back key to its pages. */
    goBack: () => page.ended || goBack(winName),
    /**
     * Registers a check for unsaved input, so that opening a link does not close the page. If closing would lose the
     * input, the page is not reloaded either, and the user must confirm before leaving.
     */
    trackUnsavedInput: (exists: () => boolean, more?: Omit<UnsavedInput, 'exists'>) =>
      void page.input.push({ exists, ...more }),
    /** Before an action that closes the page: asks the user to confirm if input would be lost. */
    mayDiscardInput: () => discardInput([page]),
    /** Handles the back button in a window's header. */
    leaveWin: () => page.ended || leaveWin(winName),
    /** Keeps the user from leaving the window until the work has finished or the page has closed. */
    async blockBackDuring<T>(work: Promise<T>) {
      const release = blockBack(winName)
      page.onEnd.add(release)
      try {
        return await work
      } finally {
        page.onEnd.delete(release)
        release()
      }
    },
    closeToWin: (name: string) => page.ended || closeToWin(name),
    closeFrame: (name?: string) => (name ? closeFrame(winName, name) : page.ended || closeFrame(winName, frameName)),
    leaveFrame: (name: string) => leaveFrame(winName, name),
    setFrameAttr: (name: string, attr: Parameters<typeof setFrameAttr>[2]) => setFrameAttr(winName, name, attr),
    reload: () => page.reload(),

    toast(text?: string, duration?: number) {
      if (!page.ended) toast(text, duration)
    },
    ...pageDialogs(page, isAwaited),
  }
}
