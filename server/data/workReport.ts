/*
 * Defines daily, weekly and monthly work reports: their periods, who may see them, and the sample
 * reports. The sample first lists the past periods, then lets each colleague report on most of
 * them. For each report, workFinder's function picks records that fit the author and the period,
 * and stateOf decides how far each item got. One generator is shared by all these steps, so their
 * order affects every later draw.
 */
import dayjs, { type Dayjs } from 'dayjs'
import isoWeek from 'dayjs/plugin/isoWeek.js'
import { CUSTOMERS, DEMANDS, PROJECTS, TASKS, WORK_REPORTS } from '@/shared/modules'
import { mondayOf } from '@/shared/dates'
import { ITEM_STATE, REPORT_TYPE } from '@/shared/reports'
import { dayAfter, timeText } from '../store/dates'
import { fieldsOf, lines, relation, system, text } from '../store/fields'
import type { User } from '../store/firm'
import type { RecordModule } from '../store/module'
import { Random } from '../store/random'
import { grouped, type New, type Stored } from '../store/table'
import type { World } from '../store/world'
import { customers } from './customer'
import { demands } from './demand'
import { COLLEAGUE_IDS, ownFirm } from './people'
import { projects } from './project'
import { tasks } from './task'

// weekOf needs this plugin for isoWeek and isoWeekYear, so it must be loaded before the first
// call.
dayjs.extend(isoWeek)

/** A user's report on a day, week or month, to be reviewed by another user. */
export interface WorkReport extends Stored {
  reportType: string
  /** The period as text, and its first and last day. */
  reportDate: string
  reportStartDate: string
  reportEndDate: string
  /**
   * The ISO week number as text; sample reports on a day or month leave it empty.
   */
  thWeek: string
  reviewUser: number
  /** The recipients of a copy: users and whole departments. */
  copyUsers: number[]
  deptIds: number[]
  workSummary: string
  /** "1" when it has been reviewed. */
  reportState: string
  items: ReportItem[]
}

/** The work on one record. */
export interface ReportItem {
  /**
   * Identifies the item itself, not the record it is about; the sample takes it from world.nextId.
   */
  reportContentId: number
  /** The record; for projects its `relId`. */
  businessCode: string
  businessId: number
  workReportContent: string
  /** "1" open, "2" done, "3" cancelled, for the reason in `reportExplain`. */
  reportContentState: string
  reportExplain: string
}

const day = (date: Dayjs) => date.format('YYYY-MM-DD')

/**
 * The year in the text is the ISO week's year, not that of its Monday. A week from Monday 30
 * December to 5 January is week 1 of the new year, so Monday's own year would label it wrongly.
 */
export function weekOf(date: Dayjs) {
  const monday = mondayOf(date)
  const sunday = monday.add(6, 'day')
  const thWeek = String(monday.isoWeek())
  const dateRange = `${monday.isoWeekYear()}年第${thWeek}周（${monday.format('MM.DD')}～${sunday.format('MM.DD')}）`
  return { dateRange, startDate: day(monday), endDate: day(sunday), thWeek }
}
const dayOf = (date: Dayjs) => ({ dateRange: day(date), startDate: day(date), endDate: day(date) })
export const monthOf = (date: Dayjs) => ({
  dateRange: date.format('YYYY年M月'),
  startDate: day(date.startOf('month')),
  endDate: day(date.endOf('month')),
})

/** Whether a user got a copy of a report. A copy to the author's own department does not count for the author. */
export const isCopiedTo = ({ createUser, copyUsers, deptIds }: WorkReport, { id, deptIds: userDeptIds }: User) =>
  copyUsers.includes(id) || (createUser !== id && deptIds.some((dept) => userDeptIds.includes(dept)))

export const workReports: RecordModule<WorkReport> = {
  code: WORK_REPORTS,
  title: 'reportDate',
  fields: fieldsOf(WORK_REPORTS, [
    text('reportDate', '报告日期', system),
    relation('reviewUser', 'reviewUserName', '批阅人', 'user', system),
    lines('workSummary', '工作总结', system),
  ]),
  isVisible: (report, { user }) => [report.createUser, report.reviewUser].includes(user.id) || isCopiedTo(report, user),
  sample,
}

