import { fill, type Pages } from '@/host'
import type { FilterPanel } from './filterPanels'

/** A panel over a list, which its area describes. */
export const filterPanel = (panel: () => Promise<FilterPanel>) =>
  fill(
    () => import('./FilterPanel.vue'),
    async () => ({ panel: await panel() }),
  )

export default {
  mask_filter_list_new: () => import('./mask_filter_list_new.vue'),
  api_select_modal: () => import('./api_select_modal.vue'),
  api_select_address_modal: () => import('./api_select_address_modal.vue'),
  mask_filter_list: filterPanel(async () => (await import('./filterPanels')).modulePanel),
  mask_filter_list_record: filterPanel(async () => (await import('./filterPanels')).recordPanel),
} satisfies Pages
