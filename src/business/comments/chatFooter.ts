import { nextTick, shallowRef } from 'vue'
import { reloadPages, trackChanges } from '@/kit/changes'
import type { Page } from '@/kit/page'
import { http, succeeded } from '@/kit/http'
import { same } from '@/shared/codes'
import type { ChatData, Comment, Discussion } from './comments'

/**
 * Opens the comment bar for one of several items on a page. The page gives that item the class `discussed`, so that it
 * stays visible above the bar. `grown` receives the item's new discussion. Pages that reload the whole record omit it,
 * and call `show` afterwards.
 */
export function useChatFooter(page: Page, grown?: (id: ChatData['businessId'], discussion: Discussion) => void) {
  /** The item that is being commented on. */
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

  async function loadDiscussion(chat: ChatData) {
    const isChanged = trackChanges()
    const { ret } = await http.get<{ count?: number; list?: Comment[] }>('Api/comment/queryPage', { ...chat })
    // The reply may not contain the newest comment.
    if (isChanged()) return loadDiscussion(chat)
    // Lists load again when the network returns.
    if (!succeeded(ret)) return reloadPages()
    grown?.(chat.businessId, { commentCnt: ret?.data?.count, commentList: ret?.data?.list })
    if (isAbout(chat.businessId)) show()
  }
  if (grown) page.listen('chatSendSuccessEvent', () => about.value && loadDiscussion(about.value))

  return { about, isAbout, toggle, close, show }
}
