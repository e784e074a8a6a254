import { nameWithSize, NO_NAME, type BizAttachment, type PickedFile } from '@/shared/attachments'
import { fileNanmeShorten } from '@/shared/fileNames'
import type { Field } from './field'

/**
 * What an upload adds to a field's list. `dicKey` is where it has put the file. Servers expect no size for a picture that they
 * have received themselves.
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
