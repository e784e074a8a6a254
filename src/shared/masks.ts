/** Replaces values that the user may not read. It is shown as it is, never opened and never sent. */
export const MASK = '******'

/** Returns a copy of a request body without masked values. */
export const withoutMasked = <T extends object>(body: T): T =>
  JSON.parse(JSON.stringify(body), (_, value) => (value === MASK ? undefined : value))
