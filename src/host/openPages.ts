import { copyData } from './copy'

/** Where a page lives: a window, or a frame of one. Others reach the page by these names. */
export interface OpenPage {
  winName: string
  /** Empty for the window's own page. */
  frameName: string
  page: string
  pageParam: unknown
  /** The element that holds the page; the frame's scrolling happens here. */
  element?: HTMLElement
  listeners: Map<string, Set<Listener>>
  functions: Map<string, PageFunction>
  ended: boolean
  /** Loads the page afresh, as if it had just been opened. */
  reload: () => void
  /** Called once, when the place closes. */
  onEnd: Set<() => void>
  /** Whether the page holds input that is not saved yet. */
  hasUnsavedInput: () => boolean
}

// Payloads and arguments are whatever the sender and the receiver agreed on by name.
// eslint-disable-next-line @typescript-eslint/no-explicit-any
export type Listener = (payload: any) => unknown
// eslint-disable-next-line @typescript-eslint/no-explicit-any
export type PageFunction = (...args: any[]) => unknown

const openPages = new Set<OpenPage>()

export function startPage(page: Pick<OpenPage, 'winName' | 'frameName' | 'page' | 'pageParam' | 'reload'>): OpenPage {
  const started: OpenPage = {
    ...page,
    listeners: new Map(),
    functions: new Map(),
    ended: false,
    onEnd: new Set(),
    hasUnsavedInput: () => false,
  }
  openPages.add(started)
  return started
}

export function endPage(page: OpenPage) {
  if (page.ended) return
  page.ended = true
  openPages.delete(page)
  page.onEnd.forEach((end) => end())
  page.listeners.clear()
  page.functions.clear()
}

export const pagesIn = (winName: string) => [...openPages].filter((page) => page.winName === winName)

/** A failure in one page's listener or function is that page's own: the others are still served. */
function call(fn: PageFunction, args: unknown[]) {
  try {
    const result = fn(...args)
    if (result instanceof Promise) result.catch(reportError)
  } catch (error) {
    reportError(error)
  }
}

/** Every open page that listens hears the event, the sender too, once the sending step has finished. */
export function sendEvent(event: string, payload?: unknown, to: (page: OpenPage) => boolean = () => true) {
  const sent = copyData(payload)
  queueMicrotask(() => {
    for (const page of [...openPages]) {
      if (!to(page)) continue
      for (const listener of [...(page.listeners.get(event) ?? [])]) {
        if (!page.ended) call(listener, [copyData(sent)])
      }
    }
  })
}

/** Runs a function that another page answers by name. A page that is closed or does not know it stays unchanged. */
export function execScript(winName: string, frameName: string | undefined, name: string, ...args: unknown[]) {
  const page = [...openPages].findLast((p) => p.winName === winName && p.frameName === (frameName ?? ''))
  const fn = page?.functions.get(name)
  if (fn) call(fn, copyData(args))
}
