/** What the sample approvals are about, and their values. */
import type { Input } from '../store/area'
import { dayAfter } from '../store/dates'
import type { RecordModule } from '../store/module'
import type { Random } from '../store/random'
import { fullRegionName } from '../store/regions'
import { visibleOwners } from '../store/rights'
import type { Stored } from '../store/table'
import type { World } from '../store/world'
import type { Entered } from './approvalPosts'
import { bugs } from './bugList'
import { customers } from './customer'
import { demands } from './demand'
import { linkmen } from './linkman'
import { ownFirm } from './people'
import { products } from './product'
import { maySeeProject, projects, type Project } from './project'
import { fieldId } from './templateParts'
import { wikis } from './wiki'
import { personName } from './words'

/**
 * Walks from the end of the array and puts each hit in front, so the result holds the last matches
 * in their stored order. Times are compared as text, and a record created exactly at `time` is
 * left out. Fewer than `max` records, or none, come back if not enough are older.
 */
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
export function freeTitles(world: World) {
  // One map serves one call of `freeTitles`, so callers that must not clash have to share the
  // returned function. A module's table is read at its first request; after that the set grows
  // only by the titles handed out here.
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
    // Ends only if `make` can return something new, either from the attempt number or from a fresh
    // random draw. With "A" and "A 2" taken, a `numbered` title goes through both and settles on
    // "A 3".
    while (titles.has(title)) title = make(++attempt)
    titles.add(title)
    return title
  }
}
type FreeTitle = ReturnType<typeof freeTitles>
/** "…方案" at first, then "…方案 2". */
const numbered = (title: string) => (attempt: number) => (attempt > 1 ? `${title} ${attempt}` : title)

/**
 * Returns what a request is about: a record of the launcher, or of the project's customer. It is `undefined` if there are
 * so few sample records that the launcher can see none.
 */
export function subjectFor(world: World, random: Random, freeTitle: FreeTitle, userId: number, project?: Project) {
  // With a project, the demands of its customer count as related; without one, those that the
  // launcher created.
  const related = project
    ? world.table(demands).where('customerId', project.customerId)
    : world.table(demands).where('createUser', userId)
  const user = world.user(userId)!
  // A launcher for whom `visibleOwners` returns a limit stops here, because the fallback in the
  // next step draws from the demands of the whole firm.
  if (!related.length && visibleOwners({ world, user })) return
  // Customer, product and contact are all looked up from this one demand, so the values of a
  // request fit together. Only the last 30 demands of the list are drawn from.
  const demand = random.pick((related.length ? related : world.table(demands).ofFirm(ownFirm.accKey)).slice(-30))
  const customer = world.table(customers).find(demand.customerId)!
  // Counts from the world's current time, which is the launch time of the sample, so `subjectFor`
  // has to be called when the launch runs and not when it is planned.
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
        .findLast((each) => each.configId === 1 && maySeeProject(each, user)),
    address: `${fullRegionName(customer.customerAddressCode)},${customer.customerAddressCode},创新路${random.whole(1, 200)}号`,
  }
}
type Subject = NonNullable<ReturnType<typeof subjectFor>>

/** The values of the sample approvals, by the name of their template. */
export const SAMPLE_ANSWERS: Record<string, (about: Subject) => Entered | undefined> = {
  // Keys are the field labels of the template of the same name. An `id` alone links a stored
  // record, `data` alone describes a new one, and both together change a stored one. Draws of 10
  // and 2 give 100 and 10 pieces; the total of 110 is a field of its own and exceeds the 100 in
  // the condition of the step 产品经理.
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
  // A unit price of 2.4 becomes "2.0400", with the four decimals that the template sets for this
  // field. The discount range has to be one of the template's options word for word, since two of
  // its steps compare that text.
  特价申请: ({ random, customer, product }) => ({
    客户: { id: customer.id },
    产品: { id: product.id },
    申请单价: (Number(product.unitPrice) * 0.85).toFixed(4),
    '年用量（K）': random.whole(10, 90) * 10,
    折扣幅度: random.pick(['10%以内', '10%至20%', '20%以上']),
    申请理由: '竞争对手报价更低，客户承诺全年订单，需要价格支持。',
  }),
  // The new name swaps the third character of an existing customer's name for 芯, so 深圳华强电子 turns
  // into 深圳芯强电子. A second request from the same customer would get the number 2 behind it.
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
  // `make` ignores the attempt number here and draws new digits each time, so a taken model is
  // simply drawn again. The budget starts from 60, above the 50 in the condition of 市场预算复核.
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
  // `data` replaces the stored text, so the old product detail is repeated in front of the added
  // line. The answer '1' means yes, and the two values after it belong to the fields nested in
  // that question.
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
  // Only a draw of 换货 meets the condition of the step 换货与退货; the other two answers do not. The
  // date found lies three days before the launch.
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
  // The template's step 计划 tests the `sampleNum` of this record against 20: a draw of 35 meets the
  // condition, 12 does not.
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
  // The title is stored under its plain name, while the other project values need generated field
  // ids. `byFieldId` is declared further down as a constant, which works because these functions
  // are first called after the module has loaded.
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
  // Without a project that the launcher may see, this yields `undefined`, and the caller then
  // launches nothing.
  项目变更申请: ({ project, day }) =>
    project && {
      项目: { id: project.id, data: byFieldId({ massProduction: day(120) }) },
      变更说明: '客户推迟量产，计划顺延一个月。',
    },
  采购申请: ({ random, day }) => {
    // The 700 in the total is the second row, 20 × 35, and must change with it. Four supplies at
    // 3000 give 12,700, which is over the 10,000 in the condition of 费用复核.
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
  // The region code is cut to eight characters to suit a field that ends at the city. The closing
  // comma keeps the three parts of an address, with an empty detail.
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
    // The first and last day both count: three days run from day 6 to day 8, hence `5 + days`.
    // More than three days meets the condition of the step 总经理.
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
