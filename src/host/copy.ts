import { toRaw } from 'vue'

/**
 * Pages share nothing, so data that goes from one to another is copied on the way.
 * Files and pictures (blobs) travel as they are; functions do not travel.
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
