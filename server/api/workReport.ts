/*
 * Stores work reports, which a user sends to one reviewer and copies to colleagues, and answers
 * queries about them. When saving, the posted input is checked field by field and then added to
 * the table in one step; when reading, `reportReply` adds the current names of people and related
 * records. Both directions share `SUBJECTS`: its `find` turns a posted reference into a stored id,
 * and its `name` later turns that id into a title. A report starts in state '0' and its reviewer
 * moves it to '1', while each item has a state of its own.
 */
import dayjs from 'dayjs'
import { entryOf, same } from '@/shared/codes'
import { CUSTOMERS, DEMANDS, PROJECTS, TASKS, WORK_REPORTS } from '@/shared/modules'
import { ITEM_STATE, REPORT_TYPE } from '@/shared/reports'
import { RIGHT } from '@/shared/rights'
import { projects, type Project } from '../data/project'
import { tasks } from '../data/task'
import { isCopiedTo, monthOf, weekOf, workReports, type ReportItem, type WorkReport } from '../data/workReport'
import type { Context, Input } from '../store/area'
import { discussionOf } from '../store/comments'
import { dateTest, dayAfter, isDate, periodTest } from '../store/dates'
import { listIn, recordsIn, textIn } from '../store/input'
import { titlesOf } from '../store/module'
import { done, refuse } from '../store/outcome'
import { readOnly, recordsOf, type RecordsContext } from '../store/records'
import { need } from '../store/rights'
import { edit } from '../store/transaction'
import { authorOf } from '../store/users'

type ReportContext = Context & RecordsContext<WorkReport>

/** The records that the items of a report can refer to: how they are found and named. */
const SUBJECTS: Record<
  string,
  { find: (ctx: Context, id: unknown) => number; name: (ctx: Context, id: number) => object }
> = {
  [TASKS]: {
    // Keeps the id of the record that was found instead of the posted value, so the stored
    // reference has the record's own type even if a form posts text.
    find: (ctx, id) => recordsOf(ctx, TASKS).one(id).id,
    name(ctx, id) {
      const task = ctx.world.table(tasks).find(id)
      return { associateName: task && `${task.taskContent}（${titlesOf(ctx)(projects.code, task.workflowId)}）` }
    },
  },
  [PROJECTS]: {
    // Items refer to a project by its `relId`, not by its `id` as with the other modules. `name`
    // below must therefore search by `relId` as well.
    find: (ctx, id) =>
      recordsOf<Project>(ctx, projects.code)
        .all()
        .find(({ relId }) => same(relId, id))?.relId ?? refuse('项目不存在或您不是项目成员'),
    // The strict comparison works because `find` has stored the project's own `relId`. If the
    // project no longer exists, the name is undefined and `businessIdStr` is empty, but the report
    // can still be read.
    name({ world, user }, id) {
      const project = world
        .table(projects)
        .ofFirm(user.accKey)
        .find(({ relId }) => relId === id)
      // The reply contains both keys of a project: `businessId` stays the `relId` from the item,
      // and `businessIdStr` carries the project's `id` as text.
      return { associateName: project?.workflowName, businessIdStr: String(project?.id ?? '') }
    },
  },
  ...Object.fromEntries(
    [DEMANDS, CUSTOMERS].map((code) => [
      code,
      {
        find: (ctx: Context, id: unknown) => recordsOf(ctx, code).one(id).id,
        name: (ctx: Context, id: number) => ({ associateName: titlesOf(ctx)(code, id) }),
      },
    ]),
  ),
}
/**
 * Used for saving and for reading, so a code must stay in `SUBJECTS` as long as stored items use
 * it; otherwise their reports can no longer be shown.
 */
const subjectOf = (code: unknown) => entryOf(SUBJECTS, code) ?? refuse('细则关联的业务有误')