/**
 * Keyed by businessCode. Every code that workFinder can return needs a list here, since the text
 * of an item is picked from it.
 */
const DONE: Record<string, string[]> = {
  [TASKS]: [
    '高温段数据已测完，偏差在规格内。',
    '复测了启动波形，结论发给了项目组。',
    '物料到齐，第一轮测试已开始。',
    '按计划推进。\n剩余两项明天完成。',
  ],
  [DEMANDS]: [
    '和客户确认了参数，整理后交给应用工程。',
    '样品已寄出，跟进测试反馈。',
    '对比了两款替换型号，推荐方案已发客户。',
  ],
  [CUSTOMERS]: ['拜访采购，确认下季度用量。', '核对上月账单，无差异。', '和研发交流了新型号，对方愿意评估。'],
  [PROJECTS]: ['协调样品和测试资源，里程碑按期。', '和团队过了一遍风险，暂无延误。'],
}
/**
 * The empty daily text gives a report without a summary. reportOf leaves it out when there are no
 * items, so that a report is not blank altogether.
 */
const SUMMARIES: Record<string, string[]> = {
  [REPORT_TYPE.daily]: ['', '今日计划全部完成。', '下午处理了两起来料问题，明天继续跟进。'],
  [REPORT_TYPE.weekly]: [
    '本周重点工作按期完成。\n下周计划：跟进样品测试，准备客户评审。',
    '两项测试因设备占用顺延，已重新排期。\n下周优先补齐。',
  ],
  [REPORT_TYPE.monthly]: [
    '本月目标基本达成，重点客户进展顺利。\n下月重点：量产导入和交期保障。',
    '新增需求较多，应用支持压力偏大。\n下月重点：梳理优先级，减少重复测试。',
  ],
}

/** Each user writes one report for each period, so the number does not grow with the other sample data. */
const PERIODS = [
  {
    reportType: REPORT_TYPE.daily,
    count: 12,
    periodOf: (today: Dayjs, ago: number) => dayOf(today.subtract(ago, 'day')),
  },
  {
    reportType: REPORT_TYPE.weekly,
    count: 12,
    periodOf: (today: Dayjs, ago: number) => weekOf(today.subtract(ago, 'week')),
  },
  {
    reportType: REPORT_TYPE.monthly,
    count: 5,
    // For any day in March, ago = 1 gives the whole of February.
    periodOf: (today: Dayjs, ago: number) => monthOf(today.startOf('month').subtract(ago, 'month')),
  },
]
/**
 * Sunday is 0 and Saturday is 6, the only days that leave no remainder when divided by 6.
 */
const isWeekend = (date: string) => dayjs(date).day() % 6 === 0

