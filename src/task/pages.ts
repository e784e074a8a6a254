import { listFrame, listWindow } from '@/business/list/pages'
import type { Pages } from '@/host'

export default {
  task_list_win: listWindow('task_list_frm'),
  task_list_frm: listFrame('1011'),
} satisfies Pages
