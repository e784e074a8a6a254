import { copyData } from './copy'

/** Where a page lives: a window, or a frame of one. Others reach the page by these names. */
export interface Place {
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
  holdsInput: () => boolean
}

// Payloads and arguments are whatever the sender and the receiver agreed on by name.
// eslint-disable-next-line @typescript-eslint/no-explicit-any
export type Listener = (payload: any) => unknown
// eslint-disable-next-line @typescript-eslint/no-explicit-any
export type PageFunction = (...args: any[]) => unknown

const places = new Set<Place>()

export function startPlace(place: Pick<Place, 'winName' | 'frameName' | 'page' | 'pageParam' | 'reload'>): Place {
  const started: Place = {
    ...place,
    listeners: new Map(),
    functions: new Map(),
    ended: false,
    onEnd: new Set(),
    holdsInput: () => false,
  }
  places.add(started)
  return started
}

export function endPlace(place: Place) {
  if (place.ended) return
  place.ended = true
  places.delete(place)
  place.onEnd.forEach((end) => end())
  place.listeners.clear()
  place.functions.clear()
}

export const placesOf = (winName: string) => [...places].filter((place) => place.winName === winName)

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
export function sendEvent(event: string, payload?: unknown, to: (place: Place) => boolean = () => true) {
  const sent = copyData(payload)
  queueMicrotask(() => {
    for (const place of [...places]) {
      if (!to(place)) continue
      for (const listener of [...(place.listeners.get(event) ?? [])]) {
        if (!place.ended) call(listener, [copyData(sent)])
      }
    }
  })
}

/** Runs a function that another page answers by name. A page that is closed or does not know it stays unchanged. */
export function execScript(winName: string, frameName: string | undefined, name: string, ...args: unknown[]) {
  const place = [...places].findLast((p) => p.winName === winName && p.frameName === (frameName ?? ''))
  const fn = place?.functions.get(name)
  if (fn) call(fn, copyData(args))
}
