/** Projects with their plans, tasks and members. */
import type { BizAttachment } from '@/shared/attachments'
import { DECISION } from '@/shared/approvals'
import { same, type Code, type NodeId, type ProjectId, type TaskId, type WorkflowId } from '@/shared/codes'
import { PROJECT_STATE, type TaskNode, type WorkflowNode } from '@/shared/nodes'
import type { ProjectMember } from '@/shared/people'
import { contains, findNew, hasFiles, lookup, onceOnly, type Ask, type Lookups, type Row } from './lookup'

/**
 * The parts of a project's plan that the answers below are read from. The parts are optional, so
 * each reader has a default or a `?.` for a missing one.
 */
interface Plan extends Row {
  workflowState?: Code
  formData?: { data?: Row }
  /** `value2` is the id of a linked record, whose title is in `formData`. */
  fields?: { configFieldId?: Code; value2?: unknown }[]
  links?: { linkName?: string; nodes?: WorkflowNode[] }[]
}
/**
 * `undefined` means that the server refuses to show the project. Callers must handle that before
 * they read the form or the stages.
 */
const planOf = (ask: Ask, id: WorkflowId | ProjectId) => ask.json<Plan>('Api/workflow/get', { id, taskParam: null })
const nodeOf = (ask: Ask, nodeId: NodeId) => ask.form<TaskNode>('Api/workflow/link/node/get', { nodeId })
const taskOf = (ask: Ask, businessId: TaskId) =>
  ask.form<TaskNode>('Api/workflow/link/node/getByBusinessId', { businessId })

/** Whether the form of a project holds these answers. */
function answers({ formData, fields = [] }: Plan, data: Row) {
  // Maps each field to its linked record, because a page sends the id of that record while
  // `formData` holds its title. A field { configFieldId: 7, value2: 31 } gives { 7: 31 }, so a
  // sent { 7: "31" } is found here although the form's data has a text under 7.
  const ids = Object.fromEntries(fields.map(({ configFieldId, value2 }) => [configFieldId, value2]))
  return Object.entries(data).every(
    ([key, value]) => contains(formData?.data, { [key]: value }) || contains(ids, { [key]: value }),
  )
}

/** A decision on an approval point. `id` is the project's: pages know it, but it is not always sent. */
interface PointSent {
  pointId: Code
  id?: WorkflowId | ProjectId
  /** The form that is saved with the decision. */
  data?: Row
}
/**
 * Returns the users of the point only if the project can be read and its form holds the answers
 * sent with the decision. Otherwise the list is empty, and the callers' `some` turns that into
 * false. A decision without a form passes the check, since `every` is true for no answers.
 */
async function usersOfPoint(ask: Ask, { id, pointId, data = {} }: PointSent) {
  const project = id && (await planOf(ask, id))
  if (!project || !answers(project, data)) return []
  // Flattens stages to nodes and nodes to points, because the request names the point but not the
  // stage or node it belongs to.
  const points = project.links?.flatMap(({ nodes = [] }) => nodes).flatMap(({ points = [] }) => points)
  return points?.find((point) => same(point.id, pointId))?.pointUsers ?? []
}
/**
 * Both the user and the status must match in the same entry: a point can have several users, and a
 * colleague's decision says nothing about this one.
 */
const decision = (done: string, status: Code) =>
  onceOnly<PointSent>(done, async (sent, ask) =>
    (await usersOfPoint(ask, sent)).some((user) => same(user.userId, ask.userId) && same(user.status, status)),
  )

interface Participation {
  projectId: ProjectId
  taskId: TaskId
  participator: Code
  participatorRole: Code
}
/**
 * The two ids go into the path. Whatever else is sent must match one single row, so the same
 * person in another role does not count.
 */
const participates = async ({ projectId, taskId, ...user }: Participation, ask: Ask) =>
  !!(await ask.get<Row[]>(`Api/projectTask/${projectId}/${taskId}/queryTaskParticipator`))?.some((one) =>
    contains(one, { ...user }),
  )
const membersOf = (ask: Ask, id: ProjectId) => ask.get<ProjectMember[]>('Api/project/queryParticipator', { id })

const POINT = 'Api/workflow/link/node/point'
/**
 * One entry serves the paths with and without form data, because `usersOfPoint` compares the form
 * only where `data` was sent.
 */
const agreement = decision('已同意', DECISION.agreed)
const refusal = decision('已拒绝', DECISION.refused)

/**
 * Entries made with `onceOnly` are also asked when the server refuses the change, so finishing a
 * task that is finished already counts as a success. For those made with `lookup` a refusal stays
 * a refusal. None of these paths contains an id, so `lookupOf` finds them by their exact name.
 */
