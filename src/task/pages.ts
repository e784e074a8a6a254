import { filterPanel } from '@/business/filter/pages'
import { listFrame, listWindow } from '@/business/list/listPages'
import { list, picker } from '@/business/pickers/pages'
import type { Pages } from '@/host'
import { windowOver, windowOverForm } from '@/kit/ui/windowOver'
import { TASKS } from '@/shared/modules'

export default {
  task_list_win: listWindow('task_list_frm'),
  task_list_frm: listFrame(TASKS),
  task_mask_filter_list: filterPanel(async () => (await import('./filterPanel')).taskPanel),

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
} satisfies Pages
