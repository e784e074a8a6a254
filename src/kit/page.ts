import { usePlace } from '@/host'
import type { Talk } from './names'
import { openers } from './openers'
import type { PageName, ParamsOf } from './pages'
import { requests, type Telling } from './requests'

export type HostPlace<P = unknown> = ReturnType<typeof usePlace<P>>
/** The host takes any name; pages talk by those of `names.ts` and open those of `pages.ts`. */
export type Place<P = unknown> = Omit<HostPlace<P>, keyof Talk | 'openWindow' | 'openFrame'> & Talk

type Given<P> = P extends PageName ? ParamsOf<P> : P

/**
 * All that a page does with the world around it: windows and frames, events, functions of other pages, questions,
 * requests. Called once in the page's setup; everything it starts ends with the page.
 *
 * `P` is the page's name, `usePage<'customer_detail_win'>()`, or the page parameters that a shared component reads;
 * `telling` how the page speaks of what fails.
 */
export function usePage<P = Record<string, never>>(telling?: Telling) {
  const host = usePlace<Given<P>>()
  const place: Place<Given<P>> = host
  return Object.assign(place, requests(host, telling), openers(host))
}

export type Page<P = unknown> = ReturnType<typeof usePage<P>>
