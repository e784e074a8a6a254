import { watch, type Ref } from 'vue'
import type { Page } from '@/kit/page'
import { getUserInfo } from '@/kit/prefs'
import { mentionMessage, type AtUser, type ChatData } from './comments'

/** Where a text has got one "@" more than before; -1 when it has not. */
export function typedAt(text: string, before: string) {
  if (text.split('@').length !== before.split('@').length + 1) return -1
  let same = 0
  while (same < before.length && text[same] === before[same]) same++
  return text.indexOf('@', same)
}

/**
 * Mentions in a comment: a typed "@" asks whom, and the name follows it. `writeOn` puts the cursor back into the text.
 * `tell` tells the people mentioned in a comment that has been sent.
 */
export function useMentions(page: Page, chat: ChatData, text: Ref<string>, writeOn: (position: number) => void) {
  let mentioned: AtUser[] = []
  /** Where writing goes on when the picker is gone. Only until then an answer is meant for this comment. */
  let cursor: number | undefined

  watch(text, (now, before) => {
    const at = cursor === undefined ? typedAt(now, before) : -1
    if (at < 0) return
    cursor = at + 1
    page.blurInput()
    const { accKey, id } = getUserInfo()!
    const param = { accKey, businessCode: chat.businessCode, businessId: chat.chatId, id: chat.ajaxId ?? id }
    page.openWin('common_at_user_win', {
      reload: true, pageParam: { pageTitle: '需要@的人', winName: page.winName, frameName: page.frameName, queryUrl: 'Api/user/queryUsers', param },
    })
  })

  page.listen('selectAtUser', ({ selected }) => {
    if (cursor === undefined) return
    mentioned.push(selected)
    text.value = `${text.value.slice(0, cursor)}${selected.nickname} ${text.value.slice(cursor)}`
    cursor += selected.nickname.length + 1
  })
  page.listen('viewappear', () => {
    if (cursor !== undefined) writeOn(cursor)
    cursor = undefined
  })

  /** False when the people could not be told; they will be with the next comment that names them. */
  async function tell(sentText: string) {
    if (!mentioned.length) return true
    const told = await page.ajaxPostJson('Api/comment/sendMessage', mentionMessage(chat, sentText, mentioned), { busy: true })
    if (told) mentioned = []
    return !!told
  }

  return { tell }
}
