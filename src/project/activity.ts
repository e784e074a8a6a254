import { entryOf, type Code } from '@/shared/codes'
import { ACTIVITY_TYPE, type ActivityType } from '@/shared/recordTypes'
import type { ServerTime } from '@/shared/dates'
import { withBreaks } from '@/shared/markup'

/** An event in a project's history. */
export interface Trend {
  /** One of `ACTIVITY_TYPE`. */
  type?: Code
  title?: string
  /** Braces mark the position of the task's or point's name. */
  content?: string
  taskName?: string
  pointName?: string
  createTime?: ServerTime
  ifHide?: Code
  approvalOpinions?: string
}

const NAMED: Record<ActivityType, { placeholder: string; name: (trend: Trend) => string | undefined }> = {
  [ACTIVITY_TYPE.point]: { placeholder: '{pointName}', name: ({ pointName }) => pointName },
  [ACTIVITY_TYPE.project]: { placeholder: '', name: () => '' },
  [ACTIVITY_TYPE.task]: { placeholder: '{taskName}', name: ({ taskName }) => taskName },
}

/** Returns the text before and after the name, or `undefined` for an unknown kind of event. */
export function eventText(trend: Trend) {
  const known = entryOf(NAMED, trend.type)
  if (!known) return
  const { content = '' } = trend
  const at = known.placeholder ? content.indexOf(known.placeholder) : -1
  if (at < 0) return { before: content, name: '', after: '' }
  return {
    before: content.slice(0, at),
    name: withBreaks(known.name(trend)),
    after: content.slice(at + known.placeholder.length),
  }
}
