/*
 * Registers the windows and frames for tasks under their names, together with the type of
 * parameter that each one takes. A window is built around the name of its frame, and the frame
 * supplies the content. Components and setups are imported inside functions, so their code is
 * loaded when a page needs it and not with this table.
 */
import { panelPage } from '@/business/filter/pages'
import { listFrame, listWindow } from '@/business/list/listPages'
import { list, picker } from '@/business/pickers/pages'
import { windowOver, windowOverForm } from '@/kit/ui/windowOver'
import { TASKS } from '@/shared/modules'
import type { Pages } from '@/kit/pages'
import type { PanelParam } from '@/business/filter/panelSetups'
import type { Code, NodeId, ProjectId, TaskId, WorkflowId } from '@/shared/codes'
import type { TaskFieldAuthority } from '@/shared/nodes'
import type { Settings } from './fieldSettings'
import type { ParticipantsParam } from './newParticipants'
import type { TaskParam } from './taskDetail'

/**
 * `undefined` marks a page without parameters. A window and its frame have the same parameter
 * type, so change both entries together.
 */
interface TaskPages {
  task_list_win: undefined
  task_list_frm: undefined
  task_mask_filter_list: PanelParam

  project_task_filter_win: undefined
  project_task_filter_frm: undefined

  task_detail_win: TaskParam
  task_detail_frm: TaskParam
  /** `chargeUser`, the project's owner, is not offered. */
  task_member_win: { projectId: ProjectId; taskId: TaskId; chargeUser?: Code }
  task_member_frm: { projectId: ProjectId; taskId: TaskId; chargeUser?: Code }
  task_relation_list_win: { nodeId: NodeId }
  task_relation_list_frm: { nodeId: NodeId }

  /** `detailBusinessTitle` is the initial title of the task. */
  task_fast_add_win: { detailBusinessTitle?: string }
  task_fast_add_frm: { detailBusinessTitle?: string }
  task_add_win: NewTaskParam
  task_add_frm: NewTaskParam
  task_member_add_win: ParticipantsParam
  task_member_add_frm: ParticipantsParam
  task_add_fields_win: SettingsParam
  task_add_fields_frm: SettingsParam
}
/**
 * The title is optional here as in the fast form, but the project, workflow, stage and template
 * must be known before this page opens.
 */
interface NewTaskParam {
  projectId: ProjectId
  workflowId: WorkflowId
  /** The stage's id. */
  workflowLinkId: Code
  templateId: number
  detailBusinessTitle?: string
}
/**
 * `authorities` may be left out, while the state of the two checkboxes is required.
 */
interface SettingsParam {
  projectId: ProjectId
  authorities?: TaskFieldAuthority[]
  saveCheckAll: Settings['checkAll']
}
/**
 * Merges these names into the shared `PageParams`, so that their parameters are known wherever
 * that interface is used. A name that is declared there with another type is a compile error.
 */
declare module '@/kit/pages' {
  interface PageParams extends TaskPages {}
}

/**
 * `satisfies` checks the table against `TaskPages` without widening its type. A page that is added
 * to the interface also needs an entry here.
 */
export default {
  task_list_win: listWindow('task_list_frm'),
  task_list_frm: listFrame(TASKS),
  task_mask_filter_list: panelPage(async () => (await import('./taskPanel')).taskPanel),

  project_task_filter_win: windowOverForm('project_task_filter_frm', { title: '筛选' }),
  project_task_filter_frm: () => import('./project_task_filter_frm.vue'),

  task_detail_win: windowOver('task_detail_frm', { title: '任务详情', action: 'menu' }),
  task_detail_frm: () => import('./task_detail_frm.vue'),
  task_member_win: picker('task_member_frm', { title: '设置参与者', search: '搜索', submits: false }),
  task_member_frm: () => import('./task_member_frm.vue'),
  task_relation_list_win: windowOver('task_relation_list_frm', { title: '关联内容(无)' }),
  task_relation_list_frm: () => import('./task_relation_list_frm.vue'),

  task_fast_add_win: windowOver('task_fast_add_frm', { title: '新增任务' }),
  task_fast_add_frm: () => import('./task_fast_add_frm.vue'),
  task_add_win: windowOver('task_add_frm', { title: '新增任务' }),
  task_add_frm: () => import('./task_add_frm.vue'),
  task_member_add_win: picker('task_member_add_frm', { title: '设置参与者' }),
  task_member_add_frm: list(
    () => import('./newParticipants'),
    ({ newParticipants }) => newParticipants,
  ),
  task_add_fields_win: windowOver('task_add_fields_frm', { title: '字段设置' }),
  task_add_fields_frm: () => import('./task_add_fields_frm.vue'),
} satisfies Pages<TaskPages>
