/** Approvals and their decisions. */
import { APPROVAL_LIST, APPROVAL_OPERATION, APPROVAL_STATE, DECISION } from '@/shared/approvals'
import { same, type Code } from '@/shared/codes'
import { contains, findNew, lookup, onceOnly, type Ask, type Lookups, type Row } from './lookup'

interface CarriedRecord {
  approvalId: Code
  fieldId: Code
  data: Row
}
interface Approval extends Row {
  id: Code
  status?: Code
  approvalConfigId?: Code
  fields?: { id?: Code; configFieldId?: Code; value?: unknown; valueKey?: unknown }[]
  oldBusinessData?: CarriedRecord[]
  flows?: { id: Code; configFlowId?: Code; userAuthorityList?: { userId: Code; status?: Code }[] }[]
}
const approvalOf = (ask: Ask, id: Code) => ask.form<Approval>('Api/approval/getApprovalDetails', { id })

interface Decided {
  approvalId: Code
  flowId: Code
}
async function usersOf(ask: Ask, { approvalId, flowId }: Decided) {
  const { flows = [] } = (await approvalOf(ask, approvalId)) ?? {}
  return flows.find(({ id }) => same(id, flowId))?.userAuthorityList ?? []
}
const decision = (done: string, status: Code) =>
  onceOnly<Decided>(done, async (sent, ask) =>
    (await usersOf(ask, sent)).some((user) => same(user.userId, ask.userId) && same(user.status, status)),
  )

/** Whether the form of an approval holds these answers, by the fields' ids. */
const answers = ({ fields = [] }: Approval, condition: Row) =>
  Object.entries(condition).every(([id, value]) =>
    fields.some(
      (field) =>
        // New approvals are sent with the ids of the template's fields.
        (same(field.id, id) || same(field.configFieldId, id)) &&
        (contains({ ...field }, { value }) || contains({ ...field }, { valueKey: value })),
    ),
  )

/** Sent with the form of a project, but not returned with it. */
const NOT_RETURNED = ['workflowName', 'workflowTitleName', 'bizAttachmentVoList']

/** Returns what can be compared of a sent record or of the project's form in it. */
const comparable = ({ data, ...record }: Row): Row =>
  data
    ? { data: Object.fromEntries(Object.entries(data).filter(([key]) => !NOT_RETURNED.includes(key))) }
    : // Fields with files are sent with their own name as the value. The files follow in a separate list.
      Object.fromEntries(Object.entries(record).filter(([key, value]) => key !== value))

export const approvalLookups: Lookups = {
  'Api/approval/saveApproval': lookup<{ modelId: Code; condition: Row }>(
    '提交成功',
    async ({ modelId, condition }, ask) => {
      const query = {
        type: APPROVAL_LIST.launched,
        page: 1,
        rows: 5,
        sort: '',
        sortValue: '',
        isRead: '',
        approvalType: '',
      }
      const found = await ask.form<{ list?: { approvalId: Code; startTime?: string }[] }>(
        'Api/approval/approvalList',
        query,
      )
      const latest = await Promise.all((found?.list ?? []).map(({ approvalId }) => approvalOf(ask, approvalId)))
      const alike = latest.filter(
        (approval) => approval && same(approval.approvalConfigId, modelId) && answers(approval, condition),
      )
      return findNew(alike as Row[], ask, {})
    },
  ),
  'Api/approval/flowAgree': decision('已同意', DECISION.agreed),
  'Api/approval/flowRefuse': decision('已拒绝', DECISION.refused),
  /** Hands an approval on, or revokes it. */
  'Api/approval/approvalOperation': onceOnly<Decided & { type: Code; userId?: Code }>(
    '操作成功',
    async ({ type, userId, ...sent }, ask) =>
      same(type, APPROVAL_OPERATION.revoke)
        ? same((await approvalOf(ask, sent.approvalId))?.status, APPROVAL_STATE.revoked)
        : (await usersOf(ask, sent)).some((user) => same(user.userId, userId)),
  ),
  'Api/approval/updateApproval': lookup<{ condition: Row; businessData: CarriedRecord[] }>(
    '保存成功',
    async ({ condition, businessData }, ask) => {
      // Approvals without records name themselves nowhere in this request.
      const id = businessData[0]?.approvalId
      const approval = id && (await approvalOf(ask, id))
      return (
        approval &&
        answers(approval, condition) &&
        businessData.every(({ fieldId, data }) =>
          approval.oldBusinessData?.some(
            (stored) => same(stored.fieldId, fieldId) && contains(stored.data, comparable(data)),
          ),
        )
      )
    },
  ),
  /** The summaries are shown in lists only. */
  'Api/approval/updateShowFields': lookup('保存成功', () => true),
  'Api/approval/deleteFields': onceOnly<{ approvalId?: Code; fieldId: Code }>(
    '删除成功',
    async ({ approvalId, fieldId }, ask) =>
      !approvalId || !(await approvalOf(ask, approvalId))?.fields?.some(({ id }) => same(id, fieldId)),
  ),
  /** An approval shows new steps only after its form has been saved. */
  'Api/approval/addFlowsByApprovalId': lookup('操作成功', () => undefined),
  'Api/approvalFlow/changeUsers': lookup<{ approvalId: Code; approvalFlowId: Code; flowUserIdList: Code[] }>(
    '操作成功',
    async ({ approvalId, approvalFlowId: flowId, flowUserIdList }, ask) => {
      const users = await usersOf(ask, { approvalId, flowId })
      return flowUserIdList.every((id) => users.some(({ userId }) => same(userId, id))) || undefined
    },
  ),
  /** Marks the listed approvals as read. Returns how many were unread. */
  'Api/approval/updateUserByIsRead': lookup<Code[]>('操作成功', async (ids, ask) => {
    const unread = (await ask.get<{ isReadNum?: Code }>('Api/approval/getApprovalNum'))?.isReadNum
    return same(unread ?? 0, 0) && Object.values(ids).length
  }),
}
