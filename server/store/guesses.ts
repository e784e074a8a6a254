const MOST = 10
const REST = 10 * 60_000

interface Counted {
  times: number
  until: number
}

/**
 * Counts wrong passwords: after too many in a row an account rests for a while, but only for the network address that
 * they came from. Nobody can lock out somebody else.
 */
export class Guesses {
  private readonly counted = new Map<string, Counted>()

  allowed(id: number, from: string) {
    return (this.current(id, from)?.times ?? 0) < MOST
  }

  wrong(id: number, from: string) {
    for (const [key, { until }] of this.counted) if (until < Date.now()) this.counted.delete(key)
    this.counted.set(`${id} ${from}`, { times: (this.current(id, from)?.times ?? 0) + 1, until: Date.now() + REST })
  }

  forget(id: number, from: string) {
    this.counted.delete(`${id} ${from}`)
  }

  private current(id: number, from: string) {
    const counted = this.counted.get(`${id} ${from}`)
    return counted && counted.until >= Date.now() ? counted : undefined
  }
}
