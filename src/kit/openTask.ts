import type { Code } from '@/shared/codes'
import { PROJECTS } from '@/shared/modules'
import type { Page } from './page'
import { getMenuAuthority, noAuthorityToast } from './rights'

/** An approval point, and what may be done there with each field of the project's form. */
interface Point { id: Code; authorities?: { fieldId: Code; authority: string }[] }

/** A node of a project's plan with its approval points. */
export interface PointNode { workflowId: Code; workflowRelId: Code; points?: Point[] }

export interface TaskNode extends PointNode {
  businessId: Code
  previewStartDate?: string
  startDate?: string
  previewOvertimeDate?: string
  endDate?: string
  task: object
  taskExecutor?: Code
  taskContent?: string
  labelColor?: string
}

/** A task's node in its project, unless the person may not see the task. */
export async function taskNode(server: Pick<Page, 'ajaxPostForm' | 'toast'>, nodeId?: Code) {
  const reply = await server.ajaxPostForm<TaskNode | undefined>('Api/workflow/link/node/get', { nodeId }, { busy: true })
  if (!reply) return
  if (reply.data && reply.data.labelColor !== '******') return reply.data
  server.toast('您没有查看任务的权限')
}

/** What the task detail is opened with. */
export const taskParams = (node: TaskNode, newId?: Code) => ({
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
