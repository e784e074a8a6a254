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
