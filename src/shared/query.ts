/** Converts a record to a query. Nested records and lists become `key.name=…` and `key[0]=…`. */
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

/** Decodes a value. Invalid encodings stay as they are. */
function decoded(value: string) {
  try {
    return decodeURIComponent(value)
  } catch {
    return value
  }
}

/** Returns the parameters of the page's URL. */
export const GetRequest = (query = location.search): Record<string, string> =>
  Object.fromEntries(pairs(query).map(([name, value]) => [name, decoded(value)]))

/** Returns one parameter of the page's URL, or null. The name is not case-sensitive. */
export function getUrlParamValue(name: string, query = location.search) {
  const pair = pairs(query).find(([key]) => key.toLowerCase() === name.toLowerCase())
  return pair ? decoded(pair[1]) : null
}

/** Returns one parameter of a query without decoding it, or false. */
export const getQueryVariable = (query: string, name: string) =>
  pairs(query).find(([key]) => key === name)?.[1] ?? false
