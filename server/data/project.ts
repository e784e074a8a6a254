import dayjs, { type Dayjs } from 'dayjs'
import { timeText, workday } from '../store/dates'
import { date, fieldsOf, relation, select, system, text } from '../store/fields'
import { ADMIN_ROLE, type Person } from '../store/firm'
import type { Module } from '../store/module'
import { Random } from '../store/random'
import { fullRegionName } from '../store/regions'
import type { New, Stored } from '../store/table'
import type { World } from '../store/world'
import { customers } from './customer'
import { demands, type Demand } from './demand'
import { someFollowers } from './details'
import { ENGINEERS, SALES } from './people'
import { products } from './product'
import { fieldId, projectTemplates, type Job, type WorkflowConfig } from './projectTemplates'

/** "1" member, "5" sub-owner, "9" owner. */
type ParticipatorType = '1' | '5' | '9'

interface Participator {
  participator: number
  participatorType: ParticipatorType
  /** 1 for those whom the template brought in. */
  fromConfig: 1 | null
}

/** A project. Its plan's nodes are tasks and approvals to launch, each in a table of its own. */
export interface Project extends Stored {
  /** The project's other number: workflows are asked for by `id`, all that belongs to the project by this. */
  relId: number
  configId: number
  workflowName: string
  /** "-1" not begun, "05" going on, "01" paused, "10" archived. */
  workflowState: string
  /** "1" when the owner has agreed to the plan. */
  isConfirm: '0' | '1'
  chargeUser: number
  /** Everybody but the owner. */
  participators: Participator[]
  customerId: number
  plannedBeginDate: string
  actualBeginDate: string
  links: { id: number; linkName: string }[]
  /** The answers of the form, by field id; records are linked by their ids. */
  data: Record<string, unknown>
}

export const NOT_BEGUN = '-1'
export const GOING_ON = '05'
export const PAUSED = '01'
export const ARCHIVED = '10'

/** By how many working days projects fall behind their plans. */
export const LONGEST_DELAY = 5

const STATES = [[NOT_BEGUN, '未开始'], [GOING_ON, '进行中'], [PAUSED, '暂停'], [ARCHIVED, '归档']].map(([dicKey, dicValue]) => ({ dicKey, dicValue }))

const fields = fieldsOf('1022', [
  text('workflowName', '项目名称', system),
  select('configId', '项目模板', [1], {
    ...system, tableCode: 'workflowConfigName', dictionaryList: projectTemplates.map(({ id, workflowName }) => ({ dicKey: String(id), dicValue: workflowName })),
  }),
  select('workflowState', '项目状态', [2], { ...system, dictionaryList: STATES }),
  relation('chargeUser', 'chargeUserName', '负责人', 'user', system),
  relation('customerId', 'customerName', '客户', 'customer', system),
  date('plannedBeginDate', '计划开始', system),
  date('actualBeginDate', '开始时间', system),
])

/** Everybody in the project, the owner first. */
export const membersOf = ({ chargeUser, participators }: Project): Participator[] =>
  [{ participator: chargeUser, participatorType: '9', fromConfig: 1 }, ...participators]

/** What the person is in the project, if anything. */
export const powerOf = (project: Project, { id }: Person) => membersOf(project).find(({ participator }) => participator === id)?.participatorType

/** Only its members see a project, and administrators. */
export const isOpenTo = (project: Project, person: Person) => person.roleId === ADMIN_ROLE || !!powerOf(project, person)

const STAFF: Record<Job, readonly number[]> = { sales: SALES, engineer: ENGINEERS, product: [109, 110], planner: [111] }

/** Who has the job in a project. */
export const memberFor = (project: Project, job: Job) =>
  membersOf(project).find(({ participator }) => STAFF[job].includes(participator))?.participator ?? project.chargeUser

