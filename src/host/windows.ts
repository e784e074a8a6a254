import { shallowReactive } from 'vue'
import { copyData } from './copyData'
import { cancelDialogs } from './dialogs'
import { delayRequestsUntilPaint } from './paint'
import { endPage, pagesIn, sendEvent, type OpenPage } from './openPages'
import { discardInput, hasUnsavedInput, lostInput } from './unsavedInput'

export type Motion = 'none' | 'fade' | 'push' | 'rise'

interface OpenOptions {
  /** The page to show, if its name differs from that of the window or frame. */
  page?: string
  pageParam?: unknown
  /** Reload the page if a window or frame of that name is already open. Windows with unsaved input are not reloaded. */
  reload?: boolean
  motion?: Motion
  /** Duration of the animation in ms. */
  duration?: number
}

export interface WindowOptions extends OpenOptions {
  /** Whether a swipe from the left edge closes the window (on by default). */
  slidBackEnabled?: boolean
  /** Called instead of closing the window when the user goes back. */
  back?: () => void
}

export interface FrameOptions extends OpenOptions {
  /** Position within the window, as CSS lengths. By default, a frame covers the whole window. */
  top?: string
  left?: string
  right?: string
  bottom?: string
  width?: string
  height?: string
  /** False for frames that ignore the back key, such as progress overlays. The key then goes to what is below them. */
  takesBackKey?: boolean
}

interface OpenState {
  id: number
  name: string
  page: string
  pageParam: unknown
  /** The number of reloads. A change renders the page again. */
  load: number
  /** The stacking order. The window or frame that was last opened or brought to the front has the highest value. */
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
  /** The requested name, and the parameters as JSON. */
  openedWith: { name: string; param: string }
  slidBackEnabled: boolean
  back?: () => void
  /** Whether another window covers it completely, so that it need not be rendered. */
  covered: boolean
  /** Running work, such as a save. The user cannot leave the window until it has finished. */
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

/** Reloads the page of a window or frame with the same parameters. */
export const reloadPage = (state: OpenState) => {
  state.load++
}

export const findWindow = (name: string) => windows.find((win) => win.name === name && !win.closing)
const findFrame = (winName: string, name: string) =>
  findWindow(winName)?.frames.find((frame) => frame.name === name && !frame.closing)

/** Returns the topmost window, or the topmost one below `above`. */
export const frontWindow = (above?: WindowState) =>
  windows
    .filter((win) => !win.closing && (!above || win.order < above.order))
    .reduce<WindowState | undefined>((top, win) => (top && top.order > win.order ? top : win), undefined)

/** Whether a page is open and no other window covers it. */
export const isInFront = ({ ended, winName }: Pick<OpenPage, 'ended' | 'winName'>) =>
  !ended && (frontWindow()?.name ?? winName) === winName

/**
 * Opens a window, or brings the one with the same name and parameters to the front. A window of that name with other
 * parameters stays open: the new window gets a unique name. With `reload`, any window of that name is reused, unless
 * that would discard input.
 */
export function openWin(name: string, options: WindowOptions = {}) {
  delayRequestsUntilPaint()
  const { page = name, reload, slidBackEnabled = true, back } = options
  const openedWith = { name, param: JSON.stringify(options.pageParam ?? {}) }
  const before = frontWindow()
  const mayReload = (win: WindowState) => !!reload && !lostInput(pagesIn(win.name))
  const open = windows.findLast(
    (win) =>
      !win.closing && win.openedWith.name === name && (win.openedWith.param === openedWith.param || mayReload(win)),
  )
  if (open) {
    if (mayReload(open)) loadPageInto(Object.assign(open, { openedWith }), page, options)
    // The second tap of a double tap must not restart the animation.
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

/** Hides the windows that the topmost one covers. Called after an animation. */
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

/** Closes a window, or calls its `back` function, because the user goes back. */
export function goBack(name: string) {
  const back = findWindow(name)?.back ?? (() => closeWin(name))
  return discardInput(pagesIn(name), back)
}

/** Whether a window below the named one has unsaved input. */
export function hasUnsavedInputBelow(name: string) {
  const top = findWindow(name)
  return windows.some((win) => !win.closing && !!top && win.order < top.order && hasUnsavedInput(pagesIn(win.name)))
}

/** Keeps the user from leaving a window until the returned function is called. */
export function blockBack(name: string) {
  const pending = findWindow(name)?.pendingWork
  const work = Symbol()
  pending?.add(work)
  return () => void pending?.delete(work)
}

/** Closes all windows above the named one. Only the topmost is animated. */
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

const pagesInFrame = (winName: string, name: string) => pagesIn(winName).filter((page) => page.frameName === name)

export function closeFrame(winName: string, name: string) {
  const frame = findFrame(winName, name)
  if (!frame) return
  frame.closing = true
  pagesInFrame(winName, name).forEach(endPage)
}

/**
 * Closes a frame because the user leaves it. Returns false if they decide to stay, and `undefined` if it is not open.
 */
export const leaveFrame = async (winName: string, name: string) =>
  findFrame(winName, name) && discardInput(pagesInFrame(winName, name), () => closeFrame(winName, name))

export function removeFrame(win: WindowState, frame: FrameState) {
  const index = win.frames.indexOf(frame)
  if (index >= 0) win.frames.splice(index, 1)
}

/** Sets the visibility and position of a frame. A hidden frame keeps its state and still receives events. */
export function setFrameAttr(winName: string, name: string, attr: { hidden?: boolean } & FrameState['bounds']) {
  const frame = findFrame(winName, name)
  if (!frame) return
  const { hidden, ...bounds } = attr
  if (hidden !== undefined) frame.hidden = hidden
  frame.bounds = { ...frame.bounds, ...bounds }
}
