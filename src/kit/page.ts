import { usePlace } from '@/host'
import { openers } from './openers'
import type { PageName, ParamsOf } from './pages'
import type { Place } from './place'
import { requests, type FailureOptions } from './requests'

type Given<P> = P extends PageName ? ParamsOf<P> : P

/**
 * All that a page does with the world around it: windows and frames, events, functions of other pages, questions,
 * requests. Called once in the page's setup; everything it starts ends with the page.
 *
 * `P` is the page's name, `usePage<'customer_detail_win'>()`, or the page parameters that a shared component reads;
 * `telling` how the page speaks of what fails.
 */
export function usePage<P = Record<string, never>>(telling?: FailureOptions) {
  const host = usePlace<Given<P>>()
  const place: Place<Given<P>> = host
  return Object.assign(place, requests(host, telling), openers(host))
}

export type Page<P = unknown> = ReturnType<typeof usePage<P>>

/** What asks the server and tells the user. */
export type Requester = Pick<Page, 'ajaxGet' | 'ajaxPostForm' | 'ajaxPostJson' | 'toast'>
