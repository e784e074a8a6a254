import type { NodeId, TaskId } from '@/shared/codes'
import type { PlannedTask, TaskNode } from '@/shared/nodes'
import { MASK } from '@/shared/text'
import type { Requester } from './page'
import type { PageParams } from './pages'

/** A task's node in its project, by the node's id or by the task's own, unless the person may not see the task. */
export const taskNode = (page: Requester, nodeId: NodeId) => shown(page, 'get', { nodeId })
export const nodeOfTask = (page: Requester, businessId: TaskId) => shown(page, 'getByBusinessId', { businessId })

async function shown(page: Requester, operation: string, fields: object) {
  const reply = await page.ajaxPostForm<TaskNode | undefined>(
    `Api/workflow/link/node/${operation}`,
    { ...fields },
    { busy: true },
  )
  return reply && visibleTask(page, reply.data)
}

/** Nothing when the server has masked the task, or there is none: the person has been told. */
export function visibleTask<N extends PlannedTask>(page: Requester, node?: N) {
  if (node && node.labelColor !== MASK) return node
  page.toast('您没有查看任务的权限')
}

/** What the task detail is opened with. */
export const taskParams = (node: PlannedTask, newId = node.id): PageParams['task_detail_win'] => ({
  id: node.businessId,
  projectId: node.workflowRelId,
  newId,
  workflowId: node.workflowId,
})