export const projectLookups: Lookups = {
  'Api/workflow/save': lookup<{ id: WorkflowId }>('新增成功', async ({ id }, ask) => !!(await planOf(ask, id))),
  /** Changes the form, the name, or starts the project. */
  'Api/workflow/update': lookup<{ id: WorkflowId; startDate?: string; data?: Row; workflowName?: string }>(
    '修改成功',
    async ({ id, startDate, data = {}, workflowName }, ask) => {
      const project = await planOf(ask, id)
      // A start is judged by the project's state alone; the other fields are not compared in that
      // case.
      if (startDate) return !!project && !same(project.workflowState, PROJECT_STATE.notStarted)
      return !!project && answers(project, data) && (!workflowName || contains(project, { workflowName }))
    },
  ),
  /** Several stages may have the same name. `namesakes` is their number before: pages know it, but do not send it. */
  'Api/workflow/link/add': lookup<{ workflowId: WorkflowId; linkName: string; namesakes: number }>(
    '新增成功',
    async ({ workflowId, linkName, namesakes }, ask) => {
      // With two stages of this name before, a third makes 3 > 2 and the answer true; still two
      // makes it false. If the plan cannot be read, `links` is `undefined` and the question stays
      // open.
      const links = (await planOf(ask, workflowId))?.links
      return links && links.filter((link) => link.linkName === linkName).length > namesakes
    },
  ),

  'Api/workflow/link/node/newTaskNode': lookup<{ taskContent: string }>('新增成功', async ({ taskContent }, ask) => {
    // The search only narrows the list to ten rows. `findNew` then decides by the exact content,
    // the creator and the time.
    const query = { page: 1, rows: 10, seachkey: taskContent }
    return findNew(await ask.rows('json', 'Api/workflow/link/node/', query), ask, { taskContent })
  }),
  'Api/workflow/link/node/start': onceOnly<{ nodeId: NodeId }>(
    '任务已开始',
    async ({ nodeId }, ask) => (await nodeOf(ask, nodeId))?.nodeState !== 'WAITING',
  ),
  'Api/workflow/link/node/finishTaskNode': onceOnly<{ nodeId: NodeId }>(
    '任务已完成',
    async ({ nodeId }, ask) => (await nodeOf(ask, nodeId))?.nodeState === 'FINISH',
  ),
  'Api/workflow/link/node/deleteTaskNode': onceOnly<{ nodeId: NodeId }>(
    '删除成功',
    async ({ nodeId }, ask) => !(await nodeOf(ask, nodeId)),
  ),
  'Api/workflow/link/node/changeTaskNodeWithAdventure': lookup<{ id: NodeId; startDate?: string; endDate?: string }>(
    '修改成功',
    async ({ id, startDate, endDate }, ask) => {
      // A start date takes precedence: the end date is compared only if no start date was sent.
      const node = await nodeOf(ask, id)
      // The copy also turns a missing node into an empty record, which does not hold the date that
      // was sent.
      return contains({ ...node }, startDate ? { previewStartDate: startDate } : { previewOvertimeDate: endDate })
    },
  ),
  'Api/workflow/link/node/linkNodeWithApprovalInfo': onceOnly<{ approvalInfoId: Code }>(
    '审批已关联项目',
    async ({ approvalInfoId: id }, ask) =>
      !!(await ask.form<{ workflowId?: WorkflowId }>('Api/approval/getApprovalDetails', { id }))?.workflowId,
  ),
  'Api/projectTask/edit': lookup<Row & { id: TaskId; bizAttachmentVoList?: BizAttachment[] }>(
    '修改成功',
    async ({ id, bizAttachmentVoList, ...values }, ask) => {
      const node = await taskOf(ask, id)
      // The order matters: `contains` is false without a task, so `hasFiles` is not reached and
      // the `!` on the node and its task hold.
      return contains(node?.task, values) && hasFiles(node!.task!, bizAttachmentVoList)
    },
  ),
  'Api/projectTask/addTaskParticipator': lookup<Participation>('操作成功', participates),
  'Api/projectTask/removeTaskParticipator': lookup<Participation>(
    '操作成功',
    async (sent, ask) => !(await participates(sent, ask)),
  ),

  [`${POINT}/approval`]: agreement,
  [`${POINT}/approvalWithFormData`]: agreement,
  [`${POINT}/reject`]: refusal,
  [`${POINT}/rejectWithFormData`]: refusal,
  [`${POINT}/turn`]: onceOnly<PointSent & { userId: Code }>('转交成功', async ({ userId, ...sent }, ask) =>
    (await usersOfPoint(ask, sent)).some((user) => same(user.userId, userId)),
  ),

  'Api/project/updateWorkflowParticipator': lookup<{ id: ProjectId; workflowProjectParticipatorList: Row[] }>(
    '保存成功',
    async ({ id, workflowProjectParticipatorList: sent }, ask) => {
      // The request carries the complete list of members. Equal length is needed besides the
      // matches, because a removed member who is still stored would otherwise go unnoticed: two
      // sent and three stored is false.
      const members = await membersOf(ask, id)
      return (
        members?.length === sent.length &&
        sent.every(({ participator, participatorType }) =>
          members.some((member) => contains({ ...member }, { participator, participatorType })),
        )
      )
    },
  ),
  'Api/project/removeParticipator': onceOnly<{ id: ProjectId; projectParticipator: Code }>(
    '移除成功',
    async ({ id, projectParticipator }, ask) =>
      !(await membersOf(ask, id))?.some(({ participator }) => same(participator, projectParticipator)),
  ),
  'Api/workflow/deleteSubWorkflowRel': onceOnly<{ workflowId: WorkflowId; taskId?: TaskId }>(
    '删除成功',
    async ({ workflowId, taskId }, ask) => {
      // The remaining links can only be listed by task. Without one the answer is `undefined`, so
      // the user is told that the result is unknown.
      if (!taskId) return
      const found = await ask.json<{ list?: { id: Code }[] }>('Api/workflow/', { rows: 1000, page: 1, taskId })
      return !found?.list?.some(({ id }) => same(id, workflowId))
    },
  ),
  'Api/bizRelative/delete': onceOnly<
    Record<'mainBusinessCode' | 'mainBusinessId' | 'relativeBusinessCode' | 'relativeBusinessId', Code>
  >('删除成功', async ({ relativeBusinessCode: code, relativeBusinessId: related, ...main }, ask) => {
    // `main` is what remains of the request and serves as the query. The reply groups related
    // records by business code, and a group that is absent counts as one without this record.
    const found = await ask.json<Record<string, { id: Code }[]>>('Api/bizRelative/getAllRelative', main)
    return !found?.[code]?.some(({ id }) => same(id, related))
  }),
  /** Reminders leave no trace that their sender could read. */
  'Api/projectTask/sendUrge': lookup('您已发送催办', () => undefined),
}
