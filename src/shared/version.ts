/** Parses "V1.2.3 build 5" as [1, 2, 3]. */
const numbers = (version: string) =>
  (/\d[\d.]*\d/.exec(version) ?? /\d/.exec(version))?.[0].split('.').map(Number) ?? []

/** Whether the first version is newer than the second. If one of them is unknown, the result is true. */
export function versionCompare(first: string, second: string) {
  if (!first.trim() || !second.trim()) return true
  const [a, b] = [numbers(first), numbers(second)]
  const differs = a.findIndex((part, i) => i < b.length && part !== b[i])
  return differs < 0 ? a.length > b.length : a[differs] > b[differs]
}