export const projects: Module<Project> = {
  code: '1022',
  title: 'workflowName',
  fields,
  shownTo: (project, { user }) => isOpenTo(project, user),
  // Callers number the states.
  filters: ({ workflowStates }) => Array.isArray(workflowStates)
    ? { workflowState: STATES.map(({ dicKey }) => dicKey).filter((state) => workflowStates.some((wanted) => Number(wanted) === Number(state))) } : {},
  sample(world) {
    const random = new Random('projects')
    const wishes = world.table(demands).all()
    return world.times(60 * world.scale, 90, random).map((createTime) => {
      // A project answers one of the latest demands.
      const latest = wishes.findLastIndex((demand) => demand.createTime < createTime)
      return newProject(world, random, wishes[Math.max(0, latest - random.whole(0, 20))], createTime)
    })
  },
}

function newProject(world: World, random: Random, demand: Demand, createTime: string): New<Project> {
  const template = random.pick(projectTemplates)
  const team: Record<Job, number> = { sales: demand.createUser, engineer: random.pick(ENGINEERS), product: random.pick(STAFF.product), planner: 111 }
  const chargeUser = team[template.by]
  const guests = random.some([101, 104, 107], random.whole(0, 2))
  const begin = dayjs(createTime).day(15).startOf('day').hour(9)
  const workflowState = stateOn(dayjs(world.start), begin, template, random)
  const customer = world.table(customers).find(demand.customerId)!
  const product = world.table(products).find(demand.productId)!
  return {
    accKey: demand.accKey,
    createUser: chargeUser,
    createTime,
    relId: world.nextId(),
    configId: template.id,
    workflowName: `${customer.customerName.slice(0, 3)} ${product.productModel}${template.workflowName}`,
    workflowState,
    isConfirm: workflowState === NOT_BEGUN ? '0' : '1',
    chargeUser,
    participators: [
      ...Object.values(team).filter((id) => id !== chargeUser).map((participator, i): Participator => ({ participator, participatorType: i ? '1' : '5', fromConfig: 1 })),
      ...guests.filter((id) => !Object.values(team).includes(id)).map((participator): Participator => ({ participator, participatorType: '1', fromConfig: null })),
    ],
    customerId: customer.id,
    plannedBeginDate: timeText(begin),
    actualBeginDate: workflowState === NOT_BEGUN ? '' : timeText(begin),
    links: template.links.map(({ linkName }) => ({ id: world.nextId(), linkName })),
    data: answers(template, demand, random),
    followers: someFollowers(random),
  }
}

function stateOn(today: Dayjs, begin: Dayjs, { links }: WorkflowConfig, random: Random) {
  const days = links.flatMap(({ nodes }) => nodes).reduce((sum, node) => sum + node.days, 0)
  if (begin.isAfter(today)) return NOT_BEGUN
  if (workday(begin, days + LONGEST_DELAY).isBefore(today)) return ARCHIVED
  return random.chance(0.1) ? PAUSED : GOING_ON
}

/** How the form of a project about a demand is filled in. */
function answers({ fields }: WorkflowConfig, demand: Demand, random: Random) {
  const region = demand.demandAddressCode
  const given = {
    product: demand.productId,
    demand: demand.id,
    application: random.pick(['消费电子', '工业控制', '汽车电子']),
    yearlyNeed: demand.productBatch,
    targetPrice: random.whole(600, 30_000) / 10_000,
    massProduction: demand.expectDate,
    board: '1',
    boardNum: random.whole(1, 5),
    rivals: [{ [fieldId('rivalModel')]: `M${random.digits(5)}`, [fieldId('rivalPrice')]: random.whole(700, 32_000) / 10_000 }],
    sampleNum: random.whole(1, 10) * 10,
    sendTo: `${fullRegionName(region)},${region},创新路${random.whole(1, 200)}号`,
    yield: random.whole(960, 995) / 10,
    conclusion: '',
  }
  const asked = new Set(fields.flatMap(({ id, detailFields = [] }) => [id, ...detailFields.map((field) => field.id)]))
  return Object.fromEntries(Object.entries(given).map(([name, value]) => [fieldId(name), value]).filter(([id]) => asked.has(id as string)))
}
