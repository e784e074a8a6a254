/*
 * Defines the approval forms together with the steps that each request passes through. A template
 * combines a name, its fields and its flow, with optional settings for the whole form at the end.
 * Steps point to fields by label, or by the field name of a record within the form, to say who may
 * write or see them and under which condition a step applies. The list is built once when the
 * module loads, and its objects are shared by all who import it, so a change made at run time is
 * seen everywhere.
 */
import { BUGS, COLLEAGUES, CONTACTS, CUSTOMERS, DEMANDS, PRODUCTS, WIKI, WORKFLOWS } from '@/shared/modules'
import { DEPARTMENT } from './approvalFlow'
import {
  address,
  byRole,
  changedRecord,
  choices,
  chosenAtLaunch,
  chosenBefore,
  copyTo,
  date,
  files,
  head,
  lines,
  link,
  named,
  newRecord,
  number,
  pictures,
  question,
  required,
  rows,
  select,
  template,
  text,
} from './approvalForms'
import { ENGINEERS as STAFF, SALES } from './people'

/**
 * User ids, matched to the names by position, so both lists must be changed together and in the
 * same order. They go where a step names people directly: in `named`, in `copyTo` and in `always`.
 * The sample approvals use some of the same numbers as launchers, so a new number here has to be
 * an existing user.
 */
const [ADMIN, SALES_LEAD, ENGINEERING, PRODUCT_LEAD, PLANNER, FINANCE] = [101, 104, 107, 109, 111, 112]
/**
 * Role ids, for `byRole` and `roleIds` only; they must not be mixed with the user ids above.
 * `ENGINEERS` here is a single role, which is why the list of the same name from `people` is
 * imported as `STAFF`. That list goes to `userIds` and `copyTo`, which take users.
 */
const [SALES_ENGINEERS, ENGINEERS, PRODUCT_MANAGERS] = [3, 4, 5]
/**
 * Compared with `DEPARTMENT` in the leave request, whose first step is meant for this department.
 * `DEPARTMENT` is no label of that form, and the same template sets `asksDept`, which no other one
 * does.
 */
const ENGINEERING_DEPT = 12

/**
 * Labels serve as references, so renaming a field means changing each `writes`, `hides`, `reads`
 * and condition that mentions it, as well as the key in `SAMPLE_ANSWERS`. Conditions with '>'
 * exclude the limit itself: a sample request for 100 pieces does not meet the one for 产品经理, 101
 * does, and 备货评审 needs 501. With 'in', the answer must equal a listed option: a discount of
 * '10%至20%' brings in 产品负责人 alone, while '20%以上' brings in 总经理 as well. An option's text must
 * therefore be the same in the field and in the conditions.
 */
