/** Sorts the list in place, largest first. */
export const sortByKey_desc = <T>(list: T[], key: keyof T) =>
  list.sort((a, b) => (a[key] > b[key] ? -1 : a[key] < b[key] ? 1 : 0))

/** Parses a list that is stored as JSON. Any other text results in an empty list. */
export function parsedList<T>(json?: string): (T | null)[] {
  try {
    const list: unknown = JSON.parse(json || '[]')
    return Array.isArray(list) ? list : []
  } catch {
    return []
  }
}
