/*
 * Holds the catalogue of project templates, the tree of groups that they are sorted into, and a
 * lookup from a project to its template. A template joins the tree through its `groupId`, which
 * names a group and not a classification. Each template combines form fields with a sequence of
 * stages (`links`), whose nodes are tasks or launches, some of them with approval points.
 * Everything is built once when the module loads, with the helpers from `templateParts`. Quick
 * access reads the first template, and the relations follow the linked fields of a template to
 * connect projects with other records.
 */
import { FIELD_TYPE } from '@/shared/fieldConf'
import { BUGS, CUSTOMERS, DEMANDS, PRODUCTS, WIKI } from '@/shared/modules'
import { PROJECT_NAME } from '@/shared/nodes'
import {
  address,
  choices,
  date,
  files,
  launchTemplate,
  lines,
  link,
  milestone,
  number,
  pictures,
  point,
  question,
  rows,
  select,
  taskTemplate,
  text,
  withFile,
  withPicture,
  withRemark,
  type WorkflowConfig,
  type WorkflowField,
} from './templateParts'

/** The groups of templates, and their classifications. */
export const classifications = [
  {
    id: 1,
    classificationName: '研发',
    groups: [
      { id: 11, groupName: '新产品' },
      { id: 12, groupName: '工程支持' },
    ],
  },
  {
    id: 2,
    classificationName: '市场',
    groups: [
      { id: 21, groupName: '客户项目' },
      { id: 22, groupName: '商务' },
    ],
  },
  { id: 3, classificationName: '运营', groups: [{ id: 31, groupName: '量产' }] },
]

/**
 * The six fields from here on are single objects that several places share by reference, so
 * changing one at run time would change it wherever it is used. This one opens the form of every
 * template. Its id is the constant `PROJECT_NAME` itself, so it is written as a literal instead of
 * going through one of the helpers.
 */
const title: WorkflowField = { id: PROJECT_NAME, type: FIELD_TYPE.text, label: '项目名称', required: '1' }
/**
 * Optional, and present only in the first two templates. `relations.ts` reads its value with
 * `fieldId('demand')` for milestone tasks, so renaming it here without renaming it there would
 * silently drop those links. Projects of the other templates have no such field, and their tasks
 * get no link to a demand.
 */
const demand = link('demand', '来源需求', { businessCode: DEMANDS })
/**
 * Part of all six templates, which the sample relations depend on: they group projects by
 * `fieldId('product')` to find those for the same product as a wiki entry or task. A new template
 * should include it too, or its projects will not be found that way. The `businessCode` says in
 * which module the chosen id is looked up.
 */
const product = link('product', '涉及产品', { businessCode: PRODUCTS, required: '1' })
/**
 * Settings such as `decimals` and `required` are strings, not numbers or booleans, so '0' is
 * truthy in a plain condition.
 */
const sampleNum = number('sampleNum', '样品数量', { decimals: '0', required: '1' })
/**
 * Serves two purposes: it is a form field of every template, and it is handed to most approval
 * points as the field that belongs to them. A point that refers to it needs it in the `fields` of
 * the same template as well, so don't remove it from a form while a point still uses it.
 */
const conclusion = lines('conclusion', '结论')
/**
 * Used only by the complaint template, where the point that confirms the cause takes it in place
 * of `conclusion`. The point that closes the complaint still takes `conclusion`, so the two texts
 * stay apart.
 */
const rootCause = lines('rootCause', '根本原因')

/**
 * Ids must be unique, because the lookup stops at the first match, and stable, because projects
 * refer to them by `configId`. The position matters too: quick access offers the entry at index 0.
 * A `groupId` has to exist in `classifications`, which nothing here checks; 11, for example, puts
 * the fourth template under classification 1. Field ids must differ within one template, since a
 * project's data is keyed by them, but may recur across templates, as `massProduction` does. Where
 * options are spread together, a later key replaces an equal earlier one, so `points` comes last.
 */
