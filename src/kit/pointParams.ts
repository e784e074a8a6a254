import type { WorkflowNode, WorkflowPoint } from '@/shared/nodes'
import { withBreaks } from '@/shared/text'
import { colleagueOf } from './detailParams'
import type { ParamsOf } from './pages'

/** What the form is opened with in which people decide about the result of a project's step. */
export function pointParams(node: WorkflowNode, point: WorkflowPoint): ParamsOf<'project_form_win'> {
  const isTask = node.nodeType === 'TASK'
  const person = colleagueOf(isTask ? node.taskExecutor : node.starterId)
  return {
    id: node.workflowId,
    pid: point.id,
    headerData: { ...person, statusName: isTask ? '执行者' : '发起人' },
    pageTitle:
      person.userName +
      (isTask ? `执行的${withBreaks(node.taskContent) || '任务'}` : `发起的${node.nodeName ?? '审批'}`),
    data: JSON.stringify(
      Object.fromEntries((point.authorities ?? []).map(({ fieldId, authority }) => [fieldId, authority])),
    ),
    currentPoints: point,
  }
}
