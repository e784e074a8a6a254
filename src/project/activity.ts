import { entryOf, type Code } from '@/shared/codes'
import { withBreaks } from '@/shared/text'
import { ACTIVITY_TYPE, type ActivityType } from '@/shared/recordTypes'

/** Something that has happened in a project. */
export interface Trend {
  /** One of `ACTIVITY_TYPE`. */
  type?: Code
  title?: string
  /** The name of the task or the point goes where it stands in braces. */
  content?: string
  taskName?: string
  pointName?: string
  createTime?: string
  ifHide?: Code
  approvalOpinions?: string
}

const PLACES: Record<ActivityType, { place: string; name: (trend: Trend) => string | undefined }> = {
  [ACTIVITY_TYPE.point]: { place: '{pointName}', name: ({ pointName }) => pointName },
  [ACTIVITY_TYPE.project]: { place: '', name: () => '' },
  [ACTIVITY_TYPE.task]: { place: '{taskName}', name: ({ taskName }) => taskName },
}

/** The text around the name that it speaks of. Nothing for an event of a kind that the app does not know. */
export function eventText(trend: Trend) {
  const known = entryOf(PLACES, trend.type)
  if (!known) return
  const { content = '' } = trend
  const at = known.place ? content.indexOf(known.place) : -1
  if (at < 0) return { before: content, name: '', after: '' }
  return {
    before: content.slice(0, at),
    name: withBreaks(known.name(trend)),
    after: content.slice(at + known.place.length),
  }
}
