import { markRaw, type Component } from 'vue'
import { whenIdle } from './device'

/** The component of a page, and its props if the page only configures a shared component. */
export interface PageCode {
  default: Component
  props?: Props
}

/** The pages of an area: one line per page, with its name and how it loads. */
export type PageTable = Record<string, () => Promise<PageCode>>

/** The pages of an area, which are preloaded together. */
export interface PageArea {
  pages: PageTable
  /** Whether the current user may open any of them. */
  isAvailable: () => boolean
}

type Props = Record<string, unknown>

/**
 * Defines a page as a shared component with props: `withProps(() => import('./ListWindow.vue'), { code: DEMANDS })`.
 * The props can be loaded, too.
 */
export const withProps =
  (block: () => Promise<{ default: Component }>, props: Props | (() => Promise<Props>)) =>
  async (): Promise<PageCode> => {
    const [code, given] = await Promise.all([block(), typeof props === 'function' ? props() : props])
    return { default: code.default, props: given }
  }

const allPages: PageTable = {}
const areas: PageArea[] = []
const loaded = new Map<string, PageCode>()

export function registerPages(those: PageArea[]) {
  areas.push(...those)
  Object.assign(allPages, ...those.map(({ pages }) => pages))
}

/** Returns the page's code if it is already loaded, so that the page can be rendered immediately. */
export const loadedPage = (name: string) => loaded.get(name)

export async function loadPage(name: string): Promise<PageCode | undefined> {
  // Unknown pages are replaced by `later`, which shows a notice.
  const code = loaded.get(name) ?? (await (allPages[name] ?? allPages.later)?.())
  if (code) loaded.set(name, { default: markRaw(code.default), props: code.props })
  return loaded.get(name)
}

/**
 * Loads the pages that the current user may open, one at a time while the app is idle. They then open faster, and even
 * offline. Pages that fail to load are loaded again when they are opened.
 */
export async function preloadPages() {
  await whenIdle()
  await import('./HostPicker.vue')
  for (const { pages, isAvailable } of areas) {
    for (const name in pages) {
      if (loaded.has(name) || !isAvailable()) continue
      await whenIdle()
      await loadPage(name)
    }
  }
}
