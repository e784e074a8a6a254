/** What an entry of the quick-access sheet leads to: its `businessType`. */
export const SHORTCUT = {
  /** A module's list. */
  list: '0',
  /** An approval to launch. */
  launch: '1',
  /** The projects of a template. */
  template: '2',
  /** A new record. */
  add: '100',
} as const
