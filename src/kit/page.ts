import { usePlace } from '@/host'
import type { Talk } from './names'
import { openers } from './openers'
import { requests, type Telling } from './requests'

type HostPlace<P> = ReturnType<typeof usePlace<P>>
/** The host takes any name; pages talk by those of `names.ts`. */
export type Place<P = unknown> = Omit<HostPlace<P>, keyof Talk> & Talk

/**
 * All that a page does with the world around it: windows and frames, events, functions of other pages, questions,
 * requests. Called once in the page's setup; everything it starts ends with the page.
 *
 * `P` tells the page parameters, as the opener gives them; `telling` how the page speaks of what fails.
 */
export function usePage<P = Record<string, never>>(telling?: Telling) {
  const place: Place<P> = usePlace<P>()
  return Object.assign(place, requests(place, telling), openers(place))
}

export type Page<P = unknown> = ReturnType<typeof usePage<P>>
