import { fill, type Pages } from '@/host'
import type * as panels from './filterPanels'

const panel = (name: keyof typeof panels) => async () =>
  fill(() => import('./FilterPanel.vue'), { panel: (await import('./filterPanels'))[name] })()

export default {
  mask_filter_list_new: () => import('./mask_filter_list_new.vue'),
  api_select_modal: () => import('./api_select_modal.vue'),
  api_select_address_modal: () => import('./api_select_address_modal.vue'),
  mask_filter_list: panel('modulePanel'),
  mask_filter_list_record: panel('recordPanel'),
} satisfies Pages
