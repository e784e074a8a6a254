/**
 * Tables that are worked out from records: forecasts, progress, plans. Their rows hold values under the `formCode` of the
 * fields, as records do, and are searched, filtered and paged like them:
 *   area('returnPlan').get('queryFieldConf', (ask) => arranged(ask, CODE, fields)).post('queryList', (ask) => reportOf(ask, CODE, fields, rows))
 */
import type { FieldConf } from '@/shared/fieldConf'
import { RIGHT } from '@/shared/rights'
import type { Ask } from './area'
import { textsOf } from './module'
import { paged } from './paging'
import { need } from './rights'
import { testsOf } from './search'

/** A page of the rows that fit what was asked for. */
export function reportOf<R extends { id: number }>(ask: Ask, code: string, fields: FieldConf[], rows: R[]) {
  need(ask, code + RIGHT.view)
  const tests = testsOf<R>(ask, fields, ask.input)
  const texts = textsOf(ask, fields)
  return paged(
    rows.filter((row) => tests.every((test) => test(row))),
    ask.input,
    (row) => ({ ...row, ...texts(row) }),
  )
}
