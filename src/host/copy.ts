import { toRaw } from 'vue'

/**
 * Pages share nothing, so data that goes from one to another is copied on the way.
 * Files and pictures (blobs) travel as they are; functions do not travel.
 */
export function copyData<T>(value: T): T {
  const raw = toRaw(value)
  if (Array.isArray(raw)) return raw.map(copyData) as T
  if (raw === null || typeof raw !== 'object' || raw instanceof Blob || raw instanceof Date) return raw
  const copy: Record<string, unknown> = {}
  for (const [key, part] of Object.entries(raw)) {
    if (typeof part !== 'function') copy[key] = copyData(part)
  }
  return copy as T
}
