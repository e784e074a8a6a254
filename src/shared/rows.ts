/** The weight of a pair of rows without anything in common: one row may have been changed completely. */
const CHANGED = 1e-6

/**
 * Compares two versions of a list whose rows have no ids. Returns for each row of `now` the index of its earlier
 * version in `before`, or -1 for new rows. Rows keep their order, so the pairs are those in order that have the most in
 * common.
 */
export function earlierRows<R>(before: R[], now: R[], inCommon: (earlier: R, row: R) => number): number[] {
  /** What the rows from `i` and the earlier ones from `j` have in common. */
  const common = Array.from({ length: now.length + 1 }, () => new Float64Array(before.length + 1))
  const ofPair = (i: number, j: number) => CHANGED + inCommon(before[j], now[i]) + common[i + 1][j + 1]
  for (let i = now.length - 1; i >= 0; i--)
    for (let j = before.length - 1; j >= 0; j--)
      common[i][j] = Math.max(ofPair(i, j), common[i + 1][j], common[i][j + 1])

  let next = 0
  return now.map((_, i) => {
    for (let j = next; j < before.length; j++) {
      if (common[i][j] === ofPair(i, j)) {
        next = j + 1
        return j
      }
      if (common[i][j] === common[i + 1][j]) return -1
    }
    return -1
  })
}
