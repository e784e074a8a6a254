/**
 * Random numbers that are the same at every start. Each area of the sample data has its own generator, seeded with a
 * name, so that more data in one area does not change the others.
 */
export class Random {
  private state = 2166136261

  constructor(name: string) {
    for (const letter of name) this.state = Math.imul(this.state ^ letter.codePointAt(0)!, 16777619)
  }

  /** Returns a number from 0 to 1, excluding 1. */
  fraction() {
    this.state = (this.state + 0x6d2b79f5) | 0
    let mixed = Math.imul(this.state ^ (this.state >>> 15), 1 | this.state)
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 4294967296
  }

  /** Returns an integer, both limits included. */
  whole(from: number, to: number) {
    return from + Math.floor(this.fraction() * (to - from + 1))
  }

  chance(share: number) {
    return this.fraction() < share
  }

  pick<T>(choices: readonly T[]): T {
    return choices[Math.floor(this.fraction() * choices.length)]
  }

  /** Returns up to `count` different choices, in their original order. */
  some<T>(choices: readonly T[], count: number): T[] {
    const drawn: number[] = []
    while (drawn.length < Math.min(count, choices.length)) {
      // An index among the choices that are left.
      let index = this.whole(0, choices.length - 1 - drawn.length)
      let at = 0
      for (; at < drawn.length && drawn[at] <= index; at++) index++
      drawn.splice(at, 0, index)
    }
    return drawn.map((index) => choices[index])
  }

  digits(length: number) {
    return Array.from({ length }, () => this.whole(0, 9)).join('')
  }

  hex(length: number) {
    return Array.from({ length }, () => this.whole(0, 15).toString(16)).join('')
  }
}
