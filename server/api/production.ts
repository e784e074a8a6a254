import { same } from '@/shared/codes'
import { FAB_DATA, PACKAGING_ORDERS, PACKAGING_PROGRESS, RETURN_PLAN, WAFERS_OUT } from '@/shared/modules'
import { WHOSE } from '@/shared/recordTypes'
import { products } from '../data/product'
import { packagingOrders, waferLots, type PackagingOrder } from '../data/production'
import { area, type Ask } from '../store/area'
import { arranged } from '../store/ownColumns'
import { reading } from '../store/records'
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

/** The newest first; those of followed products alone, when they are asked for. */
function orders({ world, user, input }: Ask): PackagingOrder[] {
  const all = [...world.table(packagingOrders).of(user.accKey)].reverse()
  if (!same(input.pageListType, WHOSE.followed)) return all
  return all.filter(({ productId }) => world.table(products).find(productId)?.followers.includes(user.id))
}

area('fzProgressSummary')
  .get('queryFieldConf', (ask) => arranged(ask, PACKAGING_PROGRESS, progressFields))
  .post('queryList', (ask) => reportOf(ask, PACKAGING_PROGRESS, progressFields, progressRows(orders(ask), ask.world)))

area('returnPlan')
  .get('queryFieldConf', (ask) => arranged(ask, RETURN_PLAN, planFields(ask.input.tabType)))
  .post('queryList', (ask) =>
    reportOf(ask, RETURN_PLAN, planFields(ask.input.tabType), planRows(orders(ask), ask.world, ask.input.tabType)),
  )

area('unonlineSummary')
  .get('queryFieldConf', (ask) => arranged(ask, PACKAGING_ORDERS, orderFields))
  .post('queryList', (ask) => reportOf(ask, PACKAGING_ORDERS, orderFields, orderRows(orders(ask), ask.world)))

area('fabData')
  .get(':code/queryFieldConf', (ask) => arranged(ask, String(ask.input.code), waferFields))
  .post('queryList', (ask) => {
    const { world, user, input } = ask
    const rows = waferRows([...world.table(waferLots).of(user.accKey)].reverse(), world)
    return reportOf(
      ask,
      FAB_DATA,
      waferFields,
      rows.filter(({ fab, isOut }) => fab === input.showName && isOut === same(input.businessCode, WAFERS_OUT)),
    )
  })

/** Forms read the batches under one word. Fields with a scope of their own offer and find them under the other. */
reading('engineerBatchProgress', engineeringBatches)
  .without(
    'queryPage',
    'queryDropDownListJurisdiction',
    ':id/findEngineerBatchProgress',
    ':id/findEngineerBatchProgressForApp',
  )
  .get(':id/findEngineeringBatchProgress', ({ one, stored }) => stored(one()))
reading('engineeringBatchProgress', engineeringBatches).without(
  'queryFieldConf',
  'queryList',
  'queryDropDownList',
  ':id/findEngineeringBatchProgress',
  ':id/findEngineeringBatchProgressForApp',
)
