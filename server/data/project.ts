/*
 * Defines the projects: their records, who belongs to them and may see or create them, and the
 * samples. New and sample projects alike start in `projectFromTemplate`, with a team from
 * `teamFor` whose first user is the owner. Samples then derive the rest from a demand: customer,
 * product, dates, form values, and a state that follows from the plan's length and the world's
 * start. The owner is kept apart from the other members, so questions of membership go through
 * `membersOf`.
 */
import dayjs from 'dayjs'
import { FIELD_TYPE } from '@/shared/fieldConf'
import { WORKFLOWS } from '@/shared/modules'
import { MEMBER_TYPE, PROJECT_STATE, type MemberType, type ProjectState } from '@/shared/nodes'
import { calendarDays, dayAfter, timeText } from '../store/dates'
import { date, fieldsOf, relation, select, system, text } from '../store/fields'
import { ADMIN_ROLE, type User } from '../store/firm'
import type { RecordModule } from '../store/module'
import { Random } from '../store/random'
import { fullRegionName } from '../store/regions'
import type { New, Stored } from '../store/table'
import type { World } from '../store/world'
import { customers } from './customer'
import { demands, type Demand } from './demand'
import { boardPicture, measurements, randomFollowers } from './details'
import { ENGINEERS, SALES } from './people'
import { products } from './product'
import { projectTemplates } from './projectTemplates'
import { fieldId, type Job, type WorkflowConfig } from './templateParts'

/**
 * A membership of one user. Guests who join a sample project beyond the needs of its template have
 * null in `fromConfig`.
 */
interface Participator {
  participator: number
  participatorType: MemberType
  /** 1 for members from the template. */
  fromConfig: 1 | null
}

/** A project. The nodes of its plan, tasks and approvals to launch, are stored in separate tables. */
export interface Project extends Stored {
  /** The project's second id. Workflow operations use `id`, all others use this one. */
  relId: number
  configId: number
  workflowName: string
  workflowState: ProjectState
  /** "1" when the owner has confirmed the plan. */
  isConfirm: '0' | '1'
  /**
   * Not repeated in `participators`. Code that needs everyone should call `membersOf`.
   */
  chargeUser: number
  /** All members except the owner. */
  participators: Participator[]
  customerId: number
  plannedBeginDate: string
  actualBeginDate: string
  /** The time of archiving. */
  fileTime: string
  /**
   * In the order of the template's links. The plan matches the two by position when it gives nodes
   * their link id, so entries must not be reordered or removed.
   */
  links: { id: number; linkName: string }[]
  /** The values of the project's form, by field id. Linked records are stored as ids. */
  data: Record<string, unknown>
}

/** The maximum delay of a sample project, in working days. */
export const MAX_DELAY = 5

/**
 * Serves both as the dictionary of the state field and as the list of states that the filter
 * accepts.
 */
const STATES = [
  [PROJECT_STATE.notStarted, '未开始'],
  [PROJECT_STATE.ongoing, '进行中'],
  [PROJECT_STATE.paused, '暂停'],
  [PROJECT_STATE.archived, '归档'],
].map(([dicKey, dicValue]) => ({ dicKey, dicValue }))

const fields = fieldsOf(WORKFLOWS, [
  text('workflowName', '项目名称', system),
  select('configId', '项目模板', [1], {
    ...system,
    tableCode: 'workflowConfigName',
    dictionaryList: projectTemplates.map(({ id, workflowName }) => ({ dicKey: String(id), dicValue: workflowName })),
  }),
  select('workflowState', '项目状态', [2], { ...system, dictionaryList: STATES }),
  relation('chargeUser', 'chargeUserName', '负责人', 'user', system),
  relation('customerId', 'customerName', '客户', 'customer', system),
  date('plannedBeginDate', '计划开始', system),
  date('actualBeginDate', '开始时间', system),
])

/** Returns all members of a project, the owner first. */
export const membersOf = ({
  chargeUser,
  participators,
}: Pick<Project, 'chargeUser' | 'participators'>): Participator[] => [
  { participator: chargeUser, participatorType: MEMBER_TYPE.owner, fromConfig: 1 },
  ...participators,
]

