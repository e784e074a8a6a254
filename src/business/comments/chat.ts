import { WORKFLOWS } from '@/shared/modules'
import type { Page } from '@/kit/page'
import type { BizAttachment } from '@/shared/attachments'
import { saveBody, type ChatData } from './comments'
import { useMentions } from './mentions'
import { useComment } from './writing'

/** What a task's node tells of the task's place in its project. */
interface TaskNode {
  businessId: number
  workflowConfigId: number
  workflowConfigName: string
  workflowId: number
  workflowName: string
  workflowLinkId: number
  linkName: string
  taskContent: string
}

/** Files of a task's discussion also stand among the files of its project. */
const inProject = (task: TaskNode): Partial<BizAttachment> & Record<string, unknown> => ({
  businessCode: WORKFLOWS,
  businessId: task.businessId,
  data1: task.workflowConfigId,
  data2: task.workflowConfigName,
  data3: task.workflowId,
  data4: task.workflowName,
  data5: task.workflowLinkId,
  data6: task.linkName,
  data7: task.businessId,
  data8: task.taskContent,
  newBusinessId: task.workflowId,
  originName: task.workflowName,
})

/** What attachments say of the thing they are about. A task is looked up once, and again after a failure. */
function attachmentContext(page: Page, { newTaskId: nodeId, businessCode, businessIdStr }: ChatData) {
  if (!nodeId) return () => ({ businessCode: String(businessCode), businessIdStr })
  let known: Partial<BizAttachment> | undefined
  return async () => {
    if (known) return known
    const reply = await page.ajaxPostForm<TaskNode>('Api/workflow/link/node/get', { nodeId }, { busy: true })
    known = reply?.data && inProject(reply.data)
    return known
  }
}

/**
 * A comment on whatever a page shows, with mentions. The pages that show the discussion load it again when it is
 * stored; `sent` hears whether the people mentioned have been told.
 */
export function useChat(page: Page, param: ChatData, writeOn: (position: number) => void, sent?: (told: boolean) => void) {
  const writing = useComment(page, {
    body: saveBody(param),
    about: attachmentContext(page, param),
    uploads: 'server',
    nothing: '请填写内容或上传附件!',
    async sent(text) {
      page.sendEvent('chatSendSuccessEvent')
      const told = await mentions.tell(text)
      sent?.(told)
    },
  })
  const mentions = useMentions(page, param, writing.text, writeOn)
  return writing
}
