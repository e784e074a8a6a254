import type { PageCode } from '@/host'
import type { Opener } from './payloads'

/**
 * All pages with their parameters; `undefined` for none. Each area adds its own in its `pages.ts`, so a misspelled page
 * or parameter does not compile.
 */
export interface PageParams {
  /** Shown in place of a page that does not exist. */
  later: undefined
}

export type PageName = keyof PageParams & string

/** Parameters that every page accepts: its opener, and the title from a list. */
interface FromOpener extends Opener {
  showName?: string
}

type WithOpener<Declared> = Declared extends undefined ? FromOpener : Declared & FromOpener

/** The parameters of a page, or of any of several pages that share a component. */
export type ParamsOf<P extends PageName> = P extends unknown ? WithOpener<PageParams[P]> : never

/** The arguments for opening a page: parameters are optional only if none is required. */
export type Opening<P extends PageName, Options> =
  object extends ParamsOf<P>
    ? [options?: Placed<Options> & { pageParam?: ParamsOf<P> }]
    : [options: Placed<Options> & { pageParam: ParamsOf<P> }]
type Placed<Options> = Omit<Options, 'page' | 'pageParam'> & {
  /** The name of the window or frame, if it differs from the page's. */
  name?: string
}

/** Loads a page that is opened with `Params`. */
export interface PageLoader<Params> {
  (): Promise<PageCode>
  /** Exists only for type checking: a window must receive all parameters that its frame needs. */
  takes?: (params: Params) => void
}
/** Loads a window that passes its parameters on to this frame. */
export type WindowOver<F extends PageName> = PageLoader<ParamsOf<F>>

/** The page table of an area: exactly the pages that the area declares. */
export type Pages<Declared> = { [P in keyof Declared]: PageLoader<WithOpener<Declared[P]>> }
