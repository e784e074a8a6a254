import type { usePlace } from '@/host'
import type { Messaging } from './names'
import type { PageName } from './pages'

export type HostPlace<P = unknown> = ReturnType<typeof usePlace<P>>
/** A page's place in the host, which takes any name; pages talk by those of `names.ts` and open those of `pages.ts`. */
export type Place<P = unknown> = Omit<HostPlace<P>, keyof Messaging | 'openWindow' | 'openFrame' | 'closeToWin'> &
  Messaging & { closeToWin: (name: PageName) => unknown }
