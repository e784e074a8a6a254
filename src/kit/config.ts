/** Build settings: `VITE_…` variables from the environment or an `.env` file. Secret keys have no default here. */
const settings = import.meta.env

/** Request timeout in ms. */
export const REQUEST_TIMEOUT = Number(settings.VITE_TIMEOUT) || 30_000
/** Page size of lists. */
export const PAGE_SIZE = 10
/** Whether this build is an installed package. In a browser the app updates itself. */
export const IS_PACKAGE = !!settings.VITE_PACKAGE
/** The app's page in the iOS store, and the address of its Android packages. */
export const APP_STORE_URL = settings.VITE_APP_STORE_URL ?? ''
export const PACKAGE_STORE_URL = settings.VITE_PACKAGE_STORE_URL ?? ''

/** The server's base URL, with a trailing slash. */
export const baseUrl = () => settings.VITE_BASE_URL || `${location.origin}/`

/**
 * Removes leading slashes, because some servers reject a double slash. Paths from the server's configuration start with
 * one.
 */
export const urlOf = (path: string) => baseUrl() + path.replace(/^\/+/, '')

/** Whether a URL belongs to a server of its own origin that needs the session cookie. No other server may get it. */
export function needsCookies(url: string) {
  const { origin } = new URL(baseUrl())
  return origin !== location.origin && new URL(url, location.href).origin === origin
}

/** The object store, by default the server's own. */
export const storeUrl = () => settings.VITE_STORE_URL || `${baseUrl()}store/`

/** The map service that turns coordinates into an address. */
export const mapUrl = () => settings.VITE_MAP_URL || `${baseUrl()}Api/map/address`

/** The public page for shared records. Without one, shared links open the app. */
export const sharePageUrl = () => settings.VITE_SHARE_PAGE_URL || baseUrl()

/** The picture of an approval template; empty if no web server with these pictures is configured. */
export const templateIconUrl = (icon: unknown) =>
  settings.VITE_WEB_URL && icon
    ? `${settings.VITE_WEB_URL}approval/iconImage/${encodeURIComponent(String(icon))}.png`
    : ''

/** The key of the firm whose users may choose any product. */
export const corvalenKey = () => settings.VITE_CORVALEN_KEY
