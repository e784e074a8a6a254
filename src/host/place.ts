import { inject, provide, type InjectionKey } from 'vue'
import { leaveWin } from './backKey'
import { questions, toast } from './dialogs'
import { execScript, sendEvent, type Listener, type PageFunction, type Place } from './places'
import {
  closeFrame,
  closeToWin,
  closeWin,
  goBack,
  holdWin,
  openFrame,
  openWin,
  setFrameAttr,
  setWinAttr,
  type FrameOptions,
  type WindowOptions,
} from './windows'

const placeKey: InjectionKey<Place> = Symbol('place')
export const providePlace = (place: Place) => provide(placeKey, place)

/**
 * What a page does that concerns its place: all of it ends with the page.
 * `P` tells the page parameters, which reach the page as its opener gave them.
 */
export function usePlace<P = Record<string, never>>() {
  const place = inject(placeKey)
  if (!place) throw new Error('A page reaches its place only in its own setup')
  const { winName, frameName } = place

  return {
    winName,
    frameName,
    pageParam: place.pageParam as P,
    /** The scrolling element, once the page is shown. */
    get element() {
      return place.element
    },

    /** Hears an event for as long as the page lives; the answer ends it earlier. */
    listen(event: string, fn: Listener) {
      const listeners = place.listeners.get(event) ?? new Set()
      place.listeners.set(event, listeners.add(fn))
      return () => listeners.delete(fn)
    },
    /** Functions that other pages run here by name. */
    answers(functions: Record<string, PageFunction>) {
      for (const [name, fn] of Object.entries(functions)) place.functions.set(name, fn)
    },
    sendEvent: (event: string, payload?: unknown) => sendEvent(event, payload),
    /** An event that only the pages of this window hear: a list, its window and the panels over it talk among themselves. */
    tellWindow: (event: string, payload?: unknown) =>
      sendEvent(event, payload, (listener) => listener.winName === winName),
    execScript,

    /** A timer that ends with the page. */
    after(ms: number, fn: () => void) {
      const timer = setTimeout(() => {
        place.onEnd.delete(stop)
        fn()
      }, ms)
      const stop = () => clearTimeout(timer)
      place.onEnd.add(stop)
      return stop
    },
    /** Runs when the page closes, unless the answer is called before. */
    onEnd(fn: () => void) {
      place.onEnd.add(fn)
      return () => place.onEnd.delete(fn)
    },
    isOpen: () => !place.ended,

    // A late reply may find the page gone: it opens nothing then, asks nothing and says nothing.
    openWindow: (name: string, options?: WindowOptions) => place.ended || openWin(name, options),
    openFrame: (name: string, options?: FrameOptions) => place.ended || openFrame(winName, name, options),
    // A page that is gone must not close the next one of its name: a late reply may still ask for it.
    closeWin: (name?: string) => (name ? closeWin(name) : place.ended || closeWin(winName)),
    /** Leaves the window as the back key does, once nothing in it objects any more. */
    goBack: () => place.ended || goBack(winName),
    /** Lets the way back from a link know of input that is not saved yet. */
    holdsInput(isChanged: () => boolean) {
      const others = place.holdsInput
      place.holdsInput = () => isChanged() || others()
    },
    /** What the way back in a window's header does. */
    leaveWin: () => place.ended || leaveWin(winName),
    /** The way back out of the window waits until the work is done, or the page gone. */
    async hold<T>(work: Promise<T>) {
      const release = holdWin(winName)
      place.onEnd.add(release)
      try {
        return await work
      } finally {
        place.onEnd.delete(release)
        release()
      }
    },
    closeToWin: (name: string) => place.ended || closeToWin(name),
    closeFrame: (name?: string) => (name ? closeFrame(winName, name) : place.ended || closeFrame(winName, frameName)),
    setFrameAttr: (name: string, attr: Parameters<typeof setFrameAttr>[2]) => setFrameAttr(winName, name, attr),
    setWinAttr: (attr: { slidBackEnabled: boolean }) => setWinAttr(winName, attr),
    reload: () => place.reload(),

    toast(text: string, duration?: number) {
      if (!place.ended) toast(text, duration)
    },
    ...questions(place),
  }
}
