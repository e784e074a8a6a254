import { same, type Code } from './codes'

/** A file or picture of a record, a field or a comment. Without an `id` it is not yet stored with its record. */
export interface BizAttachment {
  id?: number
  businessCode?: string
  businessId?: Code
  businessIdStr?: string
  /** The field that holds it. */
  fieldCode?: string
  /** As in `PICTURE` and `FILE`. */
  attachmentType?: Code
  fileType?: string
  /** Where it lies: an address, or a name in the object store. */
  dicKey?: string
  /** What people read: "图片", or a file's name and size. */
  dicValue?: string
  showName?: string
  fileSize?: Code
  fileSource?: string
  uploadMode?: string
  originName?: string
  sort?: number
  /** The row of a repeated group that it belongs to, "no" outside of one. */
  pIndex?: string
  /** The name and the size again, of a file that came with an opinion on an approval. */
  fileName?: string
  ksize?: string
}

/** How attachments say what they are. */
export const PICTURE = { attachmentType: '0', fileType: '3' } as const
export const FILE = { attachmentType: '1', fileType: '1' } as const
/** The files of a project that an approval carries have types of their own. */
export const CARRIED_FILE_TYPE = { picture: '2', file: '1' } as const

/** A file that could not be sent stands in its list by its path on the phone, until it is sent after all or taken out. */
export const isUnsent = ({ dicKey }: Pick<BizAttachment, 'dicKey'>) => !!dicKey?.startsWith('fs:')

/** A file that the user has chosen, not yet sent. */
export interface PickedFile {
  name: string
  size: number
}

export const NO_NAME = '附件'
export const sizeText = (size: number) => `${(size / 1024).toFixed(1)}Kb`

/** "合同.pdf(12.3Kb)" */
export const nameWithSize = ({ name, size }: PickedFile) => `${name || NO_NAME}(${sizeText(size)})`

/** Stands between the name and the size of a file that came with an opinion on an approval. */
export const NAME_AND_SIZE = '%-&'

/** The two parts of such a text again. Parentheses of the name itself stay with the name. */
export function splitNameAndSize(dicValue = '') {
  const [, name = dicValue, size = ''] =
    /^(.*)%-&(.*)$/s.exec(dicValue) ?? /^(.*)\(([\d.]+\s?[KMG]?b)\)$/is.exec(dicValue) ?? []
  return { name, size }
}

/** Where a file lies, without the server's address and what changes with each reading. */
const pathOf = ({ dicKey = '' }: BizAttachment) => `/${dicKey.replace(/^https?:\/\/[^/]+|^\/|[?#].*/gi, '')}`
/** Whether two entries are one file. What has just been uploaded has no id yet, and only a path in place of an address. */
export function isSameFile(a: BizAttachment, b: BizAttachment) {
  if (a.id && b.id) return same(a.id, b.id)
  const paths = [pathOf(a), pathOf(b)]
  return paths[0].endsWith(paths[1]) || paths[1].endsWith(paths[0])
}

/** The files of one field, from a record's whole list. */
export const attachmentsOf = (list: BizAttachment[] | undefined, fieldCode: unknown) =>
  (list ?? []).filter((item) => same(item.fieldCode, fieldCode))
