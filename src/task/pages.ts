import { listFrame, listWindow } from '@/business/list/pages'
import type { Pages } from '@/host'

export default {
  task_list_win: listWindow('1011'),
  task_list_frm: listFrame('1011'),
} satisfies Pages
