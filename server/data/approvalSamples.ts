/** Sample approvals. They are launched and decided by the same code as real ones. */
import { APPROVAL_STATE, DECISION, FLOW_NODE } from '@/shared/approvals'
import { FIELD_TYPE, GROUP_TYPE } from '@/shared/fieldConf'
import { CONTACTS, WORKFLOWS } from '@/shared/modules'
import { PROJECT_NAME } from '@/shared/nodes'
import { COMMENT_TYPE } from '@/shared/recordTypes'
import type { Context, Input, SessionActions } from '../store/area'
import { comments } from '../store/comments'
import { dayAfter, timeAfter, timeText } from '../store/dates'
import { messages } from '../store/messages'
import type { RecordModule } from '../store/module'
import { Random } from '../store/random'
import { fullRegionName } from '../store/regions'
import type { Stored } from '../store/table'
import type { World } from '../store/world'
import { approvals, asLauncher, currentNode, linkToProject, type Approval } from './approval'
import { answerId, isRecordField, type OnMissing } from './approvalAnswers'
import { chooseApprovers, decide, revoke, transfer } from './approvalDecisions'
import type { FormField } from './approvalFields'
import type { Template } from './approvalForms'
import { launchApproval } from './approvalLaunch'
import { urgeApproval } from './approvalMessages'
import { fieldsBelow, isSuite } from './approvalRecords'
import { templates } from './approvalTemplates'
import { candidates, CHOSEN_APPROVERS } from './approvers'
import { bugs } from './bugList'
import { customers } from './customer'
import { demands } from './demand'
import { linkmen } from './linkman'
import { ownFirm } from './people'
import { launches, type Launch } from './plan'
import { products } from './product'
import { maySeeProject, projects, type Project } from './project'
import { fieldId } from './templateParts'
import { wikis } from './wiki'
import { personName } from './words'

/** The values of a form by field labels. Records are `{ id, data }`, row groups are lists. */
export type Entered = Record<string, unknown>

/** Returns the request that the app would post for these values. */
export function postOf({ id, asksDept, fields }: Template, entered: Entered): Input {
  const isInRows = ({ parentId }: FormField) =>
    fields.some((field) => field.id === parentId && field.type === GROUP_TYPE.rows)
  const plain = fields.filter((field) => !isRecordField(field))
  const condition: Input = Object.fromEntries(plain.map((field) => [field.id, '']))
  const conditionObj: Input = {}
  const businessData: Input[] = []
  function enter(asked: FormField[], values: Entered, row: number) {
    for (const field of asked) {
      const value = values[field.label]
      const fieldId = row ? answerId(field.id, row) : field.id
      if (field.type === GROUP_TYPE.rows) {
        const below = fields.filter(({ parentId }) => parentId === field.id)
        ;((value ?? [{}]) as Entered[]).forEach((each, i) => enter(below, each, i))
      } else if (isRecordField(field)) {
        businessData.push({ fieldId, ...postedRecord(field, isInRows(field), value as Input | undefined) })
        if (isSuite(field) && !isInRows(field)) condition[fieldId] = ''
      } else if (value !== undefined) {
        const answer = field.type === FIELD_TYPE.number && !field.precision ? Number(value) : String(value)
        condition[fieldId] = answer
        if (row) conditionObj[fieldId] = answer
      }
    }
  }
  enter(
    fields.filter((field) => !isInRows(field)),
    entered,
    0,
  )
  return {
    modelId: String(id),
    source: 'CUSTOMER',
    condition,
    conditionObj,
    businessData,
    bizAttachmentVoList: [],
    flows: [],
    ...(asksDept && { initiatorDeptId: '' }),
  }
}

/** Returns what the app posts for a record: `data` holds its values, or only the changed ones. */
function postedRecord(field: FormField, isInRow: boolean, { id, data = {} }: Input = {}): Input {
  const { type, businessCode, mode, addCondition } = field
  const given = { bizAttachmentVoList: [], ...(data as Input) }
  if (!isSuite(field)) {
    const none = businessCode === CONTACTS ? undefined : null
    return {
      businessCode: type,
      businessId: id ? String(id) : none,
      data: { ...given, [`${field.id}Name`]: '' },
      ...(businessCode === WORKFLOWS && { fields: {} }),
    }
  }
  const made = addCondition && { addCondition }
  if (type === WORKFLOWS) {
    const name = (data as Input)[PROJECT_NAME] ?? field.label
    const names = { workflowName: name, workflowTitleName: name }
    const changed = mode === 'EDIT' && { mode, businessId: String(field.workflowConfigId), businessFields: {} }
    return {
      businessCode: type,
      businessName: '',
      fields: {},
      data: { ...names, data: { ...given, ...names }, ...(id ? { id: String(id) } : {}) },
      ...made,
      ...changed,
    }
  }
  const empty = mode === 'ADD' && Object.fromEntries(fieldsBelow(field).map(({ formCode }) => [formCode, '']))
  return {
    businessCode: type,
    data: { ...empty, ...given },
    ...made,
    ...(!isInRow && { businessFields: {} }),
    ...(mode === 'EDIT' && { businessId: String(id), businessName: '' }),
  }
}

