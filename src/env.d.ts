interface ImportMetaEnv {
  readonly VITE_BASE_URL?: string
  /** An object store that needs no signed addresses: it receives `PUT <url><name>` and serves the file from the same URL. */
  readonly VITE_STORE_URL?: string
  /**
   * A map service that gets `lon` and `lat` in the query and returns the address as `{ code: 200, data }`. Put an API
   * key into the URL's query.
   */
  readonly VITE_MAP_URL?: string
  readonly VITE_SHARE_PAGE_URL?: string
  /** The web server with the icons of approval templates, with a trailing slash. */
  readonly VITE_WEB_URL?: string
  readonly VITE_TIMEOUT?: string
  readonly VITE_CORVALEN_KEY?: string
  /** Set for builds of an installable package, which offer newer packages to their users. */
  readonly VITE_PACKAGE?: string
  readonly VITE_APP_STORE_URL?: string
  readonly VITE_PACKAGE_STORE_URL?: string
  /** The coupon service of the test pages, and its API key. */
  readonly VITE_COUPON_API_BASE?: string
  readonly VITE_COUPON_APP_KEY?: string
}
