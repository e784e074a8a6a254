/** Codes of messages and links, shared by app and server. */

/** The `type` of a message in the message centre. */
export const MESSAGE = {
  joined: 1,
  milestone: 2,
  started: 3,
  paused: 4,
  resumed: 5,
  archived: 6,
  overdue: 7,
  warned: 8,
  taskStarted: 9,
  taskFinished: 10,
  taskPaused: 11,
  taskResumed: 12,
  /** An approval in a project's plan can be launched. */
  toLaunch: 13,
  /** The result of such an approval must be decided. */
  launchToDecide: 14,
  mention: 15,
  /** A copy of the user's own `urge`. */
  sentUrge: 16,
  approvalResult: 17,
  approvalCopy: 18,
  taskWaiting: 19,
  taskOverdue: 20,
  taskWarned: 21,
  taskToDecide: 22,
  urge: 23,
} as const
export type MessageType = (typeof MESSAGE)[keyof typeof MESSAGE]

/** The `type` of a link from a message or another app: the target it opens. */
export const LINK_TYPE = {
  task: 0,
  approval: 1,
  /** Any other record, identified by module and id. */
  record: 2,
  /** The decision on the result of a task, or of an approval in a plan. */
  taskPoint: 3,
  launchPoint: 4,
  members: 5,
  project: 6,
} as const
export type LinkType = (typeof LINK_TYPE)[keyof typeof LINK_TYPE]
