import { toRaw } from 'vue'

/**
 * Copies data that one page sends to another, because pages share no objects. Files and blobs are passed as they are,
 * functions are omitted.
 */
export function copyData<T>(value: T): T {
  if (value === null || typeof value !== 'object') return value
  const raw = toRaw(value)
  if (Array.isArray(raw)) return raw.map(copyData) as T
  if (raw instanceof Blob || raw instanceof Date) return raw
  const copy = {} as T
  for (const key in raw) {
    const part = raw[key]
    if (typeof part !== 'function') copy[key] = copyData(part)
  }
  return copy
}
