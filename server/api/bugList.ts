import { bugs } from '../data/bugList'
import { given, relateNew } from '../data/relations'
import { discussionOf } from '../store/comments'
import { records } from '../store/records'
import { addContacts } from './linkman'
import { linkedTo } from './relations'

records('bugList', {
  ...bugs,
  added(bug, ask) {
    addContacts(ask, bugs, bug, bug.customerId)
    relateNew(ask.world, given.bug(bug))
  },
}).get(':id/findBugListForApp', (ask) => {
  const record = ask.one()
  return { ...ask.shown(record), ...discussionOf(ask, bugs.code, record.id), ...linkedTo(ask, bugs.code, record.id) }
})
