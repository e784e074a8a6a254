/**
 * Tables calculated from records: forecasts, progress, plans. Their rows hold values by `formCode`, as records do, and
 * are searched, filtered and paged like them:
 *   area('returnPlan')
 *     .get('queryFieldConf', (ctx) => withColumnSettings(ctx, CODE, fields))
 *     .post('queryList', (ctx) => reportOf(ctx, CODE, fields, rows))
 */
import type { FieldConf } from '@/shared/fieldConf'
import { RIGHT } from '@/shared/rights'
import type { Context } from './area'
import { textsOf } from './module'
import { paged } from './paging'
import { need } from './rights'
import { testsOf } from './search'

/** Returns one page of the rows that match the request's search and filters. */
export function reportOf<R extends { id: number }>(ctx: Context, code: string, fields: FieldConf[], rows: R[]) {
  need(ctx, code + RIGHT.view)
  const tests = testsOf<R>(ctx, fields, ctx.input)
  const texts = textsOf(ctx, fields)
  return paged(
    rows.filter((row) => tests.every((test) => test(row))),
    ctx.input,
    (row) => ({ ...row, ...texts(row) }),
  )
}
