import type { useHostPage } from '@/host'
import type { Messaging } from './names'
import type { PageName } from './pages'

export type HostPage<P = unknown> = ReturnType<typeof useHostPage<P>>
/** The host's interface to a page, restricted to the events and functions of `names.ts` and the pages of `pages.ts`. */
export type TypedHostPage<P = unknown> = Omit<
  HostPage<P>,
  keyof Messaging | 'openWindow' | 'openFrame' | 'closeToWin'
> &
  Messaging & { closeToWin: (name: PageName) => unknown }
