const MOST = 10
const REST = 10 * 60_000

/** Counts wrong passwords: after too many in a row an account rests for a while. */
export class Guesses {
  private readonly byPerson = new Map<number, { times: number; until: number }>()

  allowed(id: number) {
    const counted = this.byPerson.get(id)
    if (counted && counted.until < Date.now()) this.byPerson.delete(id)
    return (this.byPerson.get(id)?.times ?? 0) < MOST
  }

  wrong(id: number) {
    this.byPerson.set(id, { times: (this.byPerson.get(id)?.times ?? 0) + 1, until: Date.now() + REST })
  }

  forget(id: number) {
    this.byPerson.delete(id)
  }
}
