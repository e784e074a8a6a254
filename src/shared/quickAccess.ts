/** The `businessType` of an entry in the quick-access sheet: what it opens. */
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
