import type { BizAttachment } from '@/script/components/fields/attachments'

/** A stored file or picture of a record. */
export type Document = BizAttachment & { id: number; createUser?: number; updateTime?: string }

export type SortKey = 'time' | 'ksize'

/** The two parts of a name: the first may be cut short when it does not fit, the end with the suffix stays whole. */
export function nameParts(name = ''): [head: string, tail: string] {
  const dot = name.lastIndexOf('.')
  const cut = dot < 0 ? 0 : Math.max(dot - 3, name.length - 10)
  return cut > 0 ? [name.slice(0, cut), name.slice(cut)] : [name, '']
}

/** By the order of upload or by size. */
export function inOrder(documents: Document[], key: SortKey, descending: boolean) {
  const value = (document: Document) => Number(key === 'time' ? document.id : document.fileSize) || 0
  return documents.toSorted((a, b) => (descending ? value(b) - value(a) : value(a) - value(b)))
}
