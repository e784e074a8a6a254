/*
 * Turns a workflow node and one of its points into form parameters, where one person, a task's
 * executor or otherwise the starter, supplies both the header and the title.
 */
import type { WorkflowNode, WorkflowPoint } from '@/shared/nodes'
import { withBreaks } from '@/shared/markup'
import { colleagueOf } from './detailParams'
import type { ParamsOf } from './pages'

/** The parameters of the form in which approvers decide on the result of a project's step. */
export function pointParams(node: WorkflowNode, point: WorkflowPoint): ParamsOf<'project_form_win'> {
  const isTask = node.nodeType === 'TASK'
  const user = colleagueOf(isTask ? node.taskExecutor : node.starterId)
  // `data` is JSON text of authorities by field id: `{}` without any, and the last one wins for a
  // repeated id.
  return {
    id: node.workflowId,
    pid: point.id,
    headerData: { ...user, statusName: isTask ? '执行者' : '发起人' },
    pageTitle:
      user.userName + (isTask ? `执行的${withBreaks(node.taskContent) || '任务'}` : `发起的${node.nodeName ?? '审批'}`),
    data: JSON.stringify(
      Object.fromEntries((point.authorities ?? []).map(({ fieldId, authority }) => [fieldId, authority])),
    ),
    currentPoints: point,
  }
}
