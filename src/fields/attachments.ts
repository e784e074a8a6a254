import { nameWithSize, NO_NAME, type BizAttachment, type PickedFile } from '@/shared/attachments'
import { fileNanmeShorten } from '@/shared/fileNames'
import type { Field } from './field'

/**
 * Returns the list entry for an uploaded file. `dicKey` is its path in the storage. Servers expect no size for pictures
 * that were uploaded to them.
 */
export function attachmentOf(
  file: PickedFile,
  dicKey: string,
  {
    kind,
    key,
    attachmentInfo,
    uploads,
    withoutSize,
    withoutDetails,
  }: Pick<Field, 'kind' | 'key' | 'attachmentInfo' | 'uploads' | 'withoutSize' | 'withoutDetails'>,
): BizAttachment {
  const isPicture = kind === 'images'
  const named = withoutSize ? fileNanmeShorten(file.name || NO_NAME) : nameWithSize(file)
  const dicValue = isPicture ? '图片' : named
  if (withoutDetails) return { fieldCode: key, dicKey, dicValue }
  return {
    fieldCode: key,
    ...attachmentInfo,
    dicKey,
    dicValue,
    showName: shownName(file.name, isPicture),
    ...(!(isPicture && uploads === 'server') && { fileSize: file.size }),
  }
}

function shownName(name: string, isPicture: boolean) {
  const short = fileNanmeShorten(name)
  return isPicture || short.includes('.') ? short : `${short}.txt`
}
