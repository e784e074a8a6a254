/*
 * Sets up the record endpoints of the wiki, gives each added entry its initial relations, and
 * serves a single entry merged with its discussion and linked records.
 */
import { addRelations, initialRelations } from '../data/relations'
import { wikis } from '../data/wiki'
import { discussionOf } from '../store/comments'
import { records } from '../store/records'
import { linkedTo } from './relations'

records('wiki', { ...wikis, afterAdd: (wiki, { world }) => addRelations(world, initialRelations.wiki(wiki)) }).get(
  ':id/findWikiForApp',
  (ctx) => {
    const record = ctx.one()
    return {
      ...ctx.displayReply(record),
      ...discussionOf(ctx, wikis.code, record.id),
      ...linkedTo(ctx, wikis.code, record.id),
    }
  },
)
