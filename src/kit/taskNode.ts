import type { NodeId, TaskId } from '@/shared/codes'
import type { PlannedTask, TaskNode } from '@/shared/nodes'
import { MASK } from '@/shared/masks'
import type { Requester } from './page'
import type { PageParams } from './pages'

/**
 * Returns the node of a task by the node's id or, below, by the task's id. Returns `undefined` if the user may not see
 * the task; they have been notified.
 */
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

/** Returns the node, or `undefined` if it is missing or masked by the server; the user has been notified. */
export function visibleTask<N extends PlannedTask>(page: Requester, node?: N) {
  if (node && node.labelColor !== MASK) return node
  page.toast('您没有查看任务的权限')
}

/** The parameters of the task detail window. */
export const taskParams = (node: PlannedTask, newId = node.id): PageParams['task_detail_win'] => ({
  id: node.businessId,
  projectId: node.workflowRelId,
  newId,
  workflowId: node.workflowId,
})
