import { APPROVAL_STATE } from '@/shared/approvals'
import { rightsOn, type FieldConf } from '@/shared/fieldConf'
import { APPROVALS, BUGS, CUSTOMERS, DEMANDS, STATISTICS, TASKS, WORKFLOWS } from '@/shared/modules'
import { RIGHT } from '@/shared/rights'
import { columns, date, relation, select } from '../store/fields'
import { recordModuleOf, type RecordModule } from '../store/module'
import { hasRight } from '../store/rights'
import type { Stored } from '../store/table'
import { ownFirm } from './people'

/** A chart defined by the firm. It groups a module's records by one field and counts them. */
export interface Statistic extends Stored {
  title: string
  /** The module whose records are counted. */
  of: string
  /** The `formCode` of the field to group by. */
  by: string
  /** Dates are grouped by month or day. */
  per?: 'month' | 'day'
  /** The field to add up, instead of counting records. */
  sum?: string
  xName: string
  yName: string
  isLine?: boolean
  /** The fields that users can filter by. */
  conditions: string[]
}

type Row = Pick<Statistic, 'title' | 'of' | 'by' | 'per' | 'sum' | 'xName' | 'yName' | 'isLine' | 'conditions'>

const ROWS: Row[] = [
  {
    title: '客户行业分布',
    of: CUSTOMERS,
    by: 'customerIndustry',
    xName: '所属行业',
    yName: '客户数',
    conditions: ['cooperationState', 'customerAddressCode', 'chargeUser', 'createTime'],
  },
  {
    title: '每月新增客户',
    of: CUSTOMERS,
    by: 'createTime',
    per: 'month',
    xName: '月份',
    yName: '客户数',
    isLine: true,
    conditions: ['customerIndustry', 'customerAddressCode', 'createTime'],
  },
  {
    title: '需求进展',
    of: DEMANDS,
    by: 'demandState',
    xName: '需求状态',
    yName: '需求数',
    conditions: ['applicationEnv', 'productId', 'chargeUser', 'createTime'],
  },
  {
    title: '客户预计用量排行（K/年）',
    of: DEMANDS,
    by: 'customerId',
    sum: 'productBatch',
    xName: '客户',
    yName: '预计用量',
    conditions: ['demandState', 'productId', 'createTime'],
  },
  {
    title: '每日新增需求',
    of: DEMANDS,
    by: 'createTime',
    per: 'day',
    xName: '日期',
    yName: '需求数',
    isLine: true,
    conditions: ['demandState', 'createTime'],
  },
  {
    title: '项目状态',
    of: WORKFLOWS,
    by: 'workflowState',
    xName: '项目状态',
    yName: '项目数',
    conditions: ['configId', 'chargeUser', 'createTime'],
  },
  {
    title: '任务分配排行',
    of: TASKS,
    by: 'taskExecutor',
    xName: '执行人',
    yName: '任务数',
    conditions: ['taskState', 'labelColor', 'previewOvertimeDate'],
  },
  {
    title: '审批结果',
    of: APPROVALS,
    by: 'status',
    xName: '审批状态',
    yName: '审批数',
    conditions: ['createUser', 'createTime'],
  },
  {
    title: 'Buglist严重程度',
    of: BUGS,
    by: 'severity',
    xName: '严重程度',
    yName: '问题数',
    conditions: ['bugState', 'productId', 'createTime'],
  },
]

const STATES = [
  [APPROVAL_STATE.ongoing, '审批中'],
  [APPROVAL_STATE.approved, '已同意'],
  [APPROVAL_STATE.refused, '已拒绝'],
  [APPROVAL_STATE.revoked, '已撤销'],
].map(([dicKey, dicValue]) => ({ dicKey, dicValue }))
/** The fields of approvals depend on their template; these are common to all. */
const approvalFields = columns(APPROVALS, [
  select('status', '审批状态', [1], { dictionaryList: STATES }),
  relation('createUser', 'createUserName', '发起人', 'user'),
  date('createTime', '发起时间'),
])

export const sourceFields = ({ of }: Statistic): FieldConf[] =>
  of === APPROVALS ? approvalFields : recordModuleOf(of)!.fields

export const statistics: RecordModule<Statistic> = {
  code: STATISTICS,
  title: 'title',
  fields: [],
  /** Statistics would reveal a module or field that the user may not see. */
  isVisible: (statistic, ctx) =>
    hasRight(ctx, statistic.of + RIGHT.view) &&
    sourceFields(statistic).every(
      (field) => ![statistic.by, statistic.sum].includes(field.formCode) || rightsOn(field, ctx.user.id).isVisible,
    ),
  sample: (world) =>
    ROWS.map((row, i) => ({
      ...row,
      accKey: ownFirm.accKey,
      createUser: 101,
      createTime: `${world.today.subtract(300 - i, 'day').format('YYYY-MM-DD')} 10:00:00`,
      followers: i < 2 ? [101, 104, 109] : [],
    })),
}
