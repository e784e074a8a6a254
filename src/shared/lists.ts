const byKey =
  <T>(key: keyof T, up: 1 | -1) =>
  (a: T, b: T) =>
    a[key] > b[key] ? up : a[key] < b[key] ? -up : 0

/** Sorts the list in place, smallest first. */
export const sortByKey_asc = <T>(list: T[], key: keyof T) => list.sort(byKey(key, 1))
/** Sorts the list in place, largest first. */
export const sortByKey_desc = <T>(list: T[], key: keyof T) => list.sort(byKey(key, -1))

/** Parses a list that is stored as JSON. Any other text results in an empty list. */
export function parsedList<T>(json?: string): (T | null)[] {
  try {
    const list: unknown = JSON.parse(json || '[]')
    return Array.isArray(list) ? list : []
  } catch {
    return []
  }
}
