import { nameWithSize, type BizAttachment, type PickedFile } from '@/shared/attachments'
import { fileNanmeShorten } from '@/shared/fileNames'
import type { ProfileName } from './profiles'
import type { FieldRecord } from './record'

/** A record that an upload adds to a field's list. `dicKey` is where the upload has put the file. */
export function attachmentOf(file: PickedFile, dicKey: string, record: FieldRecord, profile: ProfileName, isPicture: boolean): BizAttachment {
  const shown = { dicKey, dicValue: isPicture ? '图片' : nameWithSize(file), showName: shownName(file.name, isPicture), fileSize: file.size }
  if (profile === 'generic') {
    const kind = isPicture ? { attachmentType: '0', fileType: '3' } : { attachmentType: '1', fileType: '1' }
    const source = isPicture ? '图片' : '附件'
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
