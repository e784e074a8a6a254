import { listFrame, listWindow } from '@/business/list/pages'
import type { Pages } from '@/host'

export default {
  customer_list_win: listWindow('1003'),
  customer_list_frm: listFrame('1003'),
  linkman_list_win: listWindow('1013'),
  linkman_list_frm: listFrame('1013'),
  need_list_win: listWindow('1002'),
  need_list_frm: listFrame('1002'),
  product_list_win: listWindow('1007'),
  product_list_frm: listFrame('1007'),
  wiki_list_win: listWindow('1006'),
  wiki_list_frm: listFrame('1006'),
} satisfies Pages
