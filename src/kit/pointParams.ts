import type { WorkflowNode, WorkflowPoint } from '@/shared/nodes'
import { personOf } from './detailParams'

/** What the form is opened with in which people decide about the result of a project's step. */
export function pointParams(node: WorkflowNode, point: WorkflowPoint) {
  const { workflowId, workflowRelId } = node
  const isTask = node.nodeType === 'TASK'
  const person = personOf(isTask ? node.taskExecutor : node.starterId)
  return {
    id: workflowId,
    pid: point.id,
    headerData: { ...person, statusName: isTask ? '执行者' : '发起人' },
    pageTitle: person.userName + (isTask ? `执行的${node.taskContent ?? '任务'}` : `发起的${node.nodeName ?? '审批'}`),
    data: JSON.stringify(
      Object.fromEntries((point.authorities ?? []).map(({ fieldId, authority }) => [fieldId, authority])),
    ),
    target: { data: { workflowRelId, businessId: point.id } },
    currentPoints: point,
  }
}
