import { filterPanel } from '@/business/filter/pages'
import { list, picker } from '@/business/pickers/pages'
import type { Pages } from '@/host'
import { windowOver } from '@/kit/ui/windowOver'

const pickers = () => import('./pickers')
const SEARCH = { search: '搜索' }

export default {
  approval_index_win: windowOver('approval_index_frm', { title: '审批' }),
  approval_index_frm: () => import('./approval_index_frm.vue'),
  approval_list_win: () => import('./approval_list_win.vue'),
  approval_list_frm: () => import('./approval_list_frm.vue'),
  approval_list_filter_mask: filterPanel(async () => (await import('./approvalLists')).approvalPanel),

  approval_add_win: () => import('./approval_add_win.vue'),
  approval_add_frm: () => import('./approval_add_frm.vue'),
  approval_add_frm_bak: () => import('./approval_add_frm_bak.vue'),
  approval_detail_win: () => import('./approval_detail_win.vue'),
  approval_detail_frm: () => import('./approval_detail_frm.vue'),
  approval_discuss_win: () => import('./approval_discuss_win.vue'),
  approval_discuss_frm: () => import('./approval_discuss_frm.vue'),
  approval_discuss_sign: () => import('./approval_discuss_sign.vue'),

  approval_member_list_win: picker('approval_member_list_frm', SEARCH),
  approval_member_list_frm: list(pickers, ({ nodeUsers }) => nodeUsers),
  approval_member_role_win: picker('approval_member_role_frm', SEARCH),
  approval_member_role_frm: list(pickers, ({ nodeUsers }) => nodeUsers),
  approval_member_win: picker('approval_member_frm', SEARCH),
  approval_member_frm: list(pickers, ({ usersToTell }) => usersToTell),
  approval_trans_member_win: picker('approval_trans_member_frm', { title: '选择用户', ...SEARCH }),
  approval_trans_member_frm: list(pickers, ({ successor }) => successor),
} satisfies Pages
