import { given, relateNew } from '../data/relations'
import { wikis } from '../data/wiki'
import { discussionOf } from '../store/comments'
import { records } from '../store/records'
import { linkedTo } from './relations'

records('wiki', { ...wikis, added: (wiki, { world }) => relateNew(world, given.wiki(wiki)) }).get(
  ':id/findWikiForApp',
  (ask) => {
    const record = ask.one()
    return {
      ...ask.shown(record),
      ...discussionOf(ask, wikis.code, record.id),
      ...linkedTo(ask, wikis.code, record.id),
    }
  },
)