/** Returns the related records, which older forms post as lists of ids. */
const relatedIn = (input: Input) =>
  [
    ['workReportProjectList', 'projectId', PROJECTS],
    ['workReportDemandList', 'demandId', DEMANDS],
  ].flatMap(([list, id, businessCode]) =>
    recordsIn(input[list], '关联业务').map((record): Input => ({ businessCode, businessId: record[id] })),
  )

/** Returns the posted items. In existing items, only the text can change. */
const itemsIn = (ctx: Context, before: ReportItem[] = []) =>
  [...recordsIn(ctx.input.workReportContentList, '细则'), ...relatedIn(ctx.input)].map((posted): ReportItem => {
    const workReportContent = textIn(posted.workReportContent, '工作内容')
    // Looks only among the items of the report being edited. A new report passes no earlier items,
    // so everything posted with it gets a new id.
    const known = before.find(({ reportContentId }) => same(reportContentId, posted.reportContentId))
    // The posted business code, id and state are ignored here, so an edit keeps the progress of an
    // item. Items that are not posted are missing from the result, and `edit` replaces the whole
    // list with it, which removes them.
    if (known) return { ...known, workReportContent }
    return {
      reportContentId: ctx.world.nextId(),
      businessCode: String(posted.businessCode),
      businessId: subjectOf(posted.businessCode).find(ctx, posted.businessId),
      workReportContent,
      reportContentState: ITEM_STATE.open,
      reportExplain: '',
    }
  })

/**
 * An unknown id gives an undefined `accKey`, which differs from the user's, so missing people and
 * people of other firms are refused with the same message.
 */
const colleagueIn = ({ world, user }: Context, id: unknown) => {
  const colleague = world.user(id)
  return colleague?.accKey === user.accKey ? colleague.id : refuse('人员不存在')
}

/** No report covers more than a month. */
const MAX_DAYS = 31

function periodIn({ reportType, ...input }: Input) {
  const dates = ['reportStartDate', 'reportEndDate'].map((key) => textIn(input[key], '报告日期', 10))
  const reportDate = textIn(input.reportDate, '报告日期', 100)
  // A daily report covers just its `reportDate`: 2024-05-01 becomes both start and end, whatever
  // range was posted. For the other types, `reportDate` only has to be non-empty and need not be a
  // date.
  const [reportStartDate, reportEndDate] = same(reportType, REPORT_TYPE.daily) ? [reportDate, reportDate] : dates
  // Comparing dates as text gives calendar order only if they have a fixed width and begin with
  // the year, so both are tested with `isDate` first.
  const isPeriod = [reportStartDate, reportEndDate].every(isDate) && reportStartDate <= reportEndDate
  // The order matters: `dayAfter` is reached only when both dates have passed the test above.
  if (!isPeriod || reportEndDate > dayAfter(reportStartDate, MAX_DAYS) || !reportDate) refuse('报告日期有误')
  return { reportDate, reportStartDate, reportEndDate, thWeek: textIn(input.thWeek, '周数', 10) }
}

/**
 * Names are looked up for each reply and not stored with the report, so a renamed person or record
 * appears under the new name. In `workReportUserList`, the reviewer comes first with type 1,
 * followed by the copied colleagues with type 2.
 */
function reportReply(ctx: ReportContext, report: WorkReport) {
  const { id, reportType, reportDate, reportState, reviewUser, copyUsers, createUser, createTime, items } = report
  // Takes the type first and the id second, so that `reportUser(2)` can be passed straight to
  // `map`.
  const reportUser = (userType: number) => (userId: number) => ({
    userId,
    userType,
    userName: ctx.world.nameOf(userId),
  })
  return {
    id,
    reportType,
    reportDate,
    reportState,
    workSummary: ctx.displayReply(report).workSummary,
    createTime,
    ...authorOf(ctx, createUser),
    reviewType: reviewUser === ctx.user.id ? 1 : 0,
    workReportUserList: [reportUser(1)(reviewUser), ...copyUsers.map(reportUser(2))],
    workReportContentList: items.map((item) => ({
      ...item,
      ...subjectOf(item.businessCode).name(ctx, item.businessId),
    })),
    ...discussionOf(ctx, WORK_REPORTS, id),
  }
}

