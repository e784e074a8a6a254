import { linkFields, linkQuery } from '@/kit/followLinks'
import type { PageEvents } from '@/kit/names'
import type { Page } from '@/kit/page'
import { getUserId } from '@/kit/prefs'
import { same, type Code } from '@/shared/codes'

/**
 * Marks the message of a tapped notice as read. Returns whether there was an unread one. Notices lack the message's id,
 * but both contain the same link.
 */
export async function readMessageOf(page: Page, { extra }: PageEvents['noticeclicked']) {
  const query = linkQuery(extra?.extra)
  if (!query || !same(linkFields(query).userId, getUserId())) return false
  const reply = await page.ajaxPostJson<{ list?: { id: Code; url?: string }[] }>(
    'Api/workBench/queryMessagePage',
    { page: 1, rows: 20, type: '', isRead: '0' },
    { silent: true },
  )
  const message = reply?.data?.list?.find(({ url }) => linkQuery(url) === query)
  return !!message && !!(await page.ajaxPostJson('Api/workBench/updateIsRead', { id: message.id }, { silent: true }))
}
