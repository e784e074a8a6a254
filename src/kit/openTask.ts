import type { Code } from '@/shared/codes'
import { PROJECTS } from '@/shared/modules'
import type { PlannedTask, TaskNode } from '@/shared/nodes'
import type { Page } from './page'
import { getMenuAuthority, noAuthorityToast } from './rights'

/** A task's node in its project, unless the person may not see the task. */
export async function taskNode(server: Pick<Page, 'ajaxPostForm' | 'toast'>, nodeId?: Code) {
  const reply = await server.ajaxPostForm<TaskNode | undefined>('Api/workflow/link/node/get', { nodeId }, { busy: true })
  if (!reply) return
  if (reply.data && reply.data.labelColor !== '******') return reply.data
  server.toast('您没有查看任务的权限')
}

/** What the task detail is opened with. */
export const taskParams = (node: PlannedTask, newId: Code | undefined = node.id) => ({
  id: node.businessId,
  projectId: node.workflowRelId,
  newId,
  startDate: node.previewStartDate || node.startDate,
  endDate: node.previewOvertimeDate || node.endDate,
  workflowId: node.workflowId,
  taskInfo: node.task,
})

/** Opens a task that a list or a search names by its node. */
export async function openTask(page: Page, nodeId: Code) {
  if (!getMenuAuthority(PROJECTS)) return page.toast(noAuthorityToast)
  const node = await taskNode(page, nodeId)
  if (node) page.openWin('task_detail_win', { pageParam: { ...taskParams(node, nodeId), fromWin: 'task_list' } })
}