export const templates = [
  template(
    '样品申请',
    [
      link('客户', CUSTOMERS, ['customerAddressCode', 'cooperationState'], required),
      link('收件联系人', CONTACTS, ['phone']),
      rows('样品明细', [link('样品型号', PRODUCTS, [], required), number('数量', 0, required), text('备注')]),
      number('样品总数', 0, { ...required, placeholder: '所有型号合计' }),
      address('收样地址', { ...required, format: 'prov-city-dist', withAdded: '1' }),
      date('期望到样日期', { format: 'yyyy-MM-dd' }),
      lines('用途说明'),
      text('快递单号'),
    ],
    [
      head('部门主管', { writes: ['样品总数'] }),
      chosenBefore('备货评审', { conditions: [{ field: '样品总数', operator: '>', value: 500 }] }),
      byRole('产品经理', [PRODUCT_MANAGERS], { conditions: [{ field: '样品总数', operator: '>', value: 100 }] }),
      named('备样', [PLANNER], { writes: ['快递单号'] }),
      copyTo(STAFF, { allowsMore: true }),
    ],
    { reads: ['快递单号'] },
  ),

  template(
    '特价申请',
    [
      link('客户', CUSTOMERS, ['cooperationState', 'productLines'], required),
      link('产品', PRODUCTS, ['packageType', 'unitPrice'], required),
      number('申请单价', 4, required),
      number('年用量（K）', 0, required),
      select('折扣幅度', ['10%以内', '10%至20%', '20%以上'], required),
      lines('申请理由', required),
      files('客户询价单'),
      number('成本核算', 4),
      number('核准单价', 4),
    ],
    [
      head('部门主管', { hides: ['成本核算'] }),
      named('成本核算', [PLANNER], { writes: ['成本核算'] }),
      named('产品负责人', [PRODUCT_LEAD], {
        writes: ['核准单价'],
        conditions: [{ field: '折扣幅度', operator: 'in', value: ['10%至20%', '20%以上'] }],
      }),
      named('总经理', [ADMIN], {
        writes: ['核准单价'],
        needsSignature: true,
        conditions: [{ field: '折扣幅度', operator: 'in', value: ['20%以上'] }],
      }),
      copyTo([FINANCE], { hides: ['成本核算'] }),
    ],
    { reads: ['核准单价'], hides: ['成本核算'] },
  ),

  template(
    '客户报备',
    [
      newRecord('客户', CUSTOMERS, { agentCheck: '1' }),
      rows('客户联系人', [newRecord('联系人', CONTACTS)]),
      lines('合作意向', required),
    ],
    [head('部门主管'), named('客户管理', [ADMIN], { writes: ['客户'] })],
    { approvalCode: 'khbb' },
  ),

  template(
    '需求立项评审',
    [
      changedRecord('需求', DEMANDS, ['productBatch', 'expectDate', 'demandDetail', 'chargeUser']),
      select('优先级', ['普通', '紧急', '非常紧急'], required),
      lines('市场前景'),
      lines('技术评估'),
    ],
    [
      named('产品负责人', [PRODUCT_LEAD]),
      chosenBefore('技术评估', {
        roleIds: [ENGINEERS],
        choseType: 'MUlTI',
        writes: ['技术评估', 'chargeUser', 'expectDate'],
      }),
      copyTo([], { allowsMore: true }),
    ],
    { reads: ['技术评估'] },
  ),

  template(
    '新品立项',
    [
      newRecord('产品', PRODUCTS),
      choices('目标市场', ['消费电子', '工业控制', '汽车电子', '医疗', '通信'], required),
      number('预计年销量（K）', 0, required),
      number('开发预算（万元）', 1, required),
      date('计划量产日期', { ...required, format: 'yyyy-MM-dd' }),
      files('市场分析报告'),
    ],
    [
      named('技术与计划会签', [ENGINEERING, PLANNER], { writes: ['leadTime', 'inputVoltage'] }),
      named('市场预算复核', [SALES_LEAD], { conditions: [{ field: '开发预算（万元）', operator: '>', value: 50 }] }),
      named('总经理', [ADMIN], { needsSignature: true }),
    ],
  ),

  template(
    '产品变更通知',
    [
      changedRecord('产品', PRODUCTS, ['packageType', 'inputVoltage', 'leadTime', 'productDetail']),
      choices('影响范围', ['规格书', '封装', '测试程序', '包装标签'], required),
      lines('变更原因', required),
      question('需要客户确认', [date('确认截止日期', { format: 'yyyy-MM-dd' }), lines('通知客户的说明')]),
    ],
    [
      chosenAtLaunch('技术评审', { userIds: STAFF, choseType: 'MUlTI' }),
      named('产品负责人', [PRODUCT_LEAD], { writes: ['leadTime'] }),
      copyTo([...new Set(SALES), PLANNER], { allowsMore: true }),
    ],
  ),

  template(
    '客诉处理单',
    [
      newRecord('客诉', BUGS, { addCondition: 1 }),
      select('处理方式', ['换货', '退货', '现场支持', '技术说明'], required),
      pictures('不良照片'),
      lines('处理结论'),
    ],
    [
      chosenAtLaunch('责任工程师', {
        roleIds: [ENGINEERS],
        choseType: 'SINGLE',
        writes: ['处理结论', 'solution', 'bugState'],
      }),
      named('换货与退货', [PLANNER], { conditions: [{ field: '处理方式', operator: 'in', value: ['换货', '退货'] }] }),
      byRole('客户回访', [SALES_ENGINEERS], { writes: ['处理结论'] }),
      copyTo([PRODUCT_LEAD]),
    ],
    { reads: ['处理结论'] },
  ),

  template(
    '返工申请',
    [
      changedRecord('不良记录', BUGS, ['severity', 'sampleNum', 'solution']),
      number('返工数量', 0, required),
      pictures('现场照片'),
      lines('返工方案', required),
    ],
    [
      byRole('应用工程师', [ENGINEERS], { writes: ['solution'] }),
      named('计划', [PLANNER], { conditions: [{ field: '不良记录.sampleNum', operator: '>', value: 20 }] }),
    ],
  ),

  template(
    '资料发布审批',
    [newRecord('资料', WIKI), select('公开范围', ['内部', '代理商', '客户'], required)],
    [byRole('产品经理', [PRODUCT_MANAGERS], { writes: ['资料'] }), copyTo(STAFF, { allowsMore: true })],
  ),

  template(
    '项目启动',
    [
      link('来源需求', DEMANDS, ['customerId', 'productId', 'productBatch']),
      newRecord('项目', WORKFLOWS, { workflowConfigId: 1 }),
      link('项目经理', COLLEAGUES, ['deptNames', 'phone'], required),
      lines('项目目标', required),
    ],
    [named('产品负责人', [PRODUCT_LEAD]), named('总经理', [ADMIN])],
  ),

  template(
    '项目变更申请',
    [
      changedRecord('项目', WORKFLOWS, ['客户量产日期', '预计年用量（K）', '目标价格'], {
        workflowConfigId: 1,
      }),
      lines('变更说明', required),
    ],
    [named('产品负责人', [PRODUCT_LEAD], { writes: ['客户量产日期'] }), copyTo([ENGINEERING])],
  ),

  template(
    '采购申请',
    [
      rows('采购明细', [text('物品', required), text('规格'), number('数量', 0, required), number('预估单价', 2)]),
      number('预估总额（元）', 2, required),
      date('需要日期', { ...required, format: 'yyyy-MM-dd' }),
      lines('采购用途', required),
      files('报价单'),
    ],
    [
      head('部门主管'),
      named('费用复核', [PLANNER], { conditions: [{ field: '预估总额（元）', operator: '>', value: 10_000 }] }),
      chosenAtLaunch('采购经办人', { choseType: 'SINGLE', always: [FINANCE], writes: ['采购明细'] }),
    ],
  ),

  template(
    '出差申请',
    [
      address('目的地', { ...required, format: 'prov-city' }),
      date('出发时间', { ...required, format: 'yyyy-MM-dd HH:mm' }),
      date('返回时间', { ...required, format: 'yyyy-MM-dd HH:mm' }),
      link('拜访客户', CUSTOMERS, ['customerAddressCode']),
      link('关联项目', WORKFLOWS, [], { workflowConfigId: 1 }),
      link('同行同事', COLLEAGUES, ['deptNames', 'phone']),
      question('需要借款', [number('借款金额（元）', 2), text('收款账户')]),
      lines('出差事由', required),
    ],
    [head('部门主管'), copyTo([ADMIN, FINANCE])],
  ),

  template(
    '请假申请',
    [
      select('请假类型', ['年假', '事假', '病假', '调休'], required),
      date('开始时间', { ...required, format: 'yyyy-MM-dd HH:mm' }),
      date('结束时间', { ...required, format: 'yyyy-MM-dd HH:mm' }),
      number('天数', 1, required),
      lines('请假事由', required),
      pictures('证明材料'),
    ],
    [
      named('项目排期', [PLANNER], { conditions: [{ field: DEPARTMENT, operator: 'in', value: [ENGINEERING_DEPT] }] }),
      head('部门主管', { writes: ['天数'] }),
      named('总经理', [ADMIN], { conditions: [{ field: '天数', operator: '>', value: 3 }] }),
    ],
    { asksDept: true },
  ),
]

/**
 * Takes the id as a number or as text, so 7 and '7' find the same template. Text that is no number
 * becomes `NaN`, which equals nothing, and the result is `undefined`, as for an unknown id;
 * callers have to deal with that.
 */
export const approvalTemplateBy = (id: unknown) => templates.find((template) => template.id === Number(id))
