import { fileNanmeShorten } from '@/script/fileNames'
import { same, type Code } from '@/script/prefs'
import type { ProfileName } from './profiles'
import type { FieldRecord } from './record'

/** A file or picture of a record, a field or a comment. Without an `id` it is not yet stored with its record. */
export interface BizAttachment {
  id?: number
  businessCode?: string
  businessId?: Code
  businessIdStr?: string
  /** The field that holds it. */
  fieldCode?: string
  /** "0" picture, "1" file. */
  attachmentType?: string
  /** "1" file, "3" picture. */
  fileType?: string
  /** Where it lies: an address, or a name in the object store. */
  dicKey: string
  /** What people read: "图片", or a file's name and size. */
  dicValue: string
  showName?: string
  fileSize?: number
  fileSource?: string
  uploadMode?: string
  originName?: string
  sort?: number
  /** The row of a repeated group that it belongs to, "no" outside of one. */
  pIndex?: string
}

export interface PickedFile { name: string; size: number }

const NO_NAME = '附件'

/** "合同.pdf(12.3Kb)" */
export const nameWithSize = ({ name, size }: PickedFile) => `${name || NO_NAME}(${(size / 1024).toFixed(1)}Kb)`

/** The two parts of such a text again. Parentheses of the name itself stay with the name. */
export function splitNameAndSize(dicValue: string) {
  const [, name = dicValue, size = ''] = /^(.*)\(([\d.]+\s?[KMG]?b)\)$/is.exec(dicValue) ?? []
  return { name, size }
}

/** A record that an upload adds to a field's list. `dicKey` is where the upload has put the file. */
export function attachmentOf(file: PickedFile, dicKey: string, record: FieldRecord, profile: ProfileName, isPicture: boolean): BizAttachment {
  const shown = { dicKey, dicValue: isPicture ? '图片' : nameWithSize(file), showName: shownName(file.name, isPicture), fileSize: file.size }
  if (profile === 'generic') {
    const kind = isPicture ? { attachmentType: '0', fileType: '3' } : { attachmentType: '1', fileType: '1' }
    const source = isPicture ? '图片' : NO_NAME
    return { ...kind, businessCode: '', businessId: '', fileSource: source, uploadMode: source, fieldCode: record.formCode, ...shown }
  }
  if (profile === 'input') {
    // Fields of a repeated row are named after their field: "<id>-<row>".
    const [, fieldCode, row = 'no'] = /^([^-]*)-?(.+)?$/s.exec(String(record.id)) ?? []
    return { ...shown, fieldCode, pIndex: row }
  }
  return { ...shown, fieldCode: String((profile === 'row' && record.formCode) || record.id) }
}

function shownName(name: string, isPicture: boolean) {
  const short = fileNanmeShorten(name)
  return isPicture || short.includes('.') ? short : `${short}.txt`
}

/** The files of one field, from a record's whole list. */
export const attachmentsOf = (list: BizAttachment[] | null | undefined, fieldCode: unknown) =>
  (list ?? []).filter((item) => same(item.fieldCode, fieldCode))
