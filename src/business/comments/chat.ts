import type { Page } from '@/kit/page'
import type { BizAttachment } from '@/shared/attachments'
import type { TaskNode } from '@/shared/nodes'
import { taskFileTags } from '../nodes/fileTags'
import { FROM_DISCUSSION, saveBody, type ChatData } from './comments'
import { draftOf } from './drafts'
import { useMentions } from './mentions'
import { useComment } from './writing'

/**
 * Returns the data that attachments store about the record they belong to. Looks up a task only once; retries after a
 * failure.
 */
function attachmentContext(page: Page, { newTaskId: nodeId, businessCode, businessIdStr }: ChatData) {
  if (!nodeId) return () => ({ businessCode: String(businessCode), businessIdStr })
  let known: Partial<BizAttachment> | undefined
  return async () => {
    if (known) return known
    const reply = await page.ajaxPostForm<TaskNode>('Api/workflow/link/node/get', { nodeId }, { busy: true })
    known = reply?.data && { ...FROM_DISCUSSION, ...taskFileTags(reply.data) }
    return known
  }
}

/**
 * Creates a comment input with mentions for a record. Pages with its discussion reload when the comment has been saved.
 * `sent` runs after the mentioned colleagues have been notified.
 */
export function useChat(page: Page, param: ChatData, focus: (position: number) => void, sent?: () => void) {
  const body = saveBody(param)
  const writing = useComment(page, {
    body,
    about: attachmentContext(page, param),
    uploads: 'server',
    nothing: '请填写内容或上传附件!',
    reload: () => page.sendEvent('chatSendSuccessEvent'),
    async sent(text) {
      await mentions.notifyMentioned(text)
      sent?.()
    },
  })
  const mentions = useMentions(page, param, draftOf(body), focus)
  return writing
}
