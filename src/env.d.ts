interface ImportMetaEnv {
  readonly VITE_BASE_URL?: string
  readonly VITE_STORE_URL?: string
  /** A map service: gets `lon` and `lat` in the query and answers the address there as `{ code: 200, data }`. A key belongs into its query. */
  readonly VITE_MAP_URL?: string
  readonly VITE_SHARE_PAGE_URL?: string
  readonly VITE_TIMEOUT?: string
  readonly VITE_CORVALEN_KEY?: string
  /** Set for a build that goes into an installable package: it offers newer packages. */
  readonly VITE_PACKAGE?: string
  readonly VITE_APP_STORE_URL?: string
  readonly VITE_PACKAGE_STORE_URL?: string
  /** The coupon service of the test pages, and the key that it has issued. */
  readonly VITE_COUPON_API_BASE?: string
  readonly VITE_COUPON_APP_KEY?: string
}