function latestBefore<R extends Stored>(records: readonly R[], time: string, max: number) {
  const found: R[] = []
  for (let i = records.length - 1; i >= 0 && found.length < max; i--)
    if (records[i].createTime < time) found.unshift(records[i])
  return found
}

/**
 * Returns a function that finds a free title for a new record: neither stored nor requested by an earlier approval. It
 * calls `make` with 1, 2, 3 … until the title is free.
 */
function freeTitles(world: World) {
  const taken = new Map<string, Set<string>>()
  return <R extends Stored>(module: RecordModule<R>, make: (attempt: number) => string) => {
    const titles =
      taken.get(module.code) ??
      new Set(
        world
          .table(module)
          .all()
          .map((record) => String(record[module.title])),
      )
    taken.set(module.code, titles)
    let attempt = 1
    let title = make(attempt)
    while (titles.has(title)) title = make(++attempt)
    titles.add(title)
    return title
  }
}
type FreeTitle = ReturnType<typeof freeTitles>
/** "…方案" at first, then "…方案 2". */
const numbered = (title: string) => (attempt: number) => (attempt > 1 ? `${title} ${attempt}` : title)

/** Returns what a request is about: a record of the launcher, or of the project's customer. */
function subjectFor(world: World, random: Random, freeTitle: FreeTitle, userId: number, project?: Project) {
  const own = project
    ? world.table(demands).where('customerId', project.customerId)
    : world.table(demands).where('createUser', userId)
  const demand = random.pick((own.length ? own : world.table(demands).ofFirm(ownFirm.accKey)).slice(-30))
  const customer = world.table(customers).find(demand.customerId)!
  const day = (days: number) => dayAfter(world.now(), days)
  return {
    random,
    freeTitle,
    demand,
    customer,
    day,
    product: world.table(products).find(demand.productId)!,
    contact: world.table(linkmen).find(demand.linkmanId)!,
    bug: random.pick(latestBefore(world.table(bugs).ofFirm(ownFirm.accKey), world.now(), 20)),
    project:
      project ??
      world
        .table(projects)
        .ofFirm(ownFirm.accKey)
        .findLast((each) => each.configId === 1 && maySeeProject(each, world.user(userId)!))!,
    address: `${fullRegionName(customer.customerAddressCode)},${customer.customerAddressCode},创新路${random.whole(1, 200)}号`,
  }
}
type Subject = ReturnType<typeof subjectFor>

