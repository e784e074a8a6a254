import type { usePlace } from '@/host'
import type { Messaging } from './names'
import type { PageName } from './pages'

export type HostPlace<P = unknown> = ReturnType<typeof usePlace<P>>
/** The host's interface to a page, restricted to the events and functions of `names.ts` and the pages of `pages.ts`. */
export type Place<P = unknown> = Omit<HostPlace<P>, keyof Messaging | 'openWindow' | 'openFrame' | 'closeToWin'> &
  Messaging & { closeToWin: (name: PageName) => unknown }
