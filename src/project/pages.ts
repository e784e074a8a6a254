/**
 * The pages for projects. The server's names, which the code uses as well:
 *
 * - workflow: a project with its plan. It has an id of its own; `relId` is the project's.
 * - config: the template of a project.
 * - link: a stage of the plan.
 * - node: a step in a stage: a task, or an approval that a user has to launch (`COMPONENT`).
 * - point: a decision on the result of a node. It is part of the plan, and no approval of `src/approval/`.
 */
import { listWindow } from '@/business/list/listPages'
import { list, picker } from '@/business/pickers/pages'
import { withProps } from '@/host'
import { windowOver, windowOverForm } from '@/kit/ui/windowOver'
import type { ProjectTemplate } from '@/kit/projectTemplates'
import type { Pages } from '@/kit/pages'
import type { Code, ProjectId, WorkflowId } from '@/shared/codes'
import type { WorkflowPoint } from '@/shared/nodes'
import type { PointApproverParam } from './newPointApprover'
import type { Workflow } from './project'
import type { TemplateParam } from './projectList'

interface ProjectPages {
  project_min: undefined
  project_list_win: TemplateParam
  project_list_frm: TemplateParam

  /** Either id is sufficient. */
  project_detail_win: { id?: ProjectId; workflowId?: WorkflowId; workflowName?: string; showParticipator?: boolean }
  project_detail_task_frm: { data: Workflow }
  project_detail_form_frm: { id: WorkflowId; data: Workflow }
  project_detail_participator_frm: BothIds
  project_participator_win: BothIds
  project_participator_frm: BothIds
  project_overview_frm: { id: WorkflowId }
  project_detail_dynamic_frm: { id: WorkflowId }

  project_form_win: DecisionParam & { pageTitle: string }
  project_form_frm: DecisionParam
  project_member_win: PointApproverParam
  project_member_frm: PointApproverParam

  project_fast_add_win: undefined
  project_fast_add_frm: undefined
  project_add_win: NewProjectParam
  project_add_frm: NewProjectParam

  order_add_win: NewProjectParam
  order_add_frm: NewProjectParam
  project_detail_info1_frm: { pageParam: Workflow }
  project_detail_info_win: { pageParam: Workflow }
  project_detail_info_frm: { pageParam: Workflow }
  project_detail_member_frm: { relId: ProjectId }
  /** `id` is the member's. */
  project_member_mask: { id: Code }
  project_mask: { pdata: ProjectTemplate[] }
}
interface BothIds {
  id: WorkflowId
  relId: ProjectId
}
/** An approval point of a project. */
interface DecisionParam {
  id: WorkflowId
  /** The point's id. */
  pid: Code
  /** The rights on the form's fields, as JSON. */
  data: string
  /** The executor of the task, or the creator of the approval. */
  headerData?: { userName: string; portraitUrl?: string; statusName: string }
  /** The point as the opener knows it. */
  currentPoints?: Partial<WorkflowPoint>
}
/** The template of the new project. */
interface NewProjectParam {
  currentWorkflowTempleId: Code
  currentWorkflowTempleName?: string
}
declare module '@/kit/pages' {
  interface PageParams extends ProjectPages {}
}

export default {
  project_min: () => import('./project_min.vue'),
  project_list_win: listWindow('project_list_frm'),
  project_list_frm: withProps(
    () => import('./project_list_frm.vue'),
    async () => ({ listOf: (await import('./projectList')).projectList }),
  ),

  project_detail_win: () => import('./project_detail_win.vue'),
  project_detail_task_frm: () => import('./project_detail_task_frm.vue'),
  project_detail_form_frm: () => import('./project_detail_form_frm.vue'),
  project_detail_participator_frm: () => import('./project_detail_participator_frm.vue'),
  project_participator_win: windowOver('project_participator_frm', { title: '成员管理' }),
  project_participator_frm: () => import('./project_participator_frm.vue'),
  project_overview_frm: () => import('./project_overview_frm.vue'),
  project_detail_dynamic_frm: () => import('./project_detail_dynamic_frm.vue'),

  project_form_win: () => import('./project_form_win.vue'),
  project_form_frm: () => import('./project_form_frm.vue'),
  project_member_win: picker('project_member_frm', { title: '选择人员', search: '搜索' }),
  project_member_frm: list(
    () => import('./newPointApprover'),
    ({ newPointApprover }) => newPointApprover,
  ),

  project_fast_add_win: windowOver('project_fast_add_frm', { title: '新增项目' }),
  project_fast_add_frm: () => import('./project_fast_add_frm.vue'),
  project_add_win: windowOverForm('project_add_frm', { title: '新增项目' }),
  project_add_frm: () => import('./project_add_frm.vue'),

  // Older pages that other systems may still open by name.
  order_add_win: windowOverForm('order_add_frm', { title: '新增订单' }),
  order_add_frm: () => import('./project_add_frm.vue'),
  project_detail_info1_frm: () => import('./project_detail_info1_frm.vue'),
  project_detail_info_win: windowOverForm('project_detail_info_frm', { title: '项目详情' }),
  project_detail_info_frm: () => import('./project_detail_info_frm.vue'),
  project_detail_member_frm: () => import('./project_detail_member_frm.vue'),
  project_member_mask: () => import('./project_member_mask.vue'),
  project_mask: () => import('./project_mask.vue'),
} satisfies Pages<ProjectPages>