const SAMPLE_ANSWERS: Record<string, (about: Subject) => Entered> = {
  样品申请: ({ random, customer, contact, product, address, day }) => {
    const numbers = [random.whole(2, 12) * 10, random.whole(1, 4) * 5]
    return {
      客户: { id: customer.id },
      收件联系人: { id: contact.id },
      样品明细: numbers.map((number, i) => ({
        样品型号: { id: product.id },
        数量: number,
        备注: i ? '备用' : '首轮功能验证',
      })),
      样品总数: numbers[0] + numbers[1],
      收样地址: address,
      期望到样日期: day(7),
      用途说明: '用于整机功能验证，客户两周内给出测试结论。',
    }
  },
  特价申请: ({ random, customer, product }) => ({
    客户: { id: customer.id },
    产品: { id: product.id },
    申请单价: (Number(product.unitPrice) * 0.85).toFixed(4),
    '年用量（K）': random.whole(10, 90) * 10,
    折扣幅度: random.pick(['10%以内', '10%至20%', '20%以上']),
    申请理由: '竞争对手报价更低，客户承诺全年订单，需要价格支持。',
  }),
  客户报备: ({ random, freeTitle, customer, demand }) => ({
    客户: {
      data: {
        customerName: freeTitle(
          customers,
          numbered(`${customer.customerName.slice(0, 2)}芯${customer.customerName.slice(3)}`),
        ),
        customerAddressCode: customer.customerAddressCode,
        customerIndustry: customer.customerIndustry,
        cooperationState: '初访',
        employeeNum: random.whole(5, 40) * 10,
      },
    },
    客户联系人: [
      {
        联系人: { data: { linkmanName: personName(random), linkmanRole: '采购经理', phone: `142${random.digits(8)}` } },
      },
    ],
    合作意向: `有意替换现有电源方案：${demand.demandDetail}`,
  }),
  需求立项评审: ({ random, demand, day }) => ({
    需求: { id: demand.id, data: { productBatch: random.whole(20, 90) * 10, expectDate: day(60) } },
    优先级: random.pick(['普通', '紧急']),
    市场前景: '同类客户还有五家，方案可以复用。',
  }),
  新品立项: ({ random, freeTitle, product, day }) => ({
    产品: {
      data: {
        productModel: freeTitle(products, () => `YLY${random.pick(['53', '62', '84'])}${random.digits(3)}N`),
        productCategory: product.productCategory,
        packageType: product.packageType,
        inputVoltage: product.inputVoltage,
        unitPrice: product.unitPrice,
        productDetail: '静态电流降低一半，引脚兼容上一代。',
      },
    },
    目标市场: '工业控制;汽车电子',
    '预计年销量（K）': random.whole(5, 30) * 100,
    '开发预算（万元）': random.whole(60, 120),
    计划量产日期: day(240),
  }),
  产品变更通知: ({ random, product, day }) => ({
    产品: {
      id: product.id,
      data: {
        leadTime: random.pick([21, 35, 49]),
        productDetail: `${product.productDetail}\n封装厂变更，电气参数不变。`,
      },
    },
    影响范围: '规格书;包装标签',
    变更原因: '现有封装厂产能不足，增加第二供应商。',
    需要客户确认: '1',
    确认截止日期: day(20),
    通知客户的说明: '请确认新标签样式。',
  }),
  客诉处理单: ({ random, freeTitle, customer, product, day }) => ({
    客诉: {
      data: {
        bugTitle: freeTitle(bugs, () => `${customer.customerName.slice(0, 3)} 来料不良（批次${random.digits(4)}）`),
        severity: '一般',
        productId: product.id,
        customerId: customer.id,
        phases: '售后',
        sampleNum: random.whole(2, 15),
        foundDate: day(-3),
        bugDetail: '客户产线测试发现输出电压偏低，已隔离同批物料。',
      },
    },
    处理方式: random.pick(['换货', '现场支持', '技术说明']),
  }),
  返工申请: ({ random, bug }) => ({
    不良记录: { id: bug.id, data: { sampleNum: random.whole(5, 60), solution: '更换软启动电容后全检。' } },
    返工数量: random.whole(1, 30) * 100,
    返工方案: '拆除原电容，补焊后按出货标准重测。',
  }),
  资料发布审批: ({ freeTitle, product }) => ({
    资料: {
      data: {
        wikiTitle: freeTitle(wikis, numbered(`${product.productModel} 热设计要点`)),
        wikiCategory: '应用笔记',
        wikiContent: '散热焊盘至少九个过孔，铜箔面积不小于两平方厘米。\n满载温升实测见附件。',
        keywords: '散热',
        productId: product.id,
      },
    },
    公开范围: '代理商',
  }),
  项目启动: ({ random, freeTitle, demand, customer, product, day }) => ({
    来源需求: { id: demand.id },
    项目: {
      data: {
        workflowTitleName: freeTitle(
          projects,
          numbered(`${customer.customerName.slice(0, 3)} ${product.productModel}方案导入`),
        ),
        ...byFieldId({
          product: product.id,
          demand: demand.id,
          application: '工业控制',
          yearlyNeed: demand.productBatch,
          massProduction: day(150),
          board: '1',
          boardNum: random.whole(1, 5),
        }),
      },
    },
    项目经理: { id: random.pick([103, 107]) },
    项目目标: '三个月内完成选型、样品验证和客户导入。',
  }),
  项目变更申请: ({ project, day }) => ({
    项目: { id: project.id, data: byFieldId({ massProduction: day(120) }) },
    变更说明: '客户推迟量产，计划顺延一个月。',
  }),
  采购申请: ({ random, day }) => {
    const [number, price] = [random.whole(1, 6), random.whole(8, 60) * 100]
    return {
      采购明细: [
        { 物品: '可编程直流电源', 规格: '60V/10A', 数量: number, 预估单价: price },
        { 物品: '热电偶', 规格: 'K型', 数量: 20, 预估单价: 35 },
      ],
      '预估总额（元）': number * price + 700,
      需要日期: day(14),
      采购用途: '实验室老化测试工位扩充。',
    }
  },
  出差申请: ({ random, customer, day }) => ({
    目的地: `${fullRegionName(customer.customerAddressCode.slice(0, 8))},${customer.customerAddressCode.slice(0, 8)},`,
    出发时间: `${day(3)} 08:30`,
    返回时间: `${day(5)} 19:00`,
    拜访客户: { id: customer.id },
    同行同事: { id: random.pick([103, 107, 108]) },
    需要借款: '1',
    '借款金额（元）': random.whole(10, 40) * 100,
    收款账户: '工资卡',
    出差事由: '现场调试样机，并确认小批量计划。',
  }),
  请假申请: ({ random, day }) => {
    const days = random.whole(1, 5)
    return {
      请假类型: random.pick(['年假', '事假', '调休']),
      开始时间: `${day(6)} 09:00`,
      结束时间: `${day(5 + days)} 18:00`,
      天数: days,
      请假事由: '家中有事，工作已交接。',
    }
  },
}

