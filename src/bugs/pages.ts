/*
 * Maps the bug area's page names to page loaders, most of them loaders of the common business
 * pages, so one implementation can serve several names. `BugPages` gives the parameters of each
 * name and is merged into the app's `PageParams`, while `satisfies` checks the table against it
 * without widening the entries' types. The table only refers to loaders: the detail page and the
 * modules behind the new-bug form are imported when their loaders run.
 */
import business from '@/business/pages'
import { recordForm } from '@/business/form/pages'
import { listFrame, listWindow } from '@/business/list/listPages'
import { withProps } from '@/host'
import { BUGS } from '@/shared/modules'
import { commonBusinessData } from '@/shared/modulePaths'
import type { Pages } from '@/kit/pages'
import type { DetailParam } from '@/business/detail/detail'
import type { FormParam } from '@/business/form/recordForm'
import type { Code } from '@/shared/codes'

interface BugPages {
  bug_list_win: undefined
  bug_list_frm: undefined
  /** Links contain only the id. */
  bug_detail_win: Partial<DetailParam> & { id?: Code }
  common_add_new_frm_origin: { id: Code; pageBusinessCode: string }
  bug_chat_frm: DetailParam
  bug_chat_frm_bak: DetailParam
  bug_chat_frm_test: DetailParam
  bug_file_management_common_dtls_frm: DetailParam
  bug_detail_dynamic_frm: DetailParam
  but_detail_relevance_frm: DetailParam
  bug_approval_frm: DetailParam
  bug_detail_frm: FormParam
  bug_add_frm: { id: Code }
}
/**
 * The empty body is enough, because declaration merging adds the inherited names to the shared
 * interface. A name that another area declares with a different type fails to compile.
 */
declare module '@/kit/pages' {
  interface PageParams extends BugPages {}
}

/** Bugs use the common pages, under page names of their own. */
export default {
  bug_list_win: listWindow('bug_list_frm'),
  bug_list_frm: listFrame(BUGS),
  bug_detail_win: () => import('./bug_detail_win.vue'),
  common_add_new_frm_origin: business.common_detail_frm,
  bug_chat_frm: business.common_chat_frm,
  bug_chat_frm_bak: business.common_chat_frm,
  bug_chat_frm_test: business.common_chat_frm,
  bug_file_management_common_dtls_frm: business.common_management_common_dtls_frm,
  bug_detail_dynamic_frm: business.common_detail_dynamic_frm,
  but_detail_relevance_frm: business.common_detail_relevance_frm,
  bug_approval_frm: business.common_approval_frm,

  /** The form for a new bug has this name; the page that shows a bug has the next one. */
  bug_detail_frm: recordForm(async () => {
    // Both modules load in parallel, and the form needs both: if either import fails, the whole
    // setup rejects.
    const [{ byApiName, filesLast }, { contacts }] = await Promise.all([
      import('@/business/form/recordForm'),
      import('@/business/form/contacts'),
    ])
    // The spread has to come first, so that the keys after it replace any of the same name in
    // `byApiName`.
    return {
      ...byApiName,
      code: () => BUGS,
      paths: () => commonBusinessData[BUGS]!,
      order: filesLast,
      button: '确定',
      more: { bugList: contacts },
    }
  }),
  bug_add_frm: withProps(() => import('@/business/detail/PublishedRecord.vue'), { module: BUGS, share: 'buglist' }),
} satisfies Pages<BugPages>
