import { shallowReactive } from 'vue'
import { copyData } from './copy'
import { cancelDialogs } from './dialogs'
import { delayRequestsUntilPaint } from './paint'
import { endPage, pagesIn, sendEvent } from './openPages'

export type Motion = 'none' | 'fade' | 'push' | 'rise'

export interface OpenOptions {
  /** The page shown, when it is not called like the window or frame itself. */
  page?: string
  pageParam?: unknown
  /** Load the page afresh when a window or frame of that name is already open. */
  reload?: boolean
  motion?: Motion
  /** Length of the motion in ms. */
  duration?: number
}

export interface WindowOptions extends OpenOptions {
  /** Whether a swipe from the left edge closes the window (on by default). */
  slidBackEnabled?: boolean
  /** Runs in place of closing the window when the user goes back. */
  back?: () => void
}

export interface FrameOptions extends OpenOptions {
  /** Distances from the window's edges, as CSS lengths; a frame covers the whole window by default. */
  top?: string
  left?: string
  right?: string
  bottom?: string
  width?: string
  height?: string
  /** Off for a frame that only covers: the back key goes to what lies below it. */
  takesBackKey?: boolean
}

interface OpenState {
  id: number
  name: string
  page: string
  pageParam: unknown
  /** Counts the loads: a new number builds the page anew. */
  load: number
  /** The later opened or brought forward, the higher. */
  order: number
  motion: Motion
  duration: number
  closing: boolean
}

export interface FrameState extends OpenState {
  bounds: Pick<FrameOptions, 'top' | 'left' | 'right' | 'bottom' | 'width' | 'height'>
  hidden: boolean
  takesBackKey: boolean
}

export interface WindowState extends OpenState {
  frames: FrameState[]
  /** What it was opened for: the name asked for, and the parameters as text. */
  openedWith: { name: string; param: string }
  slidBackEnabled: boolean
  back?: () => void
  /** Another window lies over all of it, so it need not be drawn. */
  covered: boolean
  /** Pieces of work under way that the way back waits for. */
  pendingWork: Set<symbol>
}

export const windows = shallowReactive<WindowState[]>([])
let count = 0

const newState = (name: string, options: OpenOptions, motion: Motion): OpenState => ({
  id: ++count,
  order: count,
  name,
  page: options.page ?? name,
  pageParam: copyData(options.pageParam ?? {}),
  load: 0,
  motion: options.motion ?? motion,
  duration: options.duration ?? 300,
  closing: false,
})

function loadPageInto(state: OpenState, page: string, options: OpenOptions) {
  state.page = page
  state.pageParam = copyData(options.pageParam ?? {})
  state.load++
}

/** Builds the page of a window or frame anew, with the parameters it was opened with. */
export const reloadPage = (state: OpenState) => {
  state.load++
}

export const findWindow = (name: string) => windows.find((win) => win.name === name && !win.closing)
const findFrame = (winName: string, name: string) =>
  findWindow(winName)?.frames.find((frame) => frame.name === name && !frame.closing)

/** The uppermost window, or the uppermost beneath another. */
export const frontWindow = (above?: WindowState) =>
  windows
    .filter((win) => !win.closing && (!above || win.order < above.order))
    .reduce<WindowState | undefined>((top, win) => (top && top.order > win.order ? top : win), undefined)

/**
 * A window of that name that is already open comes forward, unchanged unless a reload is asked for. One that shows
 * something else, another record or another form, stays where it is: the new one stands over it, under a name of its own.
 */
