import { Random } from '../store/random'
import { approvalConfigs, type ApprovalConfig } from './approvalConfigs'

/** Who does a piece of work, by what they do in the firm. */
export type Job = 'sales' | 'engineer' | 'product' | 'planner'

/** A field of the form that each project of a template has. */
export interface WorkflowField {
  /** The answers of a project stand under it. The app tells a template's own fields by their 32 characters. */
  id: string
  type: string
  label: string
  required?: '1'
  placeholder?: string
  options?: string[]
  decimals?: number
  format?: string
  withAdded?: '1'
  /** The module whose records are linked. */
  businessCode?: string
  /** Only those who lead the project know the answer. */
  isPrivate?: '1'
  detailFields?: WorkflowField[]
}

/** Which fields of a task have to be filled in ("0") or are left out ("1"). */
export interface TaskFieldAuthority { fieldCode: string; authority: '0' | '1' }

export interface PointTemplate {
  pointName: string
  approvalWay: 'AND' | 'OR'
  by: Job[]
  /** The fields of the project's form that are filled in with the decision. */
  writes: string[]
}

export interface NodeTemplate {
  /** A task, or an approval that somebody has to launch. */
  nodeType: 'TASK' | 'COMPONENT'
  name: string
  by: Job
  /** Working days. */
  days: number
  isMilestone?: '1'
  points?: PointTemplate[]
  approvalConfig?: ApprovalConfig
  taskPictureType?: 1
  taskAttachmentType?: 1
  authorities?: TaskFieldAuthority[]
}

export interface WorkflowConfig {
  id: number
  workflowName: string
  /** Who is in charge. */
  by: Job
  fields: WorkflowField[]
  links: { linkName: string; nodes: NodeTemplate[] }[]
}

/** The ids of form fields, by names to write code with. */
export const fieldId = (name: string) => new Random(`project field ${name}`).hex(32)

const field = (type: number) => (name: string, label: string, more: Partial<WorkflowField> = {}): WorkflowField =>
  ({ id: fieldId(name), type: String(type), label, ...more })
const text = field(1)
const lines = field(2)
const select = field(3)
const address = field(4)
const date = field(5)
const number = field(8)
const question = field(12)
const link = field(1000)
const rows = field(2000)

const title: WorkflowField = { id: 'workflowTitleName', type: '1', label: '项目名称', required: '1' }
const demand = link('demand', '来源需求', { businessCode: '1002' })
const product = link('product', '涉及产品', { businessCode: '1007', required: '1' })
const sampleNum = number('sampleNum', '样品数量', { decimals: 0, required: '1' })
const conclusion = lines('conclusion', '结论')

const task = (name: string, by: Job, days: number, more: Partial<NodeTemplate> = {}): NodeTemplate => ({ nodeType: 'TASK', name, by, days, ...more })

/** `about` is the module whose approvals know the one of this name. */
const launch = (about: string, approvalName: string, by: Job, days: number, more: Partial<NodeTemplate> = {}): NodeTemplate => ({
  ...task(approvalName, by, days, more), nodeType: 'COMPONENT', approvalConfig: approvalConfigs(about).find((config) => config.approvalName === approvalName),
})

const point = (pointName: string, approvalWay: 'AND' | 'OR', by: Job[], ...writes: WorkflowField[]): PointTemplate =>
  ({ pointName, approvalWay, by, writes: writes.map(({ id }) => id) })

const milestone = { isMilestone: '1' } as const
const withPicture = { taskPictureType: 1 } as const
const withFile = { taskAttachmentType: 1 } as const
const withRemark: Pick<NodeTemplate, 'authorities'> = { authorities: [{ fieldCode: 'taskRemark', authority: '0' }] }

export const projectTemplates: WorkflowConfig[] = [
  {
    id: 1,
    workflowName: '方案导入',
    by: 'engineer',
    fields: [
      title, product, demand,
      select('application', '应用领域', { options: ['消费电子', '工业控制', '汽车电子', '医疗', '通信'], required: '1' }),
      number('yearlyNeed', '预计年用量（K）', { decimals: 0 }),
      number('targetPrice', '目标价格', { decimals: 4, isPrivate: '1' }),
      date('massProduction', '客户量产日期', { format: 'yyyy-MM-dd' }),
      question('board', '是否需要评估板', { options: ['是', '否'], detailFields: [number('boardNum', '评估板数量', { decimals: 0 })] }),
      rows('rivals', '竞争方案', { placeholder: '新增竞争方案', detailFields: [text('rivalModel', '型号'), number('rivalPrice', '价格', { decimals: 4 })] }),
      conclusion,
    ],
    links: [
      { linkName: '需求确认', nodes: [
        task('确认规格书', 'engineer', 3, withRemark),
        task('选型与参考设计', 'engineer', 4, { ...withFile, points: [point('方案评审', 'AND', ['engineer', 'product'], conclusion)] }),
      ] },
      { linkName: '样品验证', nodes: [
        launch('1002', '样品申请', 'sales', 2),
        task('制作评估板', 'engineer', 6, withPicture),
        task('高低温测试', 'engineer', 5, { ...withFile, ...milestone }),
      ] },
      { linkName: '客户导入', nodes: [
        task('客户整机调试', 'engineer', 8),
        task('安规资料准备', 'product', 4),
        task('导入结果确认', 'sales', 2, { ...milestone, points: [point('结案确认', 'OR', ['sales', 'product'], conclusion)] }),
      ] },
    ],
  },
  {
    id: 2,
    workflowName: '样品申请',
    by: 'sales',
    fields: [title, product, sampleNum, demand, address('sendTo', '收样地址', { withAdded: '1' }), conclusion],
    links: [
      { linkName: '申请', nodes: [task('确认样品数量与收件人', 'sales', 1), launch('1002', '样品申请', 'sales', 2)] },
      { linkName: '备样', nodes: [task('备货与测试', 'planner', 3), task('寄送样品', 'planner', 1, { ...withPicture, ...milestone })] },
      { linkName: '反馈', nodes: [
        task('送样跟进', 'sales', 10),
        task('整理测试结论', 'engineer', 2, { ...milestone, points: [point('结论确认', 'OR', ['sales', 'engineer'], conclusion)] }),
      ] },
    ],
  },
  {
    id: 3,
    workflowName: '量产转移',
    by: 'product',
    fields: [title, product, number('yield', '目标良率（%）', { decimals: 1, required: '1' }), date('massProduction', '量产日期', { format: 'yyyy-MM-dd' }), conclusion],
    links: [
      { linkName: '资料移交', nodes: [
        task('整理物料清单', 'product', 3, withFile),
        task('移交测试程序', 'engineer', 4, { points: [point('资料会签', 'AND', ['engineer', 'product', 'planner'])] }),
      ] },
      { linkName: '试产', nodes: [
        task('小批量试产', 'planner', 10, milestone), task('失效分析', 'engineer', 5, withFile), launch('1007', '产品变更通知', 'product', 3, { points: [point('变更范围确认', 'OR', ['engineer', 'product'], conclusion)] }),
      ] },
      { linkName: '量产', nodes: [task('量产放行', 'product', 2, { ...milestone, points: [point('放行审批', 'AND', ['product', 'planner'], conclusion)] })] },
    ],
  },
]

export const templateOf = ({ configId }: { configId: number }) => projectTemplates.find(({ id }) => id === configId)!
