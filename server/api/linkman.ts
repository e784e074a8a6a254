import { same } from '@/shared/codes'
import { linkmen } from '../data/linkman'
import type { Ask } from '../store/area'
import { listOf, records, recordsOf } from '../store/records'

const isForAll = ({ input }: Ask) => same(input.isAll, 1)

records('linkman', linkmen)
  /** Whoever sees a company sees all its people. */
  .get('queryPage', (ask) => {
    const { businessCode, businessId } = ask.input
    const ofCompany = isForAll(ask) && !!businessId && !!recordsOf(ask, businessCode).one(businessId)
    return listOf(ask, linkmen.code, undefined, ofCompany)
  })
  /** Records of other people show the contact that they are linked with. */
  .get(':id/find', (ask) => {
    const { one, stored } = recordsOf(ask, linkmen.code, isForAll(ask))
    return stored(one())
  })
