import type { Code } from '@/shared/codes'

/** Something that has happened in a project. */
export interface Trend {
  /** 0 tells of an approval point, 1 of the project, 2 of a task. */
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

const PLACES: Record<string, { place: string; name: (trend: Trend) => string | undefined } | undefined> = {
  0: { place: '{pointName}', name: ({ pointName }) => pointName },
  1: { place: '', name: () => '' },
  2: { place: '{taskName}', name: ({ taskName }) => taskName },
}

/** The text around the name that it speaks of. Nothing for an event of a kind that the app does not know. */
export function told(trend: Trend) {
  const known = PLACES[String(trend.type)]
  if (!known) return
  const { content = '' } = trend
  const at = known.place ? content.indexOf(known.place) : -1
  if (at < 0) return { before: content, name: '', after: '' }
  return {
    before: content.slice(0, at),
    name: known.name(trend),
    after: content.slice(at + known.place.length),
  }
}
