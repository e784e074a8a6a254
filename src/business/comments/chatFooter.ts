import { nextTick, ref, shallowRef } from 'vue'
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

  /** The item whose discussion is loading. */
  const loading = ref<ChatData['businessId']>()
  const isLoading = (id: unknown) => same(loading.value, id)
  async function loadDiscussion(chat: ChatData) {
    loading.value = chat.businessId
    const isChanged = trackChanges()
    const { ret } = await http.get<{ count?: number; list?: Comment[] }>('Api/comment/queryPage', { ...chat })
    // The reply may not contain the newest comment.
    if (isChanged()) return loadDiscussion(chat)
    if (isLoading(chat.businessId)) loading.value = undefined
    // Lists load again when the network returns.
    if (!succeeded(ret)) return reloadPages()
    grown?.(chat.businessId, { commentCnt: ret?.data?.count, commentList: ret?.data?.list })
    if (isAbout(chat.businessId)) show()
  }
  if (grown) page.listen('chatSendSuccessEvent', () => about.value && loadDiscussion(about.value))

  return { about, isAbout, isLoading, toggle, close, show }
}
