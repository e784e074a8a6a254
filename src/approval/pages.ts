import { panelPage } from '@/business/filter/pages'
import { list, picker } from '@/business/pickers/pages'
import { windowOver } from '@/kit/ui/windowOver'
import type { Pages } from '@/kit/pages'
import type { PanelParam } from '@/business/filter/panelSetups'
import type { ApprovalList } from '@/shared/approvals'
import type { Code } from '@/shared/codes'
import type { ApprovalParam } from './decide'
import type { DiscussParam } from './discuss'
import type { LaunchParam } from './launch'
import type { CopyParam, HandParam, NodeParam } from './pickers'
import type { ApprovalConfigDetail } from './records'

const pickers = () => import('./pickers')
const SEARCH = { search: '搜索' }

interface ApprovalPages {
  approval_index_win: undefined
  approval_index_frm: undefined
  approval_list_win: { type: ApprovalList }
  approval_list_frm: { type: ApprovalList }
  approval_list_filter_mask: PanelParam

  approval_add_win: LaunchParam
  approval_add_frm: LaunchParam
  approval_add_frm_bak: { data: ApprovalConfigDetail }
  approval_detail_win: ApprovalParam
  approval_detail_frm: ApprovalParam
  approval_discuss_win: DiscussParam
  approval_discuss_frm: DiscussParam
  approval_discuss_sign: { id: Code }

  /** The users of a node, for choosing among them; read-only with `view`. */
  approval_member_list_win: NodeParam & { pageTitle: string; view?: boolean }
  approval_member_list_frm: NodeParam
  approval_member_role_win: NodeParam & { pageTitle: string }
  approval_member_role_frm: NodeParam
  approval_member_win: CopyParam & { pageTitle: string }
  approval_member_frm: CopyParam
  approval_trans_member_win: HandParam
  approval_trans_member_frm: HandParam
}
declare module '@/kit/pages' {
  interface PageParams extends ApprovalPages {}
}

export default {
  approval_index_win: windowOver('approval_index_frm', { title: '审批' }),
  approval_index_frm: () => import('./approval_index_frm.vue'),
  approval_list_win: () => import('./approval_list_win.vue'),
  approval_list_frm: () => import('./approval_list_frm.vue'),
  approval_list_filter_mask: panelPage(async () => (await import('./approvalLists')).approvalPanel),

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
  approval_member_role_frm: list(pickers, ({ usersWithRole }) => usersWithRole),
  approval_member_win: picker('approval_member_frm', SEARCH),
  approval_member_frm: list(pickers, ({ usersToNotify }) => usersToNotify),
  approval_trans_member_win: picker('approval_trans_member_frm', { title: '选择用户', ...SEARCH }),
  approval_trans_member_frm: list(pickers, ({ newApprover }) => newApprover),
} satisfies Pages<ApprovalPages>
