import { watch } from 'vue'
import type { Page } from '@/kit/page'
import { getUserInfo } from '@/kit/prefs'
import { mentionMessage, type ChatData } from './comments'
import type { Draft } from './drafts'

/** Returns the position of an "@" that was just typed, or -1. */
export function typedAt(text: string, before: string) {
  if (text.split('@').length !== before.split('@').length + 1) return -1
  let common = 0
  while (common < before.length && text[common] === before[common]) common++
  return text.indexOf('@', common)
}

/**
 * Handles mentions in a comment: typing "@" opens the list of colleagues, and the chosen name is inserted. `focus`
 * sets the cursor in the text. `notifyMentioned` notifies the mentioned colleagues after the comment has been sent.
 */
export function useMentions(page: Page, chat: ChatData, draft: Draft, focus: (position: number) => void) {
  const { text } = draft
  /** The position at which to insert the name. Only set while the picker is open, so other answers are ignored. */
  let cursor: number | undefined

  watch(text, (now, before) => {
    const at = cursor === undefined ? typedAt(now, before) : -1
    if (at < 0) return
    cursor = at + 1
    page.blurInput()
    const { accKey, id } = getUserInfo()!
    const param = {
      accKey,
      businessCode: chat.businessCode,
      businessId: chat.atId ?? chat.chatId,
      id: chat.ajaxId ?? id,
    }
    page.openWin('common_at_user_win', {
      reload: true,
      pageParam: {
        pageTitle: '需要@的人',
        ...page.opener,
        queryUrl: 'Api/user/queryUsers',
        param,
      },
    })
  })

  page.listen('selectAtUser', ({ selected }) => {
    if (cursor === undefined) return
    draft.mentioned.push(selected)
    text.value = `${text.value.slice(0, cursor)}${selected.nickname} ${text.value.slice(cursor)}`
    cursor += selected.nickname.length + 1
  })
  page.listen('viewappear', () => {
    if (cursor !== undefined) focus(cursor)
    cursor = undefined
  })

  /** The server does not send these notices by itself, so after a failure the user can try again. */
  async function notifyMentioned(sentText: string) {
    const message = mentionMessage(chat, sentText, draft.mentioned)
    draft.mentioned = []
    if (!message.ids.length) return
    for (;;) {
      const unanswered = { value: false }
      if (await page.save('Api/comment/sendMessage', message, { unanswered, done: '' })) return
      const title = unanswered.value ? '讨论已发送，但提到的人可能没有收到通知' : '讨论已发送，但没能通知提到的人'
      if (!(await page.confirmed({ title }, '再次通知', '关闭'))) return
    }
  }

  return { notifyMentioned }
}
