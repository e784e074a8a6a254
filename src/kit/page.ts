import { useHostPage } from '@/host'
import { openers } from './openers'
import type { PageName, ParamsOf } from './pages'
import type { TypedHostPage } from './hostPage'
import { requests, type FailureOptions } from './requests'

type Params<P> = P extends PageName ? ParamsOf<P> : P

/**
 * Everything a page does outside itself: windows and frames, events, functions of other pages, dialogs, requests. Call
 * it once in the page's setup; whatever it starts ends with the page.
 *
 * `P` is the page's name, `usePage<'customer_detail_win'>()`, or the parameters that a shared component reads.
 * `failureOptions` sets how failed requests are shown to the user.
 */
export function usePage<P = Record<string, never>>(failureOptions?: FailureOptions) {
  const host = useHostPage<Params<P>>()
  const page: TypedHostPage<Params<P>> = host
  return Object.assign(page, requests(host, failureOptions), openers(host))
}

export type Page<P = unknown> = ReturnType<typeof usePage<P>>

/** The part of a page that sends requests and notifies the user. */
export type Requester = Pick<Page, 'ajaxGet' | 'ajaxPostForm' | 'ajaxPostJson' | 'toast'>
