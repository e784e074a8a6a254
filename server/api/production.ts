import { same } from '@/shared/codes'
import { area, type Ask } from '../area'
import { packagingOrders, waferLots, type PackagingOrder } from '../data/production'
import { products } from '../data/product'
import { arranged } from '../ownColumns'
import { engineeringBatches, orderFields, orderRows, planFields, planRows, progressFields, progressRows, waferFields, waferRows } from '../production'
import { FOLLOWED, reading } from '../records'
import { reportOf } from '../reports'

/** The newest first; those of followed products alone, when they are asked for. */
function orders({ world, user, input }: Ask): PackagingOrder[] {
  const all = [...world.table(packagingOrders).of(user.accKey)].reverse()
  if (!same(input.pageListType, FOLLOWED)) return all
  return all.filter(({ productId }) => world.table(products).find(productId)?.followers.has(user.id))
}

export const fzProgressSummary = area('fzProgressSummary')
  .get('queryFieldConf', (ask) => arranged(ask, '10571', progressFields))
  .post('queryList', (ask) => reportOf(ask, '10571', progressFields, progressRows(orders(ask), ask.world)))

export const returnPlan = area('returnPlan')
  .get('queryFieldConf', (ask) => arranged(ask, '10591', planFields(ask.input.tabType)))
  .post('queryList', (ask) => reportOf(ask, '10591', planFields(ask.input.tabType), planRows(orders(ask), ask.world, ask.input.tabType)))

export const unonlineSummary = area('unonlineSummary')
  .get('queryFieldConf', (ask) => arranged(ask, '10611', orderFields))
  .post('queryList', (ask) => reportOf(ask, '10611', orderFields, orderRows(orders(ask), ask.world)))

/** What a fab tells in one of its tables, by the table's code: the wafers that are being made, or those that are out. */
const WAFERS_OUT = '103102'

export const fabData = area('fabData')
  .get(':code/queryFieldConf', (ask) => arranged(ask, String(ask.input.code), waferFields))
  .post('queryList', (ask) => {
    const { world, user, input } = ask
    const rows = waferRows([...world.table(waferLots).of(user.accKey)].reverse(), world)
    return reportOf(ask, '1031', waferFields, rows.filter(({ fab, isOut }) => fab === input.showName && isOut === same(input.businessCode, WAFERS_OUT)))
  })

/** Forms spell the word in both ways. */
export const engineeringBatchProgress = reading('engineeringBatchProgress', engineeringBatches)
export const engineerBatchProgress = reading('engineerBatchProgress', engineeringBatches)
  .get(':id/findEngineeringBatchProgress', ({ one, stored }) => stored(one()))
