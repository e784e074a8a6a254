import { shallowRef } from 'vue'
import { sendEvent } from './places'

/** A push notice; its custom fields travel in `extra`. */
export interface Notice { title: string; content: string; extra?: unknown }

/** The notice shown as a banner right now. */
export const notice = shallowRef<Notice>()

let stream: EventSource | undefined
let bannerEnd: ReturnType<typeof setTimeout>

const show = (arrived?: Notice) => {
  clearTimeout(bannerEnd)
  notice.value = arrived
  if (arrived) bannerEnd = setTimeout(show, 6000)
}

/** Binds this phone to the signed-in user's notices; the browser takes up a lost stream by itself. */
export function bindNotices(address: string) {
  unbindNotices()
  stream = new EventSource(address, { withCredentials: true })
  stream.onmessage = ({ data }) => {
    try {
      show(JSON.parse(data))
    } catch { /* a notice that cannot be read is none */ }
  }
}

export function unbindNotices() {
  stream?.close()
  stream = undefined
  show()
}

export function tapNotice() {
  const tapped = notice.value
  show()
  if (tapped) sendEvent('noticeclicked', tapped)
}
