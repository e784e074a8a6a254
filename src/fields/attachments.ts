import { pickFile, type LocalFile } from '@/host/files'
import { resourceInfoUpload, storeUpload } from '@/kit/files'
import type { Page } from '@/kit/page'
import { takePicture } from '@/kit/pictures'
import { nameWithSize, NO_NAME, type BizAttachment } from '@/shared/attachments'
import { fileNanmeShorten } from '@/shared/fileNames'
import type { Field } from './field'

interface Attachments extends Pick<Field, 'uploads' | 'namesModule'> {
  list: () => BizAttachment[]
  /** `isSettled` is false while the new file is being uploaded. */
  change: (list: BizAttachment[], isSettled: boolean) => void
}

/**
 * The actions of a list of attachments. A chosen file is in the list at once, so that it counts as input during its
 * upload. If that fails, it stays there, because it may exist nowhere else.
 */
export function useAttachments(page: Page, { list, change, uploads, namesModule }: Attachments) {
  /** Uploads a file of the list, also after an earlier attempt has failed. */
  async function upload({ dicKey: path = '', showName = '' }: BizAttachment) {
    const dicKey = await (uploads === 'store'
      ? storeUpload(page, path, namesModule)
      : resourceInfoUpload(page, showName, path))
    if (!dicKey) return
    page.toast('上传成功')
    change(
      list().map((item) => (item.dicKey === path ? { ...item, dicKey } : item)),
      true,
    )
  }

  return {
    upload,
    /** Lets the user choose a file or take a picture. `entryOf` builds its entry in the list. */
    async add(isPicture: boolean, entryOf: (file: LocalFile) => BizAttachment) {
      page.blurInput()
      const file = await (isPicture ? takePicture(page) : pickFile())
      if (!file) return
      if (!file.size) return page.toast('文件大小不能为0')
      const item = entryOf(file)
      change([...list(), item], false)
      await upload(item)
    },
    async remove(item: BizAttachment, isPicture: boolean) {
      if (!(await page.confirmed({ title: isPicture ? '确定删除图片吗？' : '确定删除附件吗？' }))) return
      change(
        list().filter(({ dicKey }) => dicKey !== item.dicKey),
        true,
      )
    },
  }
}

/** Returns the list entry for a chosen file. Servers expect no size for pictures that are uploaded to them. */
export function attachmentOf(
  file: LocalFile,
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
  const dicKey = file.url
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