export const projectTemplates: WorkflowConfig[] = [
  {
    id: 1,
    workflowName: '方案导入',
    groupId: 21,
    by: 'engineer',
    fields: [
      title,
      product,
      demand,
      select('application', '应用领域', {
        options: ['消费电子', '工业控制', '汽车电子', '医疗', '通信'],
        required: '1',
      }),
      number('yearlyNeed', '预计年用量（K）', { decimals: '0' }),
      number('targetPrice', '目标价格', { decimals: '4', isPrivate: '1' }),
      date('massProduction', '客户量产日期', { format: 'yyyy-MM-dd' }),
      question('board', '是否需要评估板', {
        options: ['是', '否'],
        detailFields: [number('boardNum', '评估板数量', { decimals: '0' })],
      }),
      rows('rivals', '竞争方案', {
        placeholder: '新增竞争方案',
        detailFields: [text('rivalModel', '型号'), number('rivalPrice', '价格', { decimals: '4' })],
      }),
      conclusion,
    ],
    links: [
      {
        linkName: '需求确认',
        nodes: [
          taskTemplate('确认规格书', 'engineer', 3, withRemark),
          taskTemplate('选型与参考设计', 'engineer', 4, {
            ...withFile,
            points: [point('方案评审', 'AND', ['engineer', 'product'], conclusion)],
          }),
        ],
      },
      {
        linkName: '样品验证',
        nodes: [
          launchTemplate(DEMANDS, '样品申请', 'sales', 2),
          taskTemplate('制作评估板', 'engineer', 6, withPicture),
          taskTemplate('高低温测试', 'engineer', 5, { ...withFile, ...milestone }),
        ],
      },
      {
        linkName: '客户导入',
        nodes: [
          taskTemplate('客户整机调试', 'engineer', 8),
          taskTemplate('安规资料准备', 'product', 4),
          taskTemplate('导入结果确认', 'sales', 2, {
            ...milestone,
            points: [point('结案确认', 'OR', ['sales', 'product'], conclusion)],
          }),
        ],
      },
    ],
  },
  {
    id: 2,
    workflowName: '样品申请',
    groupId: 21,
    by: 'sales',
    fields: [title, product, sampleNum, demand, address('sendTo', '收样地址', { withAdded: '1' }), conclusion],
    links: [
      {
        linkName: '申请',
        nodes: [taskTemplate('确认样品数量与收件人', 'sales', 1), launchTemplate(DEMANDS, '样品申请', 'sales', 2)],
      },
      {
        linkName: '备样',
        nodes: [
          taskTemplate('备货与测试', 'planner', 3),
          taskTemplate('寄送样品', 'planner', 1, { ...withPicture, ...milestone }),
        ],
      },
      {
        linkName: '反馈',
        nodes: [
          taskTemplate('送样跟进', 'sales', 10),
          taskTemplate('整理测试结论', 'engineer', 2, {
            ...milestone,
            points: [point('结论确认', 'OR', ['sales', 'engineer'], conclusion)],
          }),
        ],
      },
    ],
  },
  {
    id: 3,
    workflowName: '量产转移',
    groupId: 31,
    by: 'product',
    fields: [
      title,
      product,
      number('yield', '目标良率（%）', { decimals: '1', required: '1' }),
      date('massProduction', '量产日期', { format: 'yyyy-MM-dd' }),
      conclusion,
    ],
    links: [
      {
        linkName: '资料移交',
        nodes: [
          taskTemplate('整理物料清单', 'product', 3, withFile),
          taskTemplate('移交测试程序', 'engineer', 4, {
            points: [point('资料会签', 'AND', ['engineer', 'product', 'planner'])],
          }),
        ],
      },
      {
        linkName: '试产',
        nodes: [
          taskTemplate('小批量试产', 'planner', 10, milestone),
          taskTemplate('失效分析', 'engineer', 5, withFile),
          launchTemplate(PRODUCTS, '产品变更通知', 'product', 3, {
            points: [point('变更范围确认', 'OR', ['engineer', 'product'], conclusion)],
          }),
        ],
      },
      {
        linkName: '量产',
        nodes: [
          taskTemplate('量产放行', 'product', 2, {
            ...milestone,
            points: [point('放行审批', 'AND', ['product', 'planner'], conclusion)],
          }),
        ],
      },
    ],
  },
  {
    id: 4,
    workflowName: '新品立项',
    groupId: 11,
    by: 'product',
    addedBy: ['product', 'office'],
    fields: [
      title,
      product,
      lines('goal', '产品目标', { required: '1' }),
      select('process', '工艺平台', { options: ['0.18μm BCD', '0.35μm BCD', '55nm CMOS', '40nm CMOS'] }),
      choices('markets', '目标市场', { options: ['消费电子', '工业控制', '汽车电子', '医疗', '通信'] }),
      number('budget', '研发预算（万元）', { decimals: '2', isPrivate: '1' }),
      date('tapeOut', '计划流片日期', { format: 'yyyy-MM-dd' }),
      files('datasheet', '产品规格书'),
      pictures('drawing', '应用电路'),
      rows('costs', '费用明细', {
        placeholder: '新增费用',
        detailFields: [
          text('costItem', '项目', { required: '1' }),
          number('costAmount', '金额（万元）', { decimals: '2' }),
          files('offer', '报价单'),
        ],
      }),
      conclusion,
    ],
    links: [
      {
        linkName: '立项',
        nodes: [
          taskTemplate('市场分析', 'product', 5, withFile),
          taskTemplate('规格定义', 'engineer', 5, {
            points: [point('规格评审', 'AND', ['engineer', 'product'], conclusion)],
          }),
          launchTemplate(PRODUCTS, '新品立项', 'product', 3, milestone),
        ],
      },
      {
        linkName: '设计',
        nodes: [
          taskTemplate('电路设计', 'engineer', 15),
          taskTemplate('版图与后仿真', 'engineer', 12, {
            ...withFile,
            ...milestone,
            points: [point('流片评审', 'AND', ['engineer', 'product', 'office'], conclusion)],
          }),
        ],
      },
      {
        linkName: '验证',
        nodes: [
          taskTemplate('工程样片测试', 'engineer', 10, withPicture),
          taskTemplate('可靠性测试', 'planner', 15, withFile),
        ],
      },
      {
        linkName: '上市',
        nodes: [launchTemplate(WIKI, '资料发布审批', 'product', 3), taskTemplate('上市准备', 'sales', 5, milestone)],
      },
    ],
  },
  {
    id: 5,
    workflowName: '客诉处理',
    groupId: 12,
    by: 'engineer',
    fields: [
      title,
      product,
      select('severity', '严重程度', { options: ['一般', '严重', '致命'], required: '1' }),
      lines('symptom', '故障现象', { required: '1' }),
      pictures('failure', '失效照片'),
      question('returned', '是否退货', {
        options: ['是', '否'],
        required: '1',
        detailFields: [number('returnedNum', '退货数量', { decimals: '0', required: '1' })],
      }),
      date('answerBy', '要求答复时间'),
      rootCause,
      conclusion,
    ],
    links: [
      {
        linkName: '受理',
        nodes: [
          taskTemplate('登记与初步答复', 'sales', 1, withRemark),
          taskTemplate('不良品回收', 'sales', 3, withPicture),
        ],
      },
      {
        linkName: '分析',
        nodes: [
          taskTemplate('失效分析', 'engineer', 4, {
            ...withFile,
            ...milestone,
            points: [point('原因确认', 'AND', ['engineer', 'product'], rootCause)],
          }),
        ],
      },
      {
        linkName: '改善',
        nodes: [launchTemplate(BUGS, '返工申请', 'engineer', 2), taskTemplate('改善措施落实', 'planner', 5)],
      },
      {
        linkName: '关闭',
        nodes: [
          taskTemplate('提交8D报告', 'engineer', 2, {
            ...withFile,
            ...milestone,
            points: [point('客诉关闭', 'OR', ['sales', 'product'], conclusion)],
          }),
        ],
      },
    ],
  },
  {
    id: 6,
    workflowName: '框架协议',
    groupId: 22,
    by: 'sales',
    fields: [
      title,
      link('customer', '签约客户', { businessCode: CUSTOMERS, required: '1' }),
      product,
      date('validFrom', '生效日期', { format: 'yyyy-MM-dd', required: '1' }),
      choices('scope', '合作范围', { options: ['供货', '联合研发', '代工', '技术服务'], required: '1' }),
      number('yearlyAmount', '年度金额（万元）', { decimals: '2', isPrivate: '1' }),
      address('signedAt', '签约地点', { withAdded: '1', addedLabel: '会议室' }),
      files('contract', '合同文本'),
      conclusion,
    ],
    links: [
      {
        linkName: '洽谈',
        nodes: [
          taskTemplate('商务条款洽谈', 'sales', 5, withRemark),
          taskTemplate('价格核算', 'product', 3, withFile),
          launchTemplate(DEMANDS, '特价申请', 'sales', 2),
        ],
      },
      {
        linkName: '签署',
        nodes: [
          taskTemplate('合同审核', 'office', 3, {
            points: [point('合同会签', 'AND', ['office', 'product'], conclusion)],
          }),
          taskTemplate('盖章与归档', 'office', 1, { ...withFile, ...milestone }),
        ],
      },
    ],
  },
]

/**
 * Accepts any object with a `configId`, so a whole project can be passed. For `configId` 3 it
 * returns the template '量产转移', which is the shared object and not a copy, so callers must only
 * read it. The id has to belong to an existing template: the assertion only satisfies the
 * compiler, and for an unknown id the result is undefined, on which reading `fields` throws.
 */
export const templateOf = ({ configId }: { configId: number }) => projectTemplates.find(({ id }) => id === configId)!
