import { markRaw, type Component } from 'vue'
import { whenIdle } from './device'

/** What a page shows: a component, and for a page that only fills in a shared block, what it fills in. */
export interface PageCode { default: Component; props?: Record<string, unknown> }

/** The pages of an area: one line a page, name and how it loads. */
export type Pages = Record<string, () => Promise<PageCode>>

/** A page made of a shared block: `fill(() => import('./ListWindow.vue'), { code: '1002' })`. */
export const fill = (block: () => Promise<{ default: Component }>, props: Record<string, unknown>) =>
  async (): Promise<PageCode> => ({ default: (await block()).default, props })

const known: Pages = {}
const loaded = new Map<string, PageCode>()
let others: (() => Promise<Pages>) | undefined

/** Pages known from the start, and those whose list is fetched when the first of them is wanted. */
export function registerPages(first: Pages, rest?: () => Promise<Pages>) {
  Object.assign(known, first)
  others = rest
}

/** The page's code when it has been loaded already: then it can be shown in this very frame. */
export const loadedPage = (name: string) => loaded.get(name)

export async function loadPage(name: string): Promise<PageCode | undefined> {
  if (!known[name] && others) await loadOtherPages()
  // A page whose area is still to be built is stood for by `later`, which says so.
  const code = loaded.get(name) ?? await (known[name] ?? known.later)?.()
  if (code) loaded.set(name, { default: markRaw(code.default), props: code.props })
  return loaded.get(name)
}

export async function loadOtherPages() {
  if (!others) return
  Object.assign(known, await others())
  others = undefined
}

/** Fetches the code of one page after the other while nothing else is going on: later they open at once, even without a line. */
export async function loadAhead() {
  await loadOtherPages()
  for (const name in known) {
    await new Promise<void>(whenIdle)
    await loadPage(name)
  }
}
