import { nextTick, shallowRef } from 'vue'
import type { Page } from '@/script/page'
import { same } from '@/script/prefs'
import type { ChatData } from './comments'

/**
 * The comment bar at the foot of a page, for one of the things that the page shows. The page marks that thing with the
 * class `discussed`: it stays in sight above the bar, and `show` brings it back there when it has grown.
 */
export function useChatFooter(page: Page) {
  /** What is being commented on. */
  const about = shallowRef<ChatData>()
  const isAbout = (id: unknown) => same(about.value?.businessId, id)

  async function show() {
    await nextTick()
    page.element?.querySelector('.discussed')?.scrollIntoView({ block: 'nearest', behavior: 'smooth' })
  }
  function close() {
    about.value = undefined
    page.closeChatFooter()
  }
  function toggle(chat: ChatData) {
    if (isAbout(chat.businessId)) return close()
    about.value = chat
    page.openChatFooter(chat, close)
    show()
  }
  return { about, isAbout, toggle, close, show }
}
