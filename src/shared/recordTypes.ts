/** Codes that the records of single modules and lists hold. */

/** Whose records a list asks for: its `pageListType`. */
export const PAGE_LIST_TYPE = { all: 1, mine: 2, followed: 3 } as const

/** What a followed record is: its `type` on the home page. */
export const FOLLOWED_TYPE = {
  customer: 0,
  demand: 1,
  project: 2,
  statistic: 3,
  agent: 4,
  complaint: 5,
  wiki: 6,
  bug: 7,
  product: 8,
  manufacturer: 9,
  supportCase: 10,
} as const
export type FollowedType = (typeof FOLLOWED_TYPE)[keyof typeof FOLLOWED_TYPE]

/** What something that has happened in a project is about: its `type`. */
export const ACTIVITY_TYPE = { point: 0, project: 1, task: 2 } as const
export type ActivityType = (typeof ACTIVITY_TYPE)[keyof typeof ACTIVITY_TYPE]
/** What has happened with a customer: the `type` of its history. */
export const HISTORY_TYPE = { followUp: 1, change: 2 } as const
/** The `type` of a related project that tells its progress. */
export const PROJECT_WITH_PROGRESS = '2'

/** What a comment says: its `commentType`. An opinion belongs to a decision. */
export const COMMENT_TYPE = { discussion: 0, opinion: 1 } as const
/** Who reads a wiki entry: its `dataAuthType`. */
export const WIKI_READERS = { all: 1, chosenRoles: 2 } as const
/** How a statistic is drawn: its `chartStyle`. */
export const CHART_STYLE = { line: 1, bars: 2 } as const