function sample(world: World): New<WorkReport>[] {
  const random = new Random('workReports')
  const workOf = workFinder(world, random)
  // Counting from 1 skips the current, unfinished period. The empty thWeek comes before the
  // spread, so that the value from weekOf replaces it. Dropping weekends leaves 8 to 10 of the 12
  // daily periods.
  const periods = PERIODS.flatMap(({ reportType, count, periodOf }) =>
    Array.from({ length: count }, (_, i) => ({ reportType, thWeek: '', ...periodOf(world.today, i + 1) })),
  ).filter(({ reportType, endDate }) => reportType !== REPORT_TYPE.daily || !isWeekend(endDate))

  function reportOf(
    createUser: number,
    { reportType, dateRange, startDate, endDate, thWeek }: (typeof periods)[number],
  ): New<WorkReport> {
    const { deptIds } = world.user(createUser)!
    const leader = world.depts.find(({ id }) => id === deptIds[0])?.chargeUser
    // Takes the head of the author's first department, or else 101, or else 104, but never the
    // author. If 101 heads their own department, 104 reviews. One of the two fixed ids always
    // differs from the author, so a reviewer is always found.
    const reviewUser = [leader, 101, 104].find((id) => id && id !== createUser)!
    // Weekly reports are written on Friday.
    const written = dayjs(endDate).subtract(reportType === REPORT_TYPE.weekly ? 2 : 0, 'day')
    // Reports written more than four days ago are mostly reviewed, and their items mostly done.
    const isOld = written.isBefore(world.today.subtract(4, 'day'))
    // The items must be picked before the summary, whose choice depends on whether there are any.
    const items = workOf(createUser, startDate, endDate, reportType === REPORT_TYPE.daily ? 2 : 4)
    // The day of writing starts at midnight, so the minutes added for createTime fall between
    // 17:00 and 19:00: 1050 minutes make 17:30.
    return {
      accKey: ownFirm.accKey,
      createUser,
      createTime: timeText(written.add(random.whole(17 * 60, 19 * 60), 'minute')),
      reportType,
      reportDate: dateRange,
      reportStartDate: startDate,
      reportEndDate: endDate,
      thWeek,
      reviewUser,
      copyUsers: random.some(
        COLLEAGUE_IDS.filter((id) => ![createUser, reviewUser].includes(id)),
        random.whole(0, 2),
      ),
      deptIds: reportType === REPORT_TYPE.monthly ? deptIds : [],
      workSummary: random.pick(SUMMARIES[reportType].filter((text) => text || items.length)),
      reportState: random.chance(isOld ? 0.9 : 0.2) ? '1' : '0',
      items: items.map((item) => ({ reportContentId: world.nextId(), ...item, ...stateOf(random, isOld) })),
    }
  }
  // Each colleague skips about 15% of the periods. Sorting by time then mixes the authors, whose
  // reports were made one author after another.
  return COLLEAGUE_IDS.flatMap((id) =>
    periods.filter(() => random.chance(0.85)).map((period) => reportOf(id, period)),
  ).sort((a, b) => (a.createTime < b.createTime ? -1 : 1))
}

/**
 * The 6% of dropped items are taken out first, so the other chances apply to the remaining 94%:
 * for old reports 0.94 × 0.85, or about 80%, are done.
 */
function stateOf(random: Random, isOld: boolean) {
  if (random.chance(0.06)) return { reportContentState: ITEM_STATE.dropped, reportExplain: '客户调整计划，先暂停。' }
  return {
    reportContentState: random.chance(isOld ? 0.85 : 0.4) ? ITEM_STATE.done : ITEM_STATE.open,
    reportExplain: '',
  }
}

/**
 * Returns a function that picks what a user worked on in a period: their tasks, and one record of each type that they
 * are in charge of.
 */
function workFinder(world: World, random: Random) {
  // Tasks without a start date are left out, as the search below compares that date. Grouping once
  // spares a pass through all tasks for every report.
  const tasksOf = grouped(
    world
      .table(tasks)
      .all()
      .filter(({ startDate }) => startDate),
    ({ taskExecutor }) => taskExecutor,
  )
  const inCharge = [
    [DEMANDS, grouped(world.table(demands).all(), ({ chargeUser }) => chargeUser)],
    [CUSTOMERS, grouped(world.table(customers).all(), ({ chargeUser }) => chargeUser)],
    [PROJECTS, grouped(world.table(projects).all(), ({ chargeUser }) => chargeUser)],
  ] as const
  return (userId: number, from: string, to: string, most: number) => {
    // The day after the last one serves as an exclusive limit, so that times during the last day
    // still count.
    const end = dayAfter(to, 1)
    // Keeps tasks that overlap the period: begun before its end, and either unfinished or finished
    // no earlier than its first day.
    const onTasks = tasksOf(userId).filter(({ startDate, endDate }) => startDate < end && (!endDate || endDate >= from))
    const others = inCharge.flatMap(([businessCode, of]) => {
      // The record only has to exist by the end of the period; it may be much older.
      const known = of(userId).filter(({ createTime }) => createTime < end)
      return random
        .some(known, 1)
        .map((record) => ({ businessCode, businessId: 'relId' in record ? record.relId : record.id }))
    })
    // At most three tasks and one record of each other type are candidates, six in all. The number
    // drawn from them is limited by `most`.
    return random
      .some(
        [...onTasks.slice(-3).map(({ id }) => ({ businessCode: TASKS, businessId: id })), ...others],
        random.whole(1, most),
      )
      .map((item) => ({ ...item, workReportContent: random.pick(DONE[item.businessCode]) }))
  }
}
