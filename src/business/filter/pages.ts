/*
 * Registers the filter windows by page name, together with the types of their parameters. The two
 * panels share one component and differ only in the setup passed to it as a property. Components
 * and setups are imported inside functions, so they are loaded when a page needs them; the imports
 * at the top are types and load nothing.
 */
import { withProps } from '@/host'
import type { PanelSetup, PanelParam } from './panelSetups'
import type { DropDownItem } from '@/fields/options'
import type { PageLoader, Pages } from '@/kit/pages'
import type { FixedFilter } from '@/kit/payloads'
import type { FilterField, RegionChoice } from './filterFields'
import type { Question } from './optionSources'

/** Creates a filter panel from the configuration of an area. */
export const panelPage = (panel: () => Promise<PanelSetup>): PageLoader<PanelParam> =>
  withProps(
    () => import('./FilterPanel.vue'),
    async () => ({ panel: await panel() }),
  )

interface FilterPages {
  mask_filter_list_new: SheetParam
  api_select_modal: Question & { list?: DropDownItem[]; activeKeys?: unknown; activeNames?: unknown }
  api_select_address_modal: { item: FilterField; select: { key: RegionChoice; value: RegionChoice } }
  mask_filter_list: PanelParam
  mask_filter_list_record: PanelParam
}
interface SheetParam extends Partial<FixedFilter> {
  businessCode: string
}
/**
 * Merges these pages into the common parameter type, so that code opening them by name gets their
 * parameters checked.
 */
declare module '@/kit/pages' {
  interface PageParams extends FilterPages {}
}

/**
 * `satisfies` checks the loaders against `FilterPages`, so a new page needs an entry in both.
 */
export default {
  mask_filter_list_new: () => import('./mask_filter_list_new.vue'),
  api_select_modal: () => import('./api_select_modal.vue'),
  api_select_address_modal: () => import('./api_select_address_modal.vue'),
  mask_filter_list: panelPage(async () => (await import('./panelSetups')).modulePanel),
  mask_filter_list_record: panelPage(async () => (await import('./panelSetups')).recordPanel),
} satisfies Pages<FilterPages>
