import { listFrame, listWindow } from '@/business/list/pages'
import type { Pages } from '@/host'

export default {
  bug_list_win: listWindow('bug_list_frm'),
  bug_list_frm: listFrame('1005'),
} satisfies Pages
