import { nextTick, shallowRef } from 'vue'
import { reloadPages, upToDate } from '@/kit/changes'
import type { Page } from '@/kit/page'
import { http } from '@/kit/http'
import { succeeded } from '@/kit/reply'
import { same } from '@/shared/codes'
import type { ChatData, Comment, Discussion } from './comments'

/**
 * Opens the comment bar for one of several items on a page. The page gives that item the class `discussed`, so that it
 * stays visible above the bar. `reload` shows a new comment: it loads the whole record, or only the item's discussion,
 * see `discussionLoader`.
 */
export function useChatFooter(page: Page, reload: (chat: ChatData) => Promise<unknown>) {
  /** The item that is being commented on. */
  const about = shallowRef<ChatData>()
  const isAbout = (id: unknown) => same(about.value?.businessId, id)
  /** The item whose new comment is loading. */
  const loading = shallowRef<ChatData>()
  const isLoading = (id: unknown) => same(loading.value?.businessId, id)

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

  page.listen('chatSendSuccessEvent', async () => {
    const chat = about.value
    if (!chat) return
    loading.value = chat
    await reload(chat)
    if (loading.value === chat) loading.value = undefined
    if (about.value === chat) show()
  })

  return { about, isAbout, isLoading, toggle, close }
}

/** Loads only the discussion of an item. `grown` receives it. */
export const discussionLoader =
  (grown: (id: ChatData['businessId'], discussion: Discussion) => void) => async (chat: ChatData) => {
    const { ret } = await upToDate(() =>
      http.get<{ count?: number; list?: Comment[] }>('Api/comment/queryPage', { ...chat }),
    )
    // Lists load again when the network returns.
    if (!succeeded(ret)) return reloadPages()
    grown(chat.businessId, { commentCnt: ret?.data?.count, commentList: ret?.data?.list })
  }