/** Project forms identify their fields by generated ids. */
const byFieldId = (answers: Input) =>
  Object.fromEntries(Object.entries(answers).map(([name, value]) => [fieldId(name), value]))

/** How many decisions were taken, and how the last one ended; the launcher may also have revoked the approval. */
type Outcome = [decisions: number, then?: 'refused' | 'handedOn' | 'revoked']
const ALL: Outcome = [9]

const SAMPLES: [approvalName: string, userId: number, days: number, outcome: Outcome][] = [
  ['出差申请', 102, 41, ALL],
  ['样品申请', 102, 38, ALL],
  ['特价申请', 102, 36, ALL],
  ['请假申请', 103, 33, ALL],
  ['新品立项', 109, 31, ALL],
  ['采购申请', 103, 30, ALL],
  ['客诉处理单', 103, 29, ALL],
  ['产品变更通知', 109, 28, ALL],
  ['返工申请', 103, 26, ALL],
  ['样品申请', 105, 24, [2, 'refused']],
  ['特价申请', 105, 21, [3, 'refused']],
  ['需求立项评审', 102, 19, ALL],
  ['出差申请', 103, 17, ALL],
  ['返工申请', 101, 15, ALL],
  ['请假申请', 102, 13, [0, 'revoked']],
  ['产品变更通知', 110, 12, [1, 'refused']],
  ['新品立项', 109, 10, [3]],
  ['客户报备', 102, 9, [1]],
  ['项目启动', 102, 9, [1]],
  ['样品申请', 102, 8, [1]],
  ['采购申请', 102, 7, [1]],
  ['特价申请', 102, 6, [2]],
  ['需求立项评审', 105, 6, [1]],
  ['产品变更通知', 109, 5, [0]],
  ['产品变更通知', 110, 4, ALL],
  ['客诉处理单', 103, 5, [1]],
  ['项目变更申请', 103, 5, [0]],
  ['采购申请', 103, 4, [1]],
  ['返工申请', 108, 4, [0]],
  ['请假申请', 103, 3, [1, 'handedOn']],
  ['客户报备', 106, 3, [1, 'refused']],
  ['出差申请', 105, 2, ALL],
  ['出差申请', 104, 2, [0]],
  ['客诉处理单', 107, 2, [0]],
  ['特价申请', 106, 2, [0]],
  ['样品申请', 105, 1, ALL],
  ['样品申请', 106, 1, [0]],
  ['资料发布审批', 101, 1, [0]],
  ['资料发布审批', 103, 1, ALL],
]

const AGREE = ['同意，按计划执行。', '同意。', '', '', '数据没有问题，同意。']
const REFUSE = ['理由不充分，请补充数据后重新提交。', '本季度预算已用完，请下季度再提。']

// No session exists while sample data are created.
const NO_SESSION = undefined as unknown as SessionActions

