import { linkmen } from '../data/linkman'
import { records } from '../store/records'

records('linkman', linkmen)
  .get(':id/find', ({ one, stored }) => stored(one()))
