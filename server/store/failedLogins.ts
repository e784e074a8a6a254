const MAX_FAILURES = 10
const LOCK_TIME = 10 * 60_000

interface Failures {
  count: number
  expiresAt: number
}

/**
 * Counts wrong passwords. After too many in a row, the account is locked for a while, but only for the network address
 * that they came from, so that nobody can lock out another user.
 */
export class FailedLogins {
  private readonly failures = new Map<string, Failures>()

  isAllowed(id: number, from: string) {
    return (this.find(id, from)?.count ?? 0) < MAX_FAILURES
  }

  add(id: number, from: string) {
    for (const [key, { expiresAt }] of this.failures) if (expiresAt < Date.now()) this.failures.delete(key)
    this.failures.set(`${id} ${from}`, {
      count: (this.find(id, from)?.count ?? 0) + 1,
      expiresAt: Date.now() + LOCK_TIME,
    })
  }

  clear(id: number, from: string) {
    this.failures.delete(`${id} ${from}`)
  }

  private find(id: number, from: string) {
    const found = this.failures.get(`${id} ${from}`)
    return found && found.expiresAt >= Date.now() ? found : undefined
  }
}
