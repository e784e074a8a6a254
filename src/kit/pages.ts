import type { PageCode } from '@/host'
import type { Opener } from './payloads'

/**
 * The pages of the app, each with the parameters it is opened with; `undefined` for none. Every area adds its own in its
 * `pages.ts`, so a misspelled page or parameter does not compile.
 */
export interface PageParams {
  /** Replaces every page that the app does not have. */
  later: undefined
}

export type PageName = keyof PageParams & string

/** What every page may be opened with: the place that opened it, and the title that a list shows. */
interface FromOpener extends Opener {
  showName?: string
}

type Given<Declared> = Declared extends undefined ? FromOpener : Declared & FromOpener

/** The parameters of a page, or of any of several pages that share a component. */
export type ParamsOf<P extends PageName> = P extends unknown ? Given<PageParams[P]> : never

/** How a page is opened: the parameters may be missing only where none is required. */
export type Opening<P extends PageName, Options> =
  object extends ParamsOf<P>
    ? [options?: Placed<Options> & { pageParam?: ParamsOf<P> }]
    : [options: Placed<Options> & { pageParam: ParamsOf<P> }]
type Placed<Options> = Omit<Options, 'page' | 'pageParam'> & {
  /** The name of the window or frame, when it is not called like its page. */
  name?: string
}

/** Loads a page that is opened with `Params`. */
export interface PageLoader<Params> {
  (): Promise<PageCode>
  /** Only for the compiler: a window must be opened with all that its frame needs. */
  takes?: (params: Params) => void
}
/** Loads a window, which hands its parameters on to this frame. */
export type WindowOver<F extends PageName> = PageLoader<ParamsOf<F>>

/** The table of an area's pages: all that the area declares, and no others. */
export type Pages<Declared> = { [P in keyof Declared]: PageLoader<Given<Declared[P]>> }
