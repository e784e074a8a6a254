/**
 * Chance that comes out the same at every start. Each area of the sample data draws from a source of its own, named
 * by a text, so that more data in one area leaves the others as they were.
 */
export class Random {
  private state = 2166136261

  constructor(name: string) {
    for (const letter of name) this.state = Math.imul(this.state ^ letter.codePointAt(0)!, 16777619)
  }

  /** From 0 up to 1, without 1. */
  fraction() {
    this.state = (this.state + 0x6d2b79f5) | 0
    let mixed = Math.imul(this.state ^ (this.state >>> 15), 1 | this.state)
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 4294967296
  }

  /** A whole number, both ends included. */
  whole(from: number, to: number) {
    return from + Math.floor(this.fraction() * (to - from + 1))
  }

  chance(share: number) {
    return this.fraction() < share
  }

  pick<T>(choices: readonly T[]): T {
    return choices[Math.floor(this.fraction() * choices.length)]
  }

  /** Up to `count` different ones, in their order. */
  some<T>(choices: readonly T[], count: number): T[] {
    const drawn: number[] = []
    while (drawn.length < Math.min(count, choices.length)) {
      // A place among those that are left.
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
