import { demands } from '../data/demand'
import { projects } from '../data/project'
import { wikis } from '../data/wiki'
import { discussionOf } from '../store/comments'
import { records } from '../store/records'
import { relatedTo } from './relations'

records('wiki', wikis)
  .get(':id/findWikiForApp', (ask) => {
    const record = ask.one()
    const related = relatedTo(ask, wikis.code, record.id)
    return { ...ask.shown(record), ...discussionOf(ask, wikis.code, record.id), demandProjectBugWikiMap: {
      demand: related[demands.code] ?? [],
      project: (related[projects.code] ?? []).map(({ relId, workflowName }) => ({ id: relId, projectName: workflowName })),
    } }
  })