/** Returns the user's role in a project, if any. */
export const memberTypeOf = (project: Project, { id }: User) =>
  membersOf(project).find(({ participator }) => participator === id)?.participatorType

/** Only members and administrators can see a project. */
export const maySeeProject = (project: Project, user: User) =>
  user.roleId === ADMIN_ROLE || !!memberTypeOf(project, user)

/**
 * The users who can do each job. The order matters: `projectOwnedBy` takes the first one when the
 * owner does not hold the job, so an engineer is 103 by default. `memberFor` searches these lists
 * too and falls back to the project's owner.
 */
const STAFF: Record<Job, readonly number[]> = {
  sales: SALES,
  engineer: ENGINEERS,
  product: [109, 110],
  planner: [111],
  office: [101],
}

/** Returns the member who does a job in a project. */
export const memberFor = (project: Project, job: Job) =>
  membersOf(project).find(({ participator }) => STAFF[job].includes(participator))?.participator ?? project.chargeUser

/**
 * A template without `addedBy` is open to everyone. An empty list is not the same: it leaves only
 * administrators.
 */
export const mayCreateProject = ({ addedBy }: WorkflowConfig, { id, roleId }: User) =>
  roleId === ADMIN_ROLE || !addedBy || addedBy.some((job) => STAFF[job].includes(id))

/** Returns a user for each job of a template, the owner's first. */
const teamFor = ({ by, links }: WorkflowConfig, choose: (staff: readonly number[], job: Job) => number) => {
  const nodes = links.flatMap((link) => link.nodes)
  // A set keeps the order of insertion, so the owner's job stays first however often it recurs
  // among the nodes and approvers. Each job is filled once, so one person does it throughout the
  // project.
  const jobs = new Set([by, ...nodes.flatMap((node) => [node.by, ...(node.points ?? []).flatMap((point) => point.by)])])
  // One user may be chosen for several jobs and then appears more than once; `projectFromTemplate`
  // removes the repeats.
  return [...jobs].map((job) => choose(STAFF[job], job))
}

/** Creates a project that has not begun. The first member after the owner becomes deputy owner. */
function projectFromTemplate(world: World, template: WorkflowConfig, [chargeUser, ...team]: number[]) {
  // With owner 104 and a team of 103, 104 and 103, only 103 remains and becomes deputy owner. A
  // template whose jobs all fall to the owner leaves no other members.
  const others = [...new Set(team)].filter((id) => id !== chargeUser)
  // Not a complete record: the caller still has to add the firm, the name, the customer, the
  // planned beginning and the form's values.
  return {
    relId: world.nextId(),
    configId: template.id,
    chargeUser,
    participators: others.map((participator, i): Participator => ({
      participator,
      participatorType: i ? MEMBER_TYPE.member : MEMBER_TYPE.subOwner,
      fromConfig: 1,
    })),
    links: template.links.map(({ linkName }) => ({ id: world.nextId(), linkName })),
    workflowState: PROJECT_STATE.notStarted,
    isConfirm: '0' as const,
    actualBeginDate: '',
    fileTime: '',
  }
}

/** Creates a project whose owner is this user. The user also does the jobs that match their position. */
export const projectOwnedBy = (world: World, template: WorkflowConfig, { id }: User) =>
  projectFromTemplate(world, template, [id, ...teamFor(template, (staff) => (staff.includes(id) ? id : staff[0]))])

/**
 * The state filter compares numbers but returns the stored keys. Without an array it sets no
 * condition, whereas an empty array gives a list without any state.
 */
