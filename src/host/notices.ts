import { shallowRef } from 'vue'
import { sendEvent } from './openPages'

/** A push notice; its custom fields travel in `extra`. */
export interface Notice {
  title: string
  content: string
  extra?: unknown
}

/** The notice shown as a banner right now. */
export const notice = shallowRef<Notice>()

const BANNER_TIME = 6000
const RETRY = 30_000

let stream: EventSource | undefined
let bannerEnd: ReturnType<typeof setTimeout>
let retry: ReturnType<typeof setTimeout>

function show(arrived?: Notice) {
  clearTimeout(bannerEnd)
  notice.value = arrived
  if (arrived) dismissLater()
}
/** A notice that arrives while nobody looks at the app waits until somebody does. */
function dismissLater() {
  bannerEnd = setTimeout(() => (document.hidden ? dismissLater() : show()), BANNER_TIME)
}

const sendNews = () => sendEvent('newsarrived')

/** Binds this phone to the signed-in user's notices. */
export function bindNotices(address: string) {
  unbindNotices()
  stream = new EventSource(address, { withCredentials: true })
  // The browser takes up a lost stream by itself, but not one that a restarting server has refused.
  stream.onerror = () => {
    if (stream?.readyState === EventSource.CLOSED) retry = setTimeout(bindNotices, RETRY, address)
  }
  // What has happened while the stream was away, nobody tells.
  let isFirst = true
  stream.onopen = () => {
    if (!isFirst) sendNews()
    isFirst = false
  }
  stream.addEventListener('change', sendNews)
  stream.onmessage = ({ data }) => {
    sendNews()
    try {
      show(JSON.parse(data))
    } catch {
      /* a notice that cannot be read is none */
    }
  }
}

export function unbindNotices() {
  clearTimeout(retry)
  stream?.close()
  stream = undefined
  show()
}

/** Puts the banner away. */
export const dismissNotice = () => show()

export function tapNotice() {
  const tapped = notice.value
  show()
  if (tapped) sendEvent('noticeclicked', tapped)
}
