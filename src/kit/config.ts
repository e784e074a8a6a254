import { getUserInfo } from './prefs'

/** Settings of the build: `VITE_…` in the environment or an `.env` file. Keys have no default in the source. */
const settings = import.meta.env

/** How long a request may take, in ms. */
export const REQUEST_TIMEOUT = Number(settings.VITE_TIMEOUT) || 30_000
/** Rows a list asks for at a time. */
export const PAGE_SIZE = 10
/** Whether this build runs as an installed package. In a browser the app updates itself. */
export const IS_PACKAGE = !!settings.VITE_PACKAGE
/** Where the app's iOS page and its Android packages are. */
export const APP_STORE_URL = settings.VITE_APP_STORE_URL ?? ''
export const PACKAGE_STORE_URL = settings.VITE_PACKAGE_STORE_URL ?? ''

/** The server's root address with a closing slash. */
export const baseUrl = () => settings.VITE_BASE_URL || `${location.origin}/`

/** Where the object store takes a file (`PUT <address><name>`) and gives it back. */
export const storeUrl = () => settings.VITE_STORE_URL || `${baseUrl()}store/`

/** What tells the address of a place. */
export const mapUrl = () => settings.VITE_MAP_URL || `${baseUrl()}Api/map/address`

/** The public page that shows a shared record. Without one a link leads into the app. */
export const sharePageUrl = () => settings.VITE_SHARE_PAGE_URL || baseUrl()

/** Whether the signed-in firm is the one that sees every product in the look-ups. */
export const isCorvalen = () => !!settings.VITE_CORVALEN_KEY && getUserInfo()?.accKey === settings.VITE_CORVALEN_KEY