export const projects: RecordModule<Project> = {
  code: WORKFLOWS,
  title: 'workflowName',
  fields,
  isVisible: (project, { user }) => maySeeProject(project, user),
  // Callers send the states as numbers.
  filters: ({ workflowStates }) =>
    Array.isArray(workflowStates)
      ? {
          workflowState: STATES.map(({ dicKey }) => dicKey).filter((state) =>
            workflowStates.some((wanted) => Number(wanted) === Number(state)),
          ),
        }
      : {},
  sample(world) {
    const random = new Random('projects')
    const allDemands = world.table(demands).all()
    // Both demands and times are sorted, oldest first.
    let existing = 0
    return world.workingTimes(80 * world.scale, 60, random).map((createTime) => {
      // Since both lists are sorted, the position never has to move back, and one pass over the
      // demands serves all projects. Afterwards `existing` is the number of demands older than the
      // project. With 50 of them and a draw of 20, the index is 29; with 3 and a draw of 10 it
      // would be -8, so it is raised to 0.
      while (existing < allDemands.length && allDemands[existing].createTime < createTime) existing++
      // Each project is based on one of the latest demands at that time.
      return sampleProject(world, random, allDemands[Math.max(0, existing - 1 - random.whole(0, 20))], createTime)
    })
  },
}

/**
 * Builds one sample project from a demand. It starts as a project that has not begun, then gets
 * guests, dates and a state that agree with each other.
 */
function sampleProject(world: World, random: Random, demand: Demand, createTime: string): New<Project> {
  const template = random.pick(projectTemplates)
  // The sales job goes to the creator of the demand, so the project stays with the person who
  // knows the customer; other jobs are drawn from their staff.
  const planned = projectFromTemplate(
    world,
    template,
    teamFor(template, (staff, job) => (job === 'sales' ? demand.createUser : random.pick(staff))),
  )
  const memberIds = membersOf(planned).map(({ participator }) => participator)
  // Guests who already belong to the team are dropped, since a user must not be a member twice.
  // Fewer than the drawn number may therefore join.
  const guests = random.some([101, 104, 107], random.whole(0, 2)).filter((id) => !memberIds.includes(id))
  // Yields a Monday for any weekday, 9 to 15 days later. A Wednesday has day 3, and 12 days after
  // it is a Monday; Sunday has day 0 and moves by 15.
  const monday = dayAfter(createTime, 15 - dayjs(createTime).day())
  const begin = `${monday} 09:00:00`
  // Leaves room for the longest delay that `plannedNodes` can draw, so that even a late plan is
  // over before its project counts as archived.
  const lastDay = dayAfter(monday, calendarDays(daysOf(template) + MAX_DELAY))
  const workflowState = stateOn(timeText(world.start), begin, lastDay, random)
  // Confirmation and actual beginning both hang on this, so a project that has not started is
  // neither confirmed nor dated.
  const hasBegun = workflowState !== PROJECT_STATE.notStarted
  // The demand must refer to an existing customer and product, because their names are read below
  // without a check.
  const customer = world.table(customers).find(demand.customerId)!
  const product = world.table(products).find(demand.productId)!
  // Only these properties are kept. The state, confirmation and dates that `projectFromTemplate`
  // sets are for projects yet to begin and are worked out anew.
  const { relId, configId, chargeUser, participators, links } = planned
  // The firm comes from the demand, while the creator is the project's owner. `createTime` lies
  // before the planned beginning by the days computed above.
  return {
    relId,
    configId,
    chargeUser,
    links,
    accKey: demand.accKey,
    createUser: chargeUser,
    createTime,
    workflowName: `${customer.customerName.slice(0, 3)} ${product.productModel}${template.workflowName}`,
    workflowState,
    isConfirm: hasBegun ? '1' : '0',
    participators: [
      ...participators,
      ...guests.map((participator): Participator => ({
        participator,
        participatorType: MEMBER_TYPE.member,
        fromConfig: null,
      })),
    ],
    customerId: customer.id,
    plannedBeginDate: begin,
    actualBeginDate: hasBegun ? begin : '',
    fileTime: workflowState === PROJECT_STATE.archived ? `${lastDay} 18:00:00` : '',
    data: answers(world, template, demand, random),
    followers: randomFollowers(random),
  }
}

/**
 * Adding up is right only because nodes follow one another; nodes that ran in parallel would make
 * the project seem too long.
 */
const daysOf = ({ links }: WorkflowConfig) =>
  links.flatMap(({ nodes }) => nodes).reduce((sum, node) => sum + node.days, 0)

