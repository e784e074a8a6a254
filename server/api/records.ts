/*
 * Sets up the record modules for bugs, articles, products and contacts, and chains extra GET
 * routes onto the last three. Each extra route first fetches its record through `one`, then builds
 * a reply from it: an article with its discussion and linked demands, a product as counts over the
 * bug and demand tables, a contact as `stored` gives it.
 */
import { discussionOf } from '../comments'
import { bugs } from '../data/bugList'
import { demands } from '../data/demand'
import { linkmen } from '../data/linkman'
import { products } from '../data/product'
import { wikis } from '../data/wiki'
import { keysOf } from '../fields'
import { records } from '../records'
import { relatedTo } from './relations'

/** The states of a demand once samples have gone out. */
const SAMPLED = [3, 4, 5].map((state) => keysOf('1002')(2, state))

export const bugList = records('bugList', bugs)
export const wiki = records('wiki', wikis)
  .get(':id/findWikiForApp', (ask) => {
    const record = ask.one()
    const related = relatedTo(ask, wikis.code, record.id)
    // `related` has no entry for a module without readable links, so `?? []` keeps `demand` a
    // list.
    return { ...ask.shown(record), ...discussionOf(ask, wikis.code, record.id), demandProjectBugWikiMap: { demand: related[demands.code] ?? [] } }
  })
export const product = records('product', products)
  /** What became of a product, in numbers. */
  .get('getReportStatistics/:id', ({ world, one }) => {
    const { id } = one()
    // Two matching demands of one customer with batches 100 and 20 give 1 customer, 2 projects and
    // a total of 120.
    const sampled = world.table(demands).all().filter(({ productId, demandState }) => productId === id && SAMPLED.includes(demandState))
    return {
      bugNum: world.table(bugs).all().filter(({ productId }) => productId === id).length,
      sendSampleCustomerNum: new Set(sampled.map(({ customerId }) => customerId)).size,
      sendSampleProjectNum: sampled.length,
      sendSampleTotalNum: sampled.reduce((sum, { productBatch }) => sum + Number(productBatch), 0),
    }
  })

export const linkman = records('linkman', linkmen)
  .get(':id/find', ({ one, stored }) => stored(one()))
