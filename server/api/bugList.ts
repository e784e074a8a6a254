/*
 * Serves the bugs through `records`, gives each new one its contacts and first relations, and
 * answers one further request with a bug together with its discussion and the records linked to
 * it.
 */
import { bugs } from '../data/bugList'
import { addRelations, initialRelations } from '../data/relations'
import { discussionOf } from '../store/comments'
import { records } from '../store/records'
import { addContacts } from './linkman'
import { linkedTo } from './relations'

records('bugList', {
  ...bugs,
  afterAdd(bug, ctx) {
    addContacts(ctx, bug.customerId)
    addRelations(ctx.world, initialRelations.bug(bug))
  },
}).get(':id/findBugListForApp', (ctx) => {
  const record = ctx.one()
  return {
    ...ctx.displayReply(record),
    ...discussionOf(ctx, bugs.code, record.id),
    ...linkedTo(ctx, bugs.code, record.id),
  }
})
