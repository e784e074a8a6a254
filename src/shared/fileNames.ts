/** 32 hexadecimal digits, a random UUID without its hyphens. (`randomUUID` is missing where the app runs over plain HTTP.) */
export function uuid() {
  const bytes = crypto.getRandomValues(new Uint8Array(16))
  bytes[6] = (bytes[6] & 0x0f) | 0x40
  bytes[8] = (bytes[8] & 0x3f) | 0x80
  return Array.from(bytes, (byte) => byte.toString(16).padStart(2, '0')).join('')
}

/** ".pdf" of a file name or path; empty when the name has no dot. */
export const get_suffix = (path: string) => /\.[^./]*$/.exec(path)?.[0] ?? ''

/** 1 for a picture, 2 for any other file. */
export const get_FileType = (suffix: string) => (/^\.(jpe?g|gif|png|bmp)$/i.test(suffix) ? 1 : 2)

const LONGEST_NAME = 50

/** A file's name as people see it: the middle of a long one is left out. */
export function fileNanmeShorten(name?: string) {
  if (!name) return '未命名'
  const letters = Array.from(name)
  return letters.length > LONGEST_NAME ? [...letters.slice(0, 10), '...', ...letters.slice(-10)].join('') : name
}

/** What of a name may be cut where a line is too short, and its end, which always shows: the suffix and what stands before it. */
export function headAndTail(name: string): [head: string, tail: string] {
  const letters = Array.from(name)
  const dot = letters.lastIndexOf('.')
  const end = dot < 0 ? 0 : Math.max(dot - 3, letters.length - 10)
  return end > 0 ? [letters.slice(0, end).join(''), letters.slice(end).join('')] : [name, '']
}

/** A name of its own for a file in the object store. */
export const uploadObjectName = (path: string, businessCode?: string | number) =>
  `velmor_${businessCode ? `${businessCode}_` : ''}${uuid()}${get_suffix(path)}`