export function addSampleApprovals(world: World) {
  const contextOf = (userId: number, input: Input = {}): Context => ({
    world,
    user: world.user(userId)!,
    input,
    session: NO_SESSION,
    clientAddress: '',
    fileUrl: (name) => name,
  })
  /** The planned actions of all approvals, latest first, so that the next is the last. */
  const actions: { at: string; act: () => void }[] = []
  function plan(at: string, act: () => void) {
    let place = actions.length
    while (place && actions[place - 1].at < at) place--
    actions.splice(place, 0, { at, act })
  }

  /**
   * If a template later requires a field that the samples lack, the server must still start: the approval continues,
   * and the log names what to add to `SAMPLE_ANSWERS`.
   */
  const reported = new Set<string>()
  const reportMissing =
    (approvalName: string): OnMissing =>
    ({ label }) => {
      const text = `Sample approvals of "${approvalName}" leave the required field "${label}" empty.`
      if (!reported.has(text)) console.warn(text)
      reported.add(text)
    }

  const freeTitle = freeTitles(world)

  /** Returns a function that launches an approval and plans the decisions that follow. */
  function launcher(random: Random) {
    const later = (act: () => void) => plan(timeAfter(world.now(), 0, random.whole(20, 70)), act)

    function proceed(approval: Approval, decisions: number, then?: Outcome[1]) {
      const node = currentNode(approval)
      const userId = node?.users.find(({ status }) => status === DECISION.open)?.userId
      if (then === 'revoked') return revoke(contextOf(approval.createUser), approval)
      if (!node || !userId || !decisions) return
      const ctx = contextOf(userId)
      const isLast = decisions === 1
      if (isLast && then === 'handedOn') return transfer(ctx, approval, node.id, 101)
      const verdict = isLast && then === 'refused' ? DECISION.refused : DECISION.agreed
      const opinion = random.pick(verdict === DECISION.agreed ? AGREE : REFUSE)
      if (opinion) {
        world.table(comments).add({
          accKey: ctx.user.accKey,
          createUser: userId,
          createTime: world.now(),
          businessCode: approvals.code,
          businessIdStr: String(node.id),
          commentContent: opinion,
          commentType: COMMENT_TYPE.opinion,
        })
      }
      const withoutApprovers = approval.nodes.find(
        ({ step, users }) => CHOSEN_APPROVERS.includes(step.approvalType!) && !users.length,
      )
      if (withoutApprovers)
        chooseApprovers(
          ctx,
          approval,
          withoutApprovers.id,
          random.some(
            candidates(asLauncher(ctx, approval), withoutApprovers.step).map(({ id }) => id),
            2,
          ),
        )
      decide(
        ctx,
        approval,
        node.id,
        verdict,
        node.step.needsSignature ? 'velmor_sample-signature-1.svg' : '',
        reportMissing(approval.approvalName),
      )
      later(() => proceed(approval, decisions - 1, then))
    }

    return (name: string, userId: number, outcome: Outcome, project?: Project) => {
      const template = templates.find(({ approvalName }) => approvalName === name)!
      const flows = template.steps.map((step) => ({
        id: step.id,
        users: random.some(
          candidates(contextOf(userId), step)
            .map(({ id }) => id)
            .filter((id) => id !== userId),
          step.type === FLOW_NODE.copied ? 1 : 2,
        ),
      }))
      const approval = launchApproval(
        contextOf(userId, {
          ...postOf(template, SAMPLE_ANSWERS[name](subjectFor(world, random, freeTitle, userId, project))),
          flows,
          workflowId: project?.id,
        }),
        reportMissing(name),
      )
      later(() => proceed(approval, ...outcome))
      return approval
    }
  }

  const chance = new Random('approvals')
  const launch = launcher(chance)
  for (const [name, userId, days, outcome] of SAMPLES) {
    plan(timeText(world.today.subtract(days, 'day').add(chance.whole(9 * 60, 15 * 60), 'minute')), () =>
      launch(name, userId, outcome),
    )
  }

  // Approvals that project plans have asked for so far.
  const planned = new Map<Launch, Approval>()
  const launchPlanned = launcher(new Random('planned approvals'))
  for (const node of world
    .table(launches)
    .all()
    .filter(({ nodeState }) => nodeState === 'FINISH')) {
    plan(node.startDate, () => {
      const approval = launchPlanned(
        node.approvalConfig!.approvalName,
        node.starterId,
        ALL,
        world.table(projects).find(node.workflowId),
      )
      planned.set(node, linkToProject(contextOf(node.starterId), approval.id, node.workflowId))
    })
  }

  for (let next = actions.pop(); next; next = actions.pop()) world.runAt(next.at, next.act)
  for (const [node, approval] of planned) node.approvalId = approval.id

  // Launchers have sent a reminder after some days of waiting.
  const longAgo = timeText(world.today.subtract(6, 'day'))
  for (const approval of world.table(approvals).all()) {
    if (approval.status === APPROVAL_STATE.ongoing && approval.createTime < longAgo)
      world.runAt(timeText(world.today.subtract(14, 'hour')), () =>
        urgeApproval(contextOf(approval.createUser), approval),
      )
  }

  // Messages older than a week have been read.
  const lastWeek = timeText(world.today.subtract(7, 'day'))
  const copies = world
    .table(approvals)
    .all()
    .flatMap(({ nodes }) => nodes)
    .filter(({ updateTime }) => updateTime < lastWeek)
  for (const user of copies.flatMap(({ users }) => users)) user.isRead = '0'
  for (const message of world.table(messages).all())
    if (message.card.approvalId && message.createTime < lastWeek) message.isRead = '1'
}
