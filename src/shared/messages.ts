/** What phone and server both know of messages, and of the links in them. */

/** What a message in the message centre is about: its `type`. */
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
  /** An approval that a project's plan asks for can be launched. */
  toLaunch: 13,
  /** The result of such an approval waits for a decision. */
  launchToDecide: 14,
  mention: 15,
  /** What the user has sent as `urge`. */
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

/** Where a link from a message or from another app leads: its `type`. */
export const LINK_TYPE = {
  task: 0,
  approval: 1,
  /** Any other record, by its module and id. */
  record: 2,
  /** What is decided about the result of a task, or of an approval that a plan asks for. */
  taskPoint: 3,
  launchPoint: 4,
  members: 5,
  project: 6,
} as const
export type LinkType = (typeof LINK_TYPE)[keyof typeof LINK_TYPE]
