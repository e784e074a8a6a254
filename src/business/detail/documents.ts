import type { BizAttachment } from '@/script/components/fields/attachments'

/** A stored file or picture of a record. */
export type Document = BizAttachment & { id: number; createUser?: number; updateTime?: string }

export type SortKey = 'time' | 'ksize'

/** By the order of upload or by size. */
export function inOrder(documents: Document[], key: SortKey, descending: boolean) {
  const value = (document: Document) => Number(key === 'time' ? document.id : document.fileSize) || 0
  return documents.toSorted((a, b) => (descending ? value(b) - value(a) : value(a) - value(b)))
}