/**
 * Times are compared as text, which works because they share one format with the year first. The
 * order of the checks leaves the last line only projects between their first and last day.
 */
function stateOn(now: string, begin: string, lastDay: string, random: Random) {
  if (begin > now) return PROJECT_STATE.notStarted
  if (`${lastDay} 09:00:00` < now) return PROJECT_STATE.archived
  // One in ten is paused. The draw happens only in this case, so a change of dates can shift the
  // random values of what follows.
  return random.chance(0.1) ? PROJECT_STATE.paused : PROJECT_STATE.ongoing
}

/** Fills in the form of a project based on a demand. */
function answers(world: World, { fields }: WorkflowConfig, demand: Demand, random: Random) {
  const region = demand.demandAddressCode
  const day = (days: number) => dayAfter(demand.createTime, days)
  // Joins the region's full name, its code and a street with commas. Name and code come from the
  // same demand and so agree.
  const address = `${fullRegionName(region)},${region},创新路${random.whole(1, 200)}号`
  const { createUser, createTime } = demand
  // Wraps one attachment in a list and labels it with the field's id. Both makers take the same
  // arguments, so either can be passed in.
  const files = (maker: typeof measurements, name: string) => [
    maker(world, random, fieldId(name), createUser, createTime),
  ]
  // Holds a value for each known field name, whether or not this template asks for it, so the
  // draws do not depend on the template's fields. Amounts are drawn as whole numbers and scaled: a
  // yield of 960 to 995 becomes 96 to 99.5.
  const given: Record<string, unknown> = {
    product: demand.productId,
    demand: demand.id,
    customer: demand.customerId,
    application: random.pick(['消费电子', '工业控制', '汽车电子']),
    yearlyNeed: demand.productBatch,
    targetPrice: random.whole(600, 30_000) / 10_000,
    massProduction: demand.expectDate,
    board: '1',
    boardNum: random.whole(1, 5),
    rivals: [
      { [fieldId('rivalModel')]: `M${random.digits(5)}`, [fieldId('rivalPrice')]: random.whole(700, 32_000) / 10_000 },
    ],
    sampleNum: random.whole(1, 10) * 10,
    sendTo: address,
    yield: random.whole(960, 995) / 10,
    goal: '引脚兼容现有型号，静态功耗降低三成，\n成本不高于上一代。',
    process: random.pick(['0.18μm BCD', '55nm CMOS']),
    markets: random.some(['消费电子', '工业控制', '汽车电子'], 2).join(';'),
    budget: random.whole(8000, 60_000) / 100,
    tapeOut: day(120),
    datasheet: files(measurements, 'datasheet'),
    drawing: files(boardPicture, 'drawing'),
    costs: ['流片', '封装测试'].map((item) => ({
      [fieldId('costItem')]: item,
      [fieldId('costAmount')]: random.whole(500, 20_000) / 100,
      [fieldId('offer')]: [],
    })),
    severity: random.pick(['一般', '严重']),
    symptom: '整机老化两小时后输出电压跌落，重新上电恢复正常。',
    failure: files(boardPicture, 'failure'),
    returned: random.pick(['1', '0']),
    returnedNum: random.whole(1, 30),
    answerBy: `${day(10)} 18:00`,
    validFrom: day(30),
    scope: '供货',
    yearlyAmount: random.whole(50_000, 900_000) / 100,
    signedAt: address,
    contract: files(measurements, 'contract'),
  }
  // Fields of the `answer` type contain further fields, which are asked for in their own right, so
  // their ids are collected as well.
  const asked = new Set(
    fields
      .flatMap((field) => [field, ...(field.type === FIELD_TYPE.answer ? field.detailFields! : [])])
      .map(({ id }) => id),
  )
  // Translates names into field ids, then drops what the form lacks. Only the outer level is
  // filtered: rows in lists such as `rivals` and `costs` keep their columns.
  return Object.fromEntries(
    Object.entries(given)
      .map(([name, value]) => [fieldId(name), value])
      .filter(([id]) => asked.has(id as string)),
  )
}
