/*
 * Serves the tables on packaging orders and wafer lots, and the engineering batches that forms
 * refer to. For each table, one operation returns the columns and another the rows, both built on
 * the same field definitions. The rows are calculated from the data of the user's firm before
 * reportOf() receives them. Three of the tables start from the same list of orders, so the filter
 * for followed products works alike in them.
 */
import { same } from '@/shared/codes'
import { FAB_DATA, PACKAGING_ORDERS, PACKAGING_PROGRESS, RETURN_PLAN, WAFERS_OUT } from '@/shared/modules'
import { PAGE_LIST_TYPE } from '@/shared/recordTypes'
import { products } from '../data/product'
import { packagingOrders, waferLots, type PackagingOrder } from '../data/production'
import { area, type Context } from '../store/area'
import { withColumnSettings } from '../store/columnSettings'
import { readOperations } from '../store/records'
import { reportOf } from '../store/reports'
import {
  engineeringBatches,
  orderFields,
  orderRows,
  planFields,
  planRows,
  progressFields,
  progressRows,
  waferFields,
  waferRows,
} from './productionTables'

/** Returns the packaging orders, newest first; on request, only those of followed products. */
function orders({ world, user, input }: Context): PackagingOrder[] {
  // The spread makes a copy, as reverse() works in place and would otherwise turn round the list
  // that ofFirm() returned.
  const all = [...world.table(packagingOrders).ofFirm(user.accKey)].reverse()
  // An order whose product cannot be found does not count as followed, since the optional chain
  // then yields undefined.
  if (!same(input.pageListType, PAGE_LIST_TYPE.followed)) return all
  return all.filter(({ productId }) => world.table(products).find(productId)?.followers.includes(user.id))
}

area('fzProgressSummary')
  .get('queryFieldConf', (ctx) => withColumnSettings(ctx, PACKAGING_PROGRESS, progressFields))
  .post('queryList', (ctx) => reportOf(ctx, PACKAGING_PROGRESS, progressFields, progressRows(orders(ctx), ctx.world)))

// Columns and rows both depend on the tab, so the two operations must read the same tabType;
// otherwise the columns would not fit the way the rows are grouped.
area('returnPlan')
  .get('queryFieldConf', (ctx) => withColumnSettings(ctx, RETURN_PLAN, planFields(ctx.input.tabType)))
  .post('queryList', (ctx) =>
    reportOf(ctx, RETURN_PLAN, planFields(ctx.input.tabType), planRows(orders(ctx), ctx.world, ctx.input.tabType)),
  )

area('unonlineSummary')
  .get('queryFieldConf', (ctx) => withColumnSettings(ctx, PACKAGING_ORDERS, orderFields))
  .post('queryList', (ctx) => reportOf(ctx, PACKAGING_ORDERS, orderFields, orderRows(orders(ctx), ctx.world)))

area('fabData')
  .get(':code/queryFieldConf', (ctx) => withColumnSettings(ctx, String(ctx.input.code), waferFields))
  .post('queryList', (ctx) => {
    const { world, user, input } = ctx
    // isOut exists only on the calculated rows, so the filter has to come after waferRows(). A
    // businessCode of WAFERS_OUT keeps the finished lots; any other value, or none, keeps those
    // still in production.
    const rows = waferRows([...world.table(waferLots).ofFirm(user.accKey)].reverse(), world)
    return reportOf(
      ctx,
      FAB_DATA,
      waferFields,
      rows.filter(({ fab, isOut }) => fab === input.showName && isOut === same(input.businessCode, WAFERS_OUT)),
    )
  })

/**
 * Engineering batches have two API names: forms read them under the first, fields with a data scope of their own under
 * the second.
 */
readOperations('engineerBatchProgress', engineeringBatches)
  .without(
    'queryPage',
    'queryDropDownListJurisdiction',
    ':id/findEngineerBatchProgress',
    ':id/findEngineerBatchProgressForApp',
  )
  .get(':id/findEngineeringBatchProgress', ({ one, formReply }) => formReply(one()))
// Both names share one module definition, so a change to its fields or filters reaches both.
readOperations('engineeringBatchProgress', engineeringBatches).without(
  'queryFieldConf',
  'queryList',
  'queryDropDownList',
  ':id/findEngineeringBatchProgress',
  ':id/findEngineeringBatchProgressForApp',
)
