/** Codes in the records of single modules and lists. */

/** The `pageListType` of a list request: whose records it returns. */
export const PAGE_LIST_TYPE = { all: 1, mine: 2, followed: 3 } as const

/** The `type` of a followed record on the home page. */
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

/** The `type` of an activity in a project: what it concerns. */
export const ACTIVITY_TYPE = { point: 0, project: 1, task: 2 } as const
export type ActivityType = (typeof ACTIVITY_TYPE)[keyof typeof ACTIVITY_TYPE]
/** The `type` of an entry in a customer's history. */
export const HISTORY_TYPE = { followUp: 1, change: 2 } as const
/** The `type` of a related project that has a progress. */
export const PROJECT_WITH_PROGRESS = '2'

/** The `commentType` of a comment. Opinions belong to decisions. */
export const COMMENT_TYPE = { discussion: 0, opinion: 1 } as const
/** The `dataAuthType` of a wiki entry: who can read it. */
export const WIKI_READERS = { all: 1, chosenRoles: 2 } as const
/** The `chartStyle` of a statistic. */
export const CHART_STYLE = { line: 1, bars: 2 } as const