/**
 * Ordered like the result of `day()` in dayjs, where Sunday is 0. For 2024-05-01, a Wednesday, it
 * returns 3, so the heading is "2024-05-01 星期三".
 */
const WEEKDAYS = ['日', '一', '二', '三', '四', '五', '六']
const heading = (day: string) => `${day} 星期${WEEKDAYS[dayjs(day).day()]}`
const WRITTEN = 2

/** Returns the reports that the user has received or written, depending on the list type, grouped by day. */
function byDay(ctx: ReportContext) {
  need(ctx, WORK_REPORTS + RIGHT.view)
  const { user, input, all } = ctx
  const { listType, reportType, reportState, submitUser, submitTime, reportDateScreen } = input
  // `submitTime` filters by the time of creation, whereas `reportDateScreen` filters by the period
  // that the report covers. A filter that is not set lets everything pass.
  const isSent = submitTime ? dateTest(submitTime) : () => true
  const isAbout = reportDateScreen ? periodTest(reportDateScreen) : () => true
  // A filter that is missing, null or empty matches every value.
  const isMatch = (wanted: unknown, value: unknown) => same(wanted ?? '', '') || same(wanted, value)
  // A map keeps the order of insertion, so the days appear in the order in which `all` returns
  // their first reports.
  const days = new Map<string, object[]>()
  for (const report of all()) {
    // Every list type other than `WRITTEN`, even a missing one, selects the received reports:
    // those to review and those copied to the user.
    const isListed = same(listType, WRITTEN)
      ? report.createUser === user.id
      : report.reviewUser === user.id || isCopiedTo(report, user)
    if (
      !isListed ||
      !isMatch(reportType, report.reportType) ||
      !isMatch(reportState, report.reportState) ||
      !isMatch(submitUser, report.createUser)
    )
      continue
    if (!isSent(report.createTime) || !isAbout(report.reportStartDate, report.reportEndDate)) continue
    const name = heading(report.createTime.slice(0, 10))
    const { id, createTime, createUser } = report
    const row = {
      id,
      reportType: report.reportType,
      reportState: report.reportState,
      createTime,
      ...authorOf(ctx, createUser),
    }
    days.set(name, [...(days.get(name) ?? []), row])
  }
  // Each day becomes an object with a single key. Two reports of one day give `[{ '2024-05-01
  // 星期三': [row, row] }]`.
  return Array.from(days, ([name, rows]) => ({ [name]: rows }))
}

/**
 * Being able to read a report is not enough to change it: its reviewer and the copied colleagues
 * are refused here. `edit` relies on the id in the request, `delete` passes each id itself.
 */
const ownReport = ({ one, user }: ReportContext, id?: unknown) => {
  const report = one(id)
  return report.createUser === user.id ? report : refuse('只能修改自己的报告')
}

/**
 * Counting back starts at 0, so both lists begin with the current week or month and continue with
 * the 11 before it.
 */
const [WEEKS, MONTHS] = [12, 12]

