/** The records of all modules that the user follows. */
import { sortByKey_desc } from '@/shared/lists'
import { BUGS, CUSTOMERS, DEMANDS, PRODUCTS, WIKI } from '@/shared/modules'
import { FOLLOWED_TYPE } from '@/shared/recordTypes'
import { projects, type Project } from '../data/project'
import { statistics, type Statistic } from '../data/statistics'
import { area, type Context } from '../store/area'
import { recordModuleOf, valuesOf } from '../store/module'
import { paged } from '../store/paging'
import { recordsOf } from '../store/records'
import type { Stored } from '../store/table'
import { progressOf } from './projectPlans'
import { definitionOf, pointsOf } from './statistics'

/**
 * Fields that a module adds to the common ones, by module code. They are spread last in the reply,
 * so they can also replace a common field; a module without an entry adds nothing.
 */
const detailsOf: Record<string, (ctx: Context, record: Stored) => object> = {
  [projects.code]: (ctx, record) => {
    const project = record as Project
    const {
      workflowProgressBar,
      lastMilestoneId,
      lastMilestone: lastMilestoneName,
      lastMilestoneContinuousTime,
    } = progressOf(ctx, project)
    // Replaces the common id by relId and passes the project's own id as workflowId.
    return {
      id: project.relId,
      workflowId: project.id,
      workflowDetailVo: {
        workflowProgressBar,
        milestoneInfo: { lastMilestoneId, lastMilestoneName, lastMilestoneContinuousTime },
      },
    }
  },
  [statistics.code]: (ctx, record) => {
    const statistic = record as Statistic
    // The points are calculated for each request and placed inside the definition, so the chart
    // can be drawn without another request.
    return { statisDefinitionVo: { ...definitionOf(ctx, statistic), statisData: pointsOf(ctx, statistic) } }
  },
}

/** The module of each type. */
const KINDS = {
  [FOLLOWED_TYPE.customer]: CUSTOMERS,
  [FOLLOWED_TYPE.demand]: DEMANDS,
  [FOLLOWED_TYPE.project]: projects.code,
  [FOLLOWED_TYPE.statistic]: statistics.code,
  [FOLLOWED_TYPE.wiki]: WIKI,
  [FOLLOWED_TYPE.bug]: BUGS,
  [FOLLOWED_TYPE.product]: PRODUCTS,
}

area('workBench')
  /** Newest first. */
  .post('queryPage', (ctx) => {
    // Object.entries turns the type into a string, so the reply contains '3' rather than 3. The
    // createTime is lifted out of the record to let records of different modules be sorted
    // together.
    const followed = Object.entries(KINDS).flatMap(([type, code]) =>
      recordsOf(ctx, code)
        .all()
        .filter(({ followers }) => followers.includes(ctx.user.id))
        .map((record) => ({ type, code, record, createTime: record.createTime })),
    )
    return paged(sortByKey_desc(followed, 'createTime'), ctx.input, ({ type, code, record }) => {
      const { id, createUser, createTime } = record
      // The title field differs between modules, so its key is looked up and its value renamed to
      // name: with the title workflowName, name receives the value of workflowName. Each code in
      // KINDS must therefore belong to a record module.
      const { chargeUser, [recordModuleOf(code)!.title]: name } = valuesOf(record)
      return { type, id, name, createTime, createUser, chargeUser, ...detailsOf[code]?.(ctx, record) }
    })
  })
