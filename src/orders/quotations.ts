/** The lists of sent and received quotations, and their filter. */
import { areaPanel, type FilterPanel } from '@/business/filter/filterPanels'
import type { RecordList } from '@/business/list/recordLists'
import { PANEL_DROPS } from '@/business/list/pagedList'
import { listOf } from '@/kit/http'
import type { Code } from '@/shared/codes'
import { OFFER_STATE } from '@/shared/dictionaries'
import { createFields, FIELD_TYPE, type FieldConf } from '@/shared/fieldConf'
import { QUOTATIONS } from '@/shared/modules'
import { PAGE_LIST_TYPE } from '@/shared/recordTypes'

/** The display texts of the states, because lists contain texts instead of keys. */
export const OFFER_NAMES: Record<keyof typeof OFFER_STATE, string> = {
  unsent: '未发送',
  sent: '已发送',
  revoked: '已撤销',
}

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

const field = (formCode: string, fieldName: string, fieldType: string, more: Partial<FieldConf> = {}) =>
  createFields({ fieldCode: formCode, fieldName, fieldType }, more)

interface Creator {
  createUser?: Code
  createUserName?: string
}

export const quotationPanel: FilterPanel = {
  ...areaPanel,
  async load(page) {
    const customers = await listOf(
      page
        .ajaxGet<{ list?: Creator[] }>('Api/customer/queryPage', {
          pageListType: PAGE_LIST_TYPE.all,
          page: 1,
          rows: 100,
        })
        .then((reply) => reply && { ...reply, data: reply.data?.list ?? [] }),
    )
    if (!customers) return
    // A user may have created several customers.
    const creators = new Map(
      customers.flatMap(({ createUser: dicKey, createUserName: dicValue }) =>
        dicKey ? [[String(dicKey), { dicKey, dicValue }]] : [],
      ),
    )
    const states = [
      { dicKey: OFFER_STATE.unsent, dicValue: OFFER_NAMES.unsent },
      { dicKey: OFFER_STATE.sent, dicValue: OFFER_NAMES.sent },
      { dicKey: OFFER_STATE.revoked, dicValue: OFFER_NAMES.revoked },
    ]
    return [
      field('productId', '产品型号', FIELD_TYPE.relation, {
        tableCode: 'productModel',
        apiRest: 'Api/product/queryDropDownList?page=1&rows=100',
      }),
      field('validityTerm', '有效期', FIELD_TYPE.date),
      field('updateTime', '更新时间', FIELD_TYPE.date),
      field('createTime', '创建时间', FIELD_TYPE.date),
      field('createUser', '创建人', FIELD_TYPE.option, {
        dictionaryList: [...creators.values()],
      }),
      field('offerState', '发送状态', FIELD_TYPE.option, { dictionaryList: states }),
      field('customerName', '客户名称', FIELD_TYPE.relation, {
        apiRest: 'Api/ordermanagementPrice/queryDropDownList?page=1&rows=100',
      }),
    ]
  },
}
