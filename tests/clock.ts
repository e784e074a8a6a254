/**
 * The clock of the tests. Sample data and pages depend on the date, so every test starts at the same moment. `NOW` sets
 * another one: `NOW="2028-02-29 10:00" npm test`.
 */
import type { BrowserContext } from '@playwright/test'

const START = Date.parse(process.env.NOW || '2026-06-17 20:00')
if (Number.isNaN(START)) throw new Error(`NOW is not a date: ${process.env.NOW}`)

/** How far this clock is ahead of the computer's, in milliseconds. */
const clock = { ahead: 0 }

/** Makes `Date` follow a clock. This also runs in pages, so it uses nothing else from this file. */
function follow(clock: { ahead: number }) {
  // Always the original, even if another file has replaced `Date` before.
  const SystemDate = Date.prototype.constructor as DateConstructor
  const now = () => SystemDate.now() + clock.ahead
  function TestDate(...values: []) {
    return values.length ? new SystemDate(...values) : new SystemDate(now())
  }
  globalThis.Date = Object.assign(Object.setPrototypeOf(TestDate, SystemDate), { now, prototype: SystemDate.prototype })
}

/** Sets this clock back to the moment at which every test starts. */
export function restartClock() {
  clock.ahead += START - Date.now()
}

follow(clock)
restartClock()

/** Sets the clock of all pages that a context opens from now on. */
export const setClock = (context: BrowserContext) => context.addInitScript(follow, clock)