export function openWin(name: string, options: WindowOptions = {}) {
  delayRequestsUntilPaint()
  const { page = name, reload, slidBackEnabled = true, back } = options
  const openedWith = { name, param: JSON.stringify(options.pageParam ?? {}) }
  const before = frontWindow()
  const open = windows.findLast(
    (win) => !win.closing && win.openedWith.name === name && (reload || win.openedWith.param === openedWith.param),
  )
  if (open) {
    if (reload) loadPageInto(Object.assign(open, { openedWith }), page, options)
    // A second tap on what has just opened the window leaves it on its way.
    if (open === before) return
    open.order = ++count
    open.covered = false
  } else {
    const ownName = findWindow(name) ? `${name} ${count}` : name
    windows.push(
      shallowReactive<WindowState>({
        ...newState(ownName, { ...options, page }, 'push'),
        openedWith,
        frames: shallowReactive([]),
        slidBackEnabled,
        back,
        covered: false,
        pendingWork: new Set(),
      }),
    )
  }
  cancelDialogs()
  if (before) sendEvent('viewdisappear', undefined, (page) => page.winName === before.name)
}

/** Called when a window has come to rest: what lies under it need not be drawn any more. */
export function hideCoveredWindows() {
  const front = frontWindow()
  for (const win of windows) win.covered = !!front && !win.closing && win.order < front.order
}

export function closeWin(name: string) {
  const win = findWindow(name)
  if (!win || win.name === 'root') return
  const wasFront = frontWindow() === win
  win.closing = true
  pagesIn(name).forEach(endPage)
  const front = frontWindow()
  if (!wasFront || !front) return
  front.covered = false
  sendEvent('viewappear', undefined, (page) => page.winName === front.name)
}

/** Leaves a window because the user goes back. */
export function goBack(name: string) {
  const win = findWindow(name)
  if (win?.back) win.back()
  else closeWin(name)
}

/** Whether a window beneath the named one holds input that is not saved yet. */
export function hasUnsavedInputBelow(name: string) {
  const top = findWindow(name)
  return windows.some(
    (win) => !win.closing && !!top && win.order < top.order && pagesIn(win.name).some((page) => page.hasUnsavedInput()),
  )
}

/** Keeps people in a window until the answer is called. */
export function blockBack(name: string) {
  const held = findWindow(name)?.pendingWork
  const mine = Symbol()
  held?.add(mine)
  return () => void held?.delete(mine)
}

/** Closes every window above the named one; only the uppermost is seen to go. */
export function closeToWin(name: string) {
  const base = findWindow(name)
  if (!base) return
  const above = windows.filter((win) => !win.closing && win.order > base.order).sort((a, b) => a.order - b.order)
  const last = above.pop()
  for (const win of above) {
    win.motion = 'none'
    closeWin(win.name)
  }
  if (last) closeWin(last.name)
}

export function removeWindow(win: WindowState) {
  const index = windows.indexOf(win)
  if (index >= 0) windows.splice(index, 1)
}

export function openFrame(winName: string, name: string, options: FrameOptions = {}) {
  const win = findWindow(winName)
  if (!win) return
  const { top, left, right, bottom, width, height, takesBackKey = true } = options
  const open = findFrame(winName, name)
  if (open) {
    open.order = ++count
    open.hidden = false
    if (options.reload) loadPageInto(open, options.page ?? name, options)
    return
  }
  win.frames.push(
    shallowReactive<FrameState>({
      ...newState(name, options, 'none'),
      bounds: { top, left, right, bottom, width, height },
      hidden: false,
      takesBackKey,
    }),
  )
}

export function closeFrame(winName: string, name: string) {
  const frame = findFrame(winName, name)
  if (!frame) return
  frame.closing = true
  pagesIn(winName)
    .filter((page) => page.frameName === name)
    .forEach(endPage)
}

export function removeFrame(win: WindowState, frame: FrameState) {
  const index = win.frames.indexOf(frame)
  if (index >= 0) win.frames.splice(index, 1)
}

/** A hidden frame keeps its state and still hears events. */
export function setFrameAttr(winName: string, name: string, attr: { hidden?: boolean } & FrameState['bounds']) {
  const frame = findFrame(winName, name)
  if (!frame) return
  const { hidden, ...bounds } = attr
  if (hidden !== undefined) frame.hidden = hidden
  frame.bounds = { ...frame.bounds, ...bounds }
}

export function setWinAttr(winName: string, attr: { slidBackEnabled: boolean }) {
  const win = findWindow(winName)
  if (win) win.slidBackEnabled = attr.slidBackEnabled
}