readOnly('workReport', workReports)
  .get(':id/findWorkReport', (ctx) => reportReply(ctx, ctx.one()))
  .get('queryListForApp', byDay)
  .get('findWeekList', ({ world }) =>
    Array.from({ length: WEEKS }, (_, ago) => weekOf(dayjs(world.now()).subtract(ago, 'week'))),
  )
  .get('findMonthList', ({ world }) =>
    Array.from({ length: MONTHS }, (_, ago) => monthOf(dayjs(world.now()).startOf('month').subtract(ago, 'month'))),
  )
  /** Returns the recipients of the user's last report of a type. */
  .get(':reportType/findBizWorkReport', ({ all, user, input }) => {
    // `find` stops at the first match, so this is the latest report only as long as `all` returns
    // the newest first.
    const last = all().find(
      ({ createUser, reportType }) => createUser === user.id && same(reportType, input.reportType),
    )
    // The keys and shapes are those that `save` reads, so a form can post these recipients back
    // unchanged. Without an earlier report, the reply is an empty object.
    return last
      ? {
          reviewUser: last.reviewUser,
          deptId: last.deptIds,
          workReportUserList: last.copyUsers.map((userId) => ({ userId })),
        }
      : {}
  })
  .post('save', (ctx) => {
    const { world, user, input, table } = ctx
    // All users who can view reports can write them.
    need(ctx, WORK_REPORTS + RIGHT.view)
    // Stores the constant from `REPORT_TYPE` and not the posted value, so later comparisons do not
    // depend on how a form wrote it.
    const reportType = Object.values(REPORT_TYPE).find((type) => same(type, input.reportType)) ?? refuse('报告类型有误')
    const deptIds = listIn(input.deptId, '抄送部门').map(Number)
    // An id that is not a number becomes NaN, matches no department and is refused like an unknown
    // one. An empty list is accepted.
    if (deptIds.some((id) => world.depts.find((dept) => dept.id === id)?.accKey !== user.accKey)) refuse('部门不存在')
    // All checks in the argument run before `add` is called, so a refusal leaves no half-filled
    // report. Copied users are reduced to a set after they have been resolved to ids, so a person
    // posted twice is stored once.
    const { id } = table.add({
      accKey: user.accKey,
      createUser: user.id,
      createTime: world.now(),
      reportType,
      ...periodIn(input),
      deptIds,
      reviewUser: colleagueIn(ctx, input.reviewUser),
      copyUsers: [
        ...new Set(recordsIn(input.workReportUserList, '抄送人').map(({ userId }) => colleagueIn(ctx, userId))),
      ],
      workSummary: textIn(input.workSummary, '工作总结'),
      reportState: '0',
      items: itemsIn(ctx),
    })
    return done('提交成功', id)
  })
  .post('edit', (ctx) => {
    const report = ownReport(ctx)
    // Only these two fields are assigned. The type, period, recipients and review state stay as
    // they were saved.
    Object.assign(edit(report), {
      workSummary: textIn(ctx.input.workSummary, '工作总结'),
      items: itemsIn(ctx, report.items),
    })
    return done('修改成功')
  })
  .post('delete', (ctx) => {
    // The first pass checks every report before the second removes any, so one report by somebody
    // else refuses the whole request.
    listIn(ctx.input.ids, '报告')
      .map((id) => ownReport(ctx, id))
      .forEach((report) => ctx.table.remove(report))
    return done('删除成功')
  })
  .postForm('reviewWorkReport', ({ one, user }) => {
    const report = one()
    if (report.reviewUser !== user.id) refuse('您无权限批阅该报告')
    // The state goes from '0' to '1' only once. The reviewer is checked first, so other users get
    // the same refusal whether or not the report has been reviewed.
    if (same(report.reportState, 1)) refuse('该报告已批阅')
    edit(report).reportState = '1'
    return done('批阅成功')
  })
  /** Changes the states of items. Both the author and the reviewer of a report can do this. */
  .post('editWorkReportContent', ({ one, user, input }) => {
    const report = one()
    if (![report.createUser, report.reviewUser].includes(user.id)) refuse('只有报告人和批阅人可以变更细则状态')
    // Collects all changes before applying any, so an unknown item or state refuses the whole
    // list. The posted `id` is the item's `reportContentId` and is looked up in this report only.
    const changes = recordsIn(input.workReportContentList, '细则').map(({ id, reportContentState, reportExplain }) => ({
      item: report.items.find(({ reportContentId }) => same(reportContentId, id)) ?? refuse('细则不存在或已被删除'),
      state: {
        reportContentState:
          Object.values(ITEM_STATE).find((state) => same(state, reportContentState)) ?? refuse('请选择细则状态'),
        reportExplain: textIn(reportExplain, '报告说明'),
      },
    }))
    // Changes are applied in the posted order; if an item is listed twice, the last entry wins.
    changes.forEach(({ item, state }) => Object.assign(edit(item), state))
    return done('状态已变更')
  })
