import { linkmen } from '../data/linkman'
import { records } from '../records'

export const linkman = records('linkman', linkmen)
  .get(':id/find', ({ one, stored }) => stored(one()))
