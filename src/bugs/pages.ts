import { listFrame, listWindow } from '@/business/list/listPages'
import type { Pages } from '@/host'
import { BUGS } from '@/shared/modules'

export default {
  bug_list_win: listWindow('bug_list_frm'),
  bug_list_frm: listFrame(BUGS),
} satisfies Pages
