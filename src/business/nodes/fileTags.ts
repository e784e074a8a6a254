import type { BizAttachment } from '@/shared/attachments'
import { WORKFLOWS } from '@/shared/modules'
import type { TaskNode } from '@/shared/nodes'

/** Keys that link the files of a task and its comments to the project, whose file list shows them, too. */
export const taskFileTags = (task: TaskNode): Partial<BizAttachment> & Record<string, unknown> => ({
  businessCode: WORKFLOWS,
  businessId: Number(task.businessId),
  newBusinessId: task.workflowId,
  originName: task.workflowName,
  data1: task.workflowConfigId,
  data2: task.workflowConfigName,
  data3: task.workflowId,
  data4: task.workflowName,
  data5: task.workflowLinkId,
  data6: task.linkName,
  data7: Number(task.businessId),
  data8: task.taskContent,
})
