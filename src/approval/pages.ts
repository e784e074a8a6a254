/**
 * The pages for approvals. A firm defines templates; a user launches an approval from one, and approvers decide on it.
 *
 * - template: the fields to fill in, and the nodes through which an approval passes. Its `configFields` are the
 *   conditions: answers on which the flow depends.
 * - node: a step of the flow with its users: who launches, who decides, who is informed.
 * - record in a form: a field whose value is a record of another module. A link refers to a record and shows some of its
 *   fields. A suite saves one: it creates the record, or changes it, when the approval has passed (some at the launch).
 * - entry: such a record as requests and replies contain it.
 *
 * `launch/` and `decision/` build on `flow/`, this on `form/`, and all on `approval.ts`, which describes what the server
 * sends. `lists/` stands alone.
 *
 * A tap on 提交 sends what `launch/launchBody.ts` returns, with the form's records from `launchEntries.ts` and the users of
 * each node from `flow/chosenUsers.ts`.
 *
 * `decision/useDecision.ts` lists the steps between a tap on 同意 and the decision. The cards of the to-do list have a 同意 of
 * their own: it only asks and sends, unless the approval needs more (`needsApprovalDetail` in `home/todoActions.ts`).
 */
import { panelPage } from '@/business/filter/pages'
import type { PanelParam } from '@/business/filter/panelSetups'
import { list, picker } from '@/business/pickers/pages'
import type { Pages } from '@/kit/pages'
import { windowOver } from '@/kit/ui/windowOver'
import type { ApprovalList } from '@/shared/approvals'
import type { Code } from '@/shared/codes'
import type { ApprovalDetail, ApprovalTemplate } from './approval'
import type { DiscussParam } from './decision/opinion'
import type { ApprovalParam } from './decision/useApproval'
import type { CopyParam, HandParam, NodeParam } from './flow/userPickers'

/** The parameters of the launch window. */
interface LaunchParam {
  /** The template. */
  data: Pick<ApprovalTemplate, 'id' | 'approvalName'>
  /** The project's node that requires the approval. */
  businessId?: Code
  /** "todo_remd": opened from the to-do list. */
  fromPage?: string
  /** "replay": launches an earlier approval again, */
  type?: string
  /** this one, */
  approvalDtlsData?: ApprovalDetail
  /** which is open in this window; the form replaces it. */
  replayWinName?: string
}

const pickers = () => import('./flow/userPickers')
const SEARCH = { search: '搜索' }

interface ApprovalPages {
  approval_index_win: undefined
  approval_index_frm: undefined
  approval_list_win: { type: ApprovalList }
  approval_list_frm: { type: ApprovalList }
  approval_list_filter_mask: PanelParam

  approval_add_win: LaunchParam
  approval_add_frm: LaunchParam
  approval_add_frm_bak: { data: ApprovalTemplate }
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
  approval_index_frm: () => import('./lists/approval_index_frm.vue'),
  approval_list_win: () => import('./lists/approval_list_win.vue'),
  approval_list_frm: () => import('./lists/approval_list_frm.vue'),
  approval_list_filter_mask: panelPage(async () => (await import('./lists/approvalLists')).approvalPanel),

  approval_add_win: () => import('./launch/approval_add_win.vue'),
  approval_add_frm: () => import('./launch/approval_add_frm.vue'),
  approval_add_frm_bak: () => import('./launch/approval_add_frm_bak.vue'),
  approval_detail_win: () => import('./decision/approval_detail_win.vue'),
  approval_detail_frm: () => import('./decision/approval_detail_frm.vue'),
  approval_discuss_win: () => import('./decision/approval_discuss_win.vue'),
  approval_discuss_frm: () => import('./decision/approval_discuss_frm.vue'),
  approval_discuss_sign: () => import('./decision/approval_discuss_sign.vue'),

  approval_member_list_win: picker('approval_member_list_frm', SEARCH),
  approval_member_list_frm: list(pickers, ({ nodeUsers }) => nodeUsers),
  approval_member_role_win: picker('approval_member_role_frm', SEARCH),
  approval_member_role_frm: list(pickers, ({ usersWithRole }) => usersWithRole),
  approval_member_win: picker('approval_member_frm', SEARCH),
  approval_member_frm: list(pickers, ({ usersToNotify }) => usersToNotify),
  approval_trans_member_win: picker('approval_trans_member_frm', { title: '选择用户', ...SEARCH }),
  approval_trans_member_frm: list(pickers, ({ newApprover }) => newApprover),
} satisfies Pages<ApprovalPages>
