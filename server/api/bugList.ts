import { bugs } from '../data/bugList'
import { discussionOf } from '../store/comments'
import { records } from '../store/records'
import { linkedTo } from './relations'

records('bugList', bugs)
  .get(':id/findBugListForApp', (ask) => {
    const record = ask.one()
    return { ...ask.shown(record), ...discussionOf(ask, bugs.code, record.id), ...linkedTo(ask, bugs.code, record.id) }
  })
