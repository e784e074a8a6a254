import { shallowRef } from 'vue'
import { sendEvent } from './openPages'

/** A push notice, with custom fields in `extra`. */
export interface Notice {
  title: string
  content: string
  extra?: unknown
}

/** The notice that is currently shown as a banner. */
export const notice = shallowRef<Notice>()

const BANNER_TIME = 6000
const RETRY = 30_000

let stream: EventSource | undefined
let bannerEnd: ReturnType<typeof setTimeout>
let retry: ReturnType<typeof setTimeout>

function show(arrived?: Notice) {
  clearTimeout(bannerEnd)
  notice.value = arrived
  if (arrived) hideLater()
}
/** Keeps the banner until the app has been visible. */
function hideLater() {
  bannerEnd = setTimeout(() => (document.hidden ? hideLater() : show()), BANNER_TIME)
}

const sendNews = () => sendEvent('newsarrived')

/** Subscribes this phone to the current user's notices. */
export function bindNotices(address: string) {
  unbindNotices()
  stream = new EventSource(address, { withCredentials: true })
  // Browsers reconnect after a lost connection, but not if a restarting server has refused the request.
  stream.onerror = () => {
    if (stream?.readyState === EventSource.CLOSED) retry = setTimeout(bindNotices, RETRY, address)
  }
  // Events before the connection are lost. It opens when the phone is idle, so long after the first pages have loaded.
  stream.onopen = sendNews
  stream.addEventListener('change', sendNews)
  stream.onmessage = ({ data }) => {
    sendNews()
    try {
      show(JSON.parse(data))
    } catch {
      /* Unreadable notices are ignored. */
    }
  }
}

export function unbindNotices() {
  clearTimeout(retry)
  stream?.close()
  stream = undefined
  show()
}

/** Hides the banner. */
export const dismissNotice = () => show()

export function tapNotice() {
  const tapped = notice.value
  show()
  if (tapped) sendEvent('noticeclicked', tapped)
}
