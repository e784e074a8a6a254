import { copyData } from './copyData'
import type { UnsavedInput } from './unsavedInput'

/** An open page. Other pages refer to it by the names of its window and frame. */
export interface OpenPage {
  winName: string
  /** Empty for the page of the window itself. */
  frameName: string
  page: string
  pageParam: unknown
  /** The element that contains the page. It scrolls the frame. */
  element?: HTMLElement
  listeners: Map<string, Set<Listener>>
  functions: Map<string, PageFunction>
  ended: boolean
  /** Reloads the page. */
  reload: () => void
  /** Functions to call once, when the page closes. */
  onEnd: Set<() => void>
  input: UnsavedInput[]
}

// The types of payloads and arguments depend on the name of the event or function.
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
    input: [],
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

/** Calls a listener or function and returns its result. Errors are reported and do not affect other pages. */
async function call(fn: PageFunction, args: unknown[]): Promise<unknown> {
  try {
    return await fn(...args)
  } catch (error) {
    reportError(error)
  }
}

/** Sends an event to all open pages, including the sender, after the current code has finished. */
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

/**
 * Calls a function of another page by name and returns its result: `undefined` if the page is not open, closes in the
 * meantime, or has no such function.
 */
export async function execScript(
  winName: string,
  frameName: string | undefined,
  name: string,
  ...args: unknown[]
): Promise<unknown> {
  const page = [...openPages].findLast((p) => p.winName === winName && p.frameName === (frameName ?? ''))
  const fn = page?.functions.get(name)
  if (!page || !fn) return
  let end = () => {}
  const closed = new Promise<void>((resolve) => {
    // A function may close its page before it returns.
    end = () => setTimeout(resolve)
  })
  page.onEnd.add(end)
  const result = await Promise.race([call(fn, copyData(args)), closed])
  page.onEnd.delete(end)
  return result
}
