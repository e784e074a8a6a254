import { markRaw, type Component } from 'vue'
import { whenIdle } from './device'

/** What a page shows: a component, and for a page that only fills in a shared block, what it fills in. */
export interface PageCode {
  default: Component
  props?: Props
}

/** The pages of an area: one line a page, name and how it loads. */
export type PageTable = Record<string, () => Promise<PageCode>>

/** Pages whose code comes together. */
export interface PageArea {
  pages: PageTable
  /** Whether the person may open any of them. */
  isAvailable: () => boolean
}

type Props = Record<string, unknown>

/** A page made of a shared block: `fill(() => import('./ListWindow.vue'), { code: DEMANDS })`. What it says may be loaded, too. */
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

/** The page's code when it has been loaded already: then it can be shown in this very frame. */
export const loadedPage = (name: string) => loaded.get(name)

export async function loadPage(name: string): Promise<PageCode | undefined> {
  // A page that the app does not have is stood for by `later`, which says so.
  const code = loaded.get(name) ?? (await (allPages[name] ?? allPages.later)?.())
  if (code) loaded.set(name, { default: markRaw(code.default), props: code.props })
  return loaded.get(name)
}

/**
 * Fetches what the person may open, page after page, in spare time: later it opens at once, even without a line. What fails
 * is fetched when it is opened.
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
