/*
 * Describes the approval lists and their filters to the list and filter code shared with other
 * modules. The type of list drives both parts: `approvalList` turns it into the title and the
 * `apiName`, and `approvalPanel` uses it to look up the fixed filters in `OFFERED`. The filter by
 * template is the exception, as its options are loaded from the server.
 */
import type { PanelSetup } from '@/business/filter/panelSetups'
import type { RecordList } from '@/business/list/recordLists'
import { APPROVAL_LIST, APPROVAL_STATE, TEMPLATE_IN_USE, type ApprovalList } from '@/shared/approvals'
import type { Code } from '@/shared/codes'
import type { ServerTime } from '@/shared/dates'
import { createFields, FIELD_TYPE } from '@/shared/fieldConf'
import { APPROVALS } from '@/shared/modules'
import type { FlowNode } from '../approval'

/** A template that can be launched. */
export interface ApprovalConfig {
  id: Code
  approvalName?: string
  approvalIcon?: Code
  updateTime?: ServerTime
}

/** An approval in a list. */
export interface ApprovalListItem {
  approvalId: Code
  /** The node through which it concerns the current user. */
  flowId: Code
  userName?: string
  portraitUrl?: string
  approvalName?: string
  workflowName?: string
  startTime?: ServerTime
  fields?: unknown[]
  status?: Code
  statusName?: string
  /** "1": unread. */
  isRead?: Code
  approvalFlows?: Pick<FlowNode, 'id' | 'showFieldsAll' | 'showNewFields'>[]
}

const TITLES = {
  [APPROVAL_LIST.waiting]: '待我审批的',
  [APPROVAL_LIST.decided]: '我已审批的',
  [APPROVAL_LIST.launched]: '我发起的',
  [APPROVAL_LIST.copied]: '抄送我的',
}

/** The filter panel gets the type of list instead of a module's name. */
export const approvalList = ({ type }: { type: ApprovalList }): RecordList => ({
  code: APPROVALS,
  apiName: String(type),
  title: TITLES[type],
  kinds: [{ name: TITLES[type] }],
  filterPanel: 'approval_list_filter_mask',
})

/**
 * Options are pairs of key and label: `['0', '已读']` becomes `{ dicKey: '0', dicValue: '已读' }`.
 */
const choice = (fieldCode: string, fieldName: string, ...options: [string, string][]) =>
  createFields({
    fieldCode,
    fieldName,
    fieldType: FIELD_TYPE.option,
    dictionaryList: options.map(([dicKey, dicValue]) => ({ dicKey, dicValue })),
  })
const STATE = choice(
  'approvalStatus',
  '审批状态',
  [APPROVAL_STATE.approved, '审批完成'],
  [APPROVAL_STATE.ongoing, '审批中'],
)
/**
 * The waiting list has no entry, so `fields` must fall back to an empty list for it.
 */
const OFFERED: Record<string, (typeof STATE)[] | undefined> = {
  [APPROVAL_LIST.decided]: [STATE],
  [APPROVAL_LIST.launched]: [STATE],
  [APPROVAL_LIST.copied]: [choice('isRead', '查看状态', ['0', '已读'], ['1', '未读'])],
}

export const approvalPanel: PanelSetup = {
  async load(page) {
    // All templates are requested as a single page. Nothing fetches a second one, so any beyond
    // 10000 would not be offered.
    const query = { page: 1, rows: 10000, auth: 1, isApprovalList: 1, approvalState: [TEMPLATE_IN_USE] }
    const reply = await page.ajaxPostJson<{ content?: ApprovalConfig[] }>('Api/approval/config/queryPage', query)
    // A falsy reply is passed on as it is, whereas a reply without content still gives the filter,
    // with no options. The name serves as both key and label, so templates of the same name yield
    // equal options, and those without a name are skipped.
    return (
      reply && [
        choice(
          'approvalType',
          '审批类型',
          ...(reply.data?.content ?? []).flatMap(({ approvalName }): [string, string][] =>
            approvalName ? [[approvalName, approvalName]] : [],
          ),
        ),
      ]
    )
  },
  // The fixed filters follow the fields passed in.
  fields: (fields, type) => [...fields, ...(OFFERED[type] ?? [])],
  optionsPath: () => '',
  several: false,
  periods: () => ({}),
  period: Number,
  range: () => '',
}
