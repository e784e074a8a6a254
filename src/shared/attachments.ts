import { same, type Code } from './codes'

/** A file or picture of a record, a field or a comment. It has no `id` until the record has been saved with it. */
export interface BizAttachment {
  id?: number
  businessCode?: string
  businessId?: Code
  businessIdStr?: string
  /** The field that it belongs to. */
  fieldCode?: string
  /** As in `PICTURE` and `FILE`. */
  attachmentType?: Code
  fileType?: string
  /** Its URL, or its name in the object store. */
  dicKey?: string
  /** The text shown: "图片", or a file's name and size. */
  dicValue?: string
  showName?: string
  fileSize?: Code
  fileSource?: string
  uploadMode?: string
  originName?: string
  sort?: number
  /** The row of a repeated group that it belongs to; "no" for fields outside of such groups. */
  pIndex?: string
  /** The file name and size, for files of an opinion on an approval. */
  fileName?: string
  ksize?: string
}

/** The message if an object store refuses an upload, for example because of a wrong key. */
export const uploadRefused = (status: number) => `文件服务器拒绝了上传（${status}），请联系管理员`

/** The codes for pictures and other files. */
export const PICTURE = { attachmentType: '0', fileType: '3' } as const
export const FILE = { attachmentType: '1', fileType: '1' } as const
/** The `fileType` of a project's files within an approval. */
export const PROJECT_FILE_TYPE = { picture: '2', file: '1' } as const

/**
 * Whether this file is not uploaded yet. Its `dicKey` is then a local path. If the upload fails, the user can retry it or
 * remove the file.
 */
export const isUnsent = ({ dicKey }: Pick<BizAttachment, 'dicKey'>) => !!dicKey?.startsWith('fs:')
/** Returns why files cannot be saved or sent yet, if any of them is not uploaded. */
export const unsentError = (list: BizAttachment[]) => (list.some(isUnsent) ? '有未上传的内容，请重新上传或删除' : '')

/** A file that the user has chosen but that is not uploaded yet. */
export interface PickedFile {
  name: string
  size: number
}

export const NO_NAME = '附件'
export const sizeText = (size: number) => `${(size / 1024).toFixed(1)}Kb`

/** "合同.pdf(12.3Kb)" */
export const nameWithSize = ({ name, size }: PickedFile) => `${name || NO_NAME}(${sizeText(size)})`

/** Separates the name and the size of files in opinions on approvals. */
export const NAME_AND_SIZE = '%-&'

/** Splits the text of a file into its name and size. Parentheses within the name are kept. */
export function splitNameAndSize(dicValue = '') {
  const [, name = dicValue, size = ''] =
    /^(.*)%-&(.*)$/s.exec(dicValue) ?? /^(.*)\(([\d.]+\s?[KMG]?b)\)$/is.exec(dicValue) ?? []
  return { name, size }
}

/** The path of a file, without server and query: signed URLs differ with every request. */
const pathOf = ({ dicKey = '' }: BizAttachment) => `/${dicKey.replace(/^https?:\/\/[^/]+|^\/|[?#].*/gi, '')}`
/** Whether two entries are the same file. A new upload has no id yet, and only a path instead of a URL. */
export function isSameFile(a: BizAttachment, b: BizAttachment) {
  if (a.id && b.id) return same(a.id, b.id)
  const paths = [pathOf(a), pathOf(b)]
  return paths[0].endsWith(paths[1]) || paths[1].endsWith(paths[0])
}

/** Returns the files of one field from the record's list of all files. */
export const attachmentsOf = (list: BizAttachment[] | undefined, fieldCode: unknown) =>
  (list ?? []).filter((item) => same(item.fieldCode, fieldCode))
