import { shallowRef } from 'vue'
import type { Page } from '@/script/page'
import { same } from '@/script/prefs'
import type { ChatData } from './comments'

/** The comment bar at the foot of a page, for one of the things that the page shows. */
export function useChatFooter(page: Page) {
  /** What is being commented on. */
  const about = shallowRef<ChatData>()
  const isAbout = (id: unknown) => same(about.value?.businessId, id)

  function close() {
    about.value = undefined
    page.closeChatFooter()
  }
  function toggle(chat: ChatData) {
    if (isAbout(chat.businessId)) return close()
    about.value = chat
    page.openChatFooter(chat, close)
  }
  return { about, isAbout, toggle, close }
}
