/** A record as a query: records and lists within it become `key.name=…` and `key[0]=…`. */
export function parseParam(record: object, prefix = ''): string {
  return Object.entries(record)
    .map(([name, value]) => {
      const key = !prefix ? name : Array.isArray(record) ? `${prefix}[${name}]` : `${prefix}.${name}`
      return value && typeof value === 'object' ? parseParam(value, key) : `${key}=${encodeURIComponent(value ?? '')}`
    })
    .filter(Boolean)
    .join('&')
}

const pairs = (query: string) =>
  query
    .replace(/^\?/, '')
    .split('&')
    .filter((pair) => pair.includes('='))
    .map((pair): [string, string] => {
      const end = pair.indexOf('=')
      return [pair.slice(0, end), pair.slice(end + 1)]
    })

/** A value that was not encoded properly stays as it is. */
function decoded(value: string) {
  try {
    return decodeURIComponent(value)
  } catch {
    return value
  }
}

/** The parameters of the page address as a record. */
export const GetRequest = (query = location.search): Record<string, string> =>
  Object.fromEntries(pairs(query).map(([name, value]) => [name, decoded(value)]))

/** One parameter of the page address, its name in any letter case; null when there is none. */
export function getUrlParamValue(name: string, query = location.search) {
  const pair = pairs(query).find(([key]) => key.toLowerCase() === name.toLowerCase())
  return pair ? decoded(pair[1]) : null
}

/** One parameter of a query as it stands there; false when there is none. */
export const getQueryVariable = (query: string, name: string) =>
  pairs(query).find(([key]) => key === name)?.[1] ?? false
