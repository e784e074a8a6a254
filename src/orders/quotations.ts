/** The lists of sent and received quotations, and their filter. */
import { areaPanel, dateFilter, optionFilter, recordFilter, type PanelSetup } from '@/business/filter/panelSetups'
import type { RecordList } from '@/business/list/recordLists'
import { PANEL_DROPS } from '@/business/list/pagedList'
import { pageListOf } from '@/kit/reply'
import type { Code } from '@/shared/codes'
import { OFFER_STATE } from '@/shared/dictionaries'
import { QUOTATIONS } from '@/shared/modules'
import { PAGE_LIST_TYPE } from '@/shared/recordTypes'

/** The display texts of the states, because lists contain texts instead of keys. */
export const OFFER_NAMES: Record<keyof typeof OFFER_STATE, string> = {
  unsent: '未发送',
  sent: '已发送',
  revoked: '已撤销',
}

/**
 * Returns a new object on each call. The received list spreads it and overrides what differs, so a
 * property added here applies to both lists unless it is overridden there.
 */
export const quotationList = (): RecordList => ({
  code: QUOTATIONS,
  apiName: 'ordermanagementShowPrice',
  rows: 'Api/ordermanagementShowPrice/queryListForSupplier',
  kinds: [{ name: '报价单列表' }],
  filterPanel: 'order_mask_filter',
  drops: PANEL_DROPS,
  add: (page) => page.openFrame('order_menu_frm', { reload: true }),
})

/** Quotations from other firms are read-only. */
export const receivedQuotations = (): RecordList => ({
  ...quotationList(),
  rows: 'Api/ordermanagementShowPrice/queryListForTerminal',
  add: undefined,
})

/**
 * Only what the filter reads from a customer: the user who created it.
 */
interface Creator {
  createUser?: Code
  createUserName?: string
}

/**
 * Keeps everything of the area panel except `load`, which supplies the filters of quotations.
 */
export const quotationPanel: PanelSetup = {
  ...areaPanel,
  async load(page) {
    // Asks for a single page of 100 customers, so the creators on offer are those found among
    // them.
    const query = { pageListType: PAGE_LIST_TYPE.all, page: 1, rows: 100 }
    const customers = await pageListOf(page.ajaxGet<{ list?: Creator[] }>('Api/customer/queryPage', query))
    // Without a customer list, `load` returns undefined instead of a partial set of filters. An
    // empty list goes on and merely leaves the creator filter without options.
    if (!customers) return
    // A user may have created several customers.
    const creators = new Map(
      customers.flatMap(({ createUser: dicKey, createUserName: dicValue }) =>
        dicKey ? [[String(dicKey), { dicKey, dicValue }]] : [],
      ),
    )
    // The filter offers the state's key next to its text, whereas the lists themselves contain
    // only texts.
    const states = [
      { dicKey: OFFER_STATE.unsent, dicValue: OFFER_NAMES.unsent },
      { dicKey: OFFER_STATE.sent, dicValue: OFFER_NAMES.sent },
      { dicKey: OFFER_STATE.revoked, dicValue: OFFER_NAMES.revoked },
    ]
    // The creators are distinct by the text of their id, so 7 and '7' give one option, with the
    // name from the last such customer. Customers without a creator add none.
    return [
      recordFilter('productId', '产品型号', 'Api/product/queryDropDownList?page=1&rows=100', {
        tableCode: 'productModel',
      }),
      dateFilter('validityTerm', '有效期'),
      dateFilter('updateTime', '更新时间'),
      dateFilter('createTime', '创建时间'),
      optionFilter('createUser', '创建人', [...creators.values()]),
      optionFilter('offerState', '发送状态', states),
      recordFilter('customerName', '客户名称', 'Api/ordermanagementPrice/queryDropDownList?page=1&rows=100'),
    ]
  },
}
