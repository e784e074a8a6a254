/** Returns a random UUID without hyphens. `crypto.randomUUID` is not available over plain HTTP. */
export function uuid() {
  const bytes = crypto.getRandomValues(new Uint8Array(16))
  bytes[6] = (bytes[6] & 0x0f) | 0x40
  bytes[8] = (bytes[8] & 0x3f) | 0x80
  return Array.from(bytes, (byte) => byte.toString(16).padStart(2, '0')).join('')
}

/** Returns the suffix of a file name or path, such as ".pdf", or an empty text. */
export const get_suffix = (path: string) => /\.[^./]*$/.exec(path)?.[0] ?? ''

/** Returns 1 for pictures, 2 for other files. */
export const get_FileType = (suffix: string) => (/^\.(jpe?g|gif|png|bmp)$/i.test(suffix) ? 1 : 2)

const LONGEST_NAME = 50

/** Shortens a long file name for display by leaving out its middle. */
export function fileNanmeShorten(name?: string) {
  if (!name) return '未命名'
  const letters = Array.from(name)
  return letters.length > LONGEST_NAME ? [...letters.slice(0, 10), '...', ...letters.slice(-10)].join('') : name
}

/**
 * Splits a name into a part that may be truncated and an end that is always shown: the suffix and the characters before
 * it.
 */
export function headAndTail(name: string): [head: string, tail: string] {
  const letters = Array.from(name)
  const dot = letters.lastIndexOf('.')
  const end = dot < 0 ? 0 : Math.max(dot - 3, letters.length - 10)
  return end > 0 ? [letters.slice(0, end).join(''), letters.slice(end).join('')] : [name, '']
}

/** Returns a unique name for a file in the object store. */
export const uploadObjectName = (path: string, businessCode?: string | number) =>
  `velmor_${businessCode ? `${businessCode}_` : ''}${uuid()}${get_suffix(path)}`
