import { inject, provide, type InjectionKey } from 'vue'
import { leaveWin } from './backKey'
import { pageDialogs, toast } from './dialogs'
import { execScript, sendEvent, type Listener, type PageFunction, type OpenPage } from './openPages'
import {
  closeFrame,
  closeToWin,
  closeWin,
  goBack,
  blockBack,
  openFrame,
  openWin,
  setFrameAttr,
  setWinAttr,
  type FrameOptions,
  type WindowOptions,
} from './windows'

const pageKey: InjectionKey<OpenPage> = Symbol('page')
export const providePage = (page: OpenPage) => provide(pageKey, page)

/**
 * What a page does that concerns its place: all of it ends with the page.
 * `P` tells the page parameters, which reach the page as its opener gave them.
 */
export function useHostPage<P = Record<string, never>>() {
  const page = inject(pageKey)
  if (!page) throw new Error('A page reaches its page only in its own setup')
  const { winName, frameName } = page

  return {
    winName,
    frameName,
    pageParam: page.pageParam as P,
    /** The scrolling element, once the page is shown. */
    get element() {
      return page.element
    },

    /** Hears an event for as long as the page lives; the answer ends it earlier. */
    listen(event: string, fn: Listener) {
      const listeners = page.listeners.get(event) ?? new Set()
      page.listeners.set(event, listeners.add(fn))
      return () => listeners.delete(fn)
    },
    /** Functions that other pages run here by name. */
    answers(functions: Record<string, PageFunction>) {
      for (const [name, fn] of Object.entries(functions)) page.functions.set(name, fn)
    },
    sendEvent: (event: string, payload?: unknown) => sendEvent(event, payload),
    /** An event that only the pages of this window hear: a list, its window and the panels over it talk among themselves. */
    sendToWindow: (event: string, payload?: unknown) =>
      sendEvent(event, payload, (listener) => listener.winName === winName),
    execScript,

    /** A timer that ends with the page. */
    after(ms: number, fn: () => void) {
      const timer = setTimeout(() => {
        page.onEnd.delete(stop)
        fn()
      }, ms)
      const stop = () => clearTimeout(timer)
      page.onEnd.add(stop)
      return stop
    },
    /** Runs when the page closes, unless the answer is called before. */
    onEnd(fn: () => void) {
      page.onEnd.add(fn)
      return () => page.onEnd.delete(fn)
    },
    isOpen: () => !page.ended,

    // A late reply may find the page gone: it opens nothing then, asks nothing and says nothing.
    openWindow: (name: string, options?: WindowOptions) => page.ended || openWin(name, options),
    openFrame: (name: string, options?: FrameOptions) => page.ended || openFrame(winName, name, options),
    // A page that is gone must not close the next one of its name: a late reply may still ask for it.
    closeWin: (name?: string) => (name ? closeWin(name) : page.ended || closeWin(winName)),
    /** Leaves the window as the back key does, once nothing in it objects any more. */
    goBack: () => page.ended || goBack(winName),
    /** Lets the way back from a link know of input that is not saved yet. */
    trackUnsavedInput(isChanged: () => boolean) {
      const others = page.hasUnsavedInput
      page.hasUnsavedInput = () => isChanged() || others()
    },
    /** What the way back in a window's header does. */
    leaveWin: () => page.ended || leaveWin(winName),
    /** The way back out of the window waits until the work is done, or the page gone. */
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
    setFrameAttr: (name: string, attr: Parameters<typeof setFrameAttr>[2]) => setFrameAttr(winName, name, attr),
    setWinAttr: (attr: { slidBackEnabled: boolean }) => setWinAttr(winName, attr),
    reload: () => page.reload(),

    toast(text: string, duration?: number) {
      if (!page.ended) toast(text, duration)
    },
    ...pageDialogs(page),
  }
}
