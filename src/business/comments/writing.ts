import { pickFile, type LocalFile } from '@/host/files'
import { fileNanmeShorten } from '@/shared/fileNames'
import { once } from '@/kit/once'
import type { Page } from '@/kit/page'
import { takePicture } from '@/kit/pictures'
import { resourceInfoUpload, storeUpload } from '@/kit/files'
import type { BizAttachment } from '@/shared/attachments'
import { commentAttachment, isPicture } from './comments'
import { draftOf } from './drafts'

/** What differs between the places where comments are written. */
interface CommentTarget {
  /** Further keys of the request: they identify the commented record. */
  body: object
  /** Returns further keys for attachments, or `undefined` on failure; the user has been notified. */
  about: () => Partial<BizAttachment> | Promise<Partial<BizAttachment> | undefined>
  uploads: 'server' | 'store'
  /** Builds the entry of an uploaded file, if it differs from the default. */
  entry?: (file: LocalFile, dicKey: string, isPicture: boolean) => BizAttachment
  /** The message if there is nothing to send. */
  nothing: string
  /** Accept a comment of blanks. */
  allowsBlankText?: boolean
  /** Reloads the pages that show the comment. */
  reload?: () => unknown
  /** Runs once the comment has been saved and the input cleared. */
  sent?: (text: string) => unknown
}

/** The state of a comment input: text, pictures, files, and sending. After a failure everything is still there. */
export function useComment(
  page: Page,
  { body, about, uploads, entry, nothing, allowsBlankText, reload, sent }: CommentTarget,
) {
  const { text, attachments, unanswered } = draftOf(body)
  page.trackUnsavedInput(() => !!text.value || !!attachments.value.length, { isLost: () => false })

  async function attach(picture: boolean) {
    page.blurInput()
    const file = await (picture ? takePicture(page) : pickFile())
    if (!file) return
    const details = await about()
    const dicKey =
      details &&
      (await (uploads === 'store'
        ? storeUpload(page, file.url)
        : resourceInfoUpload(page, fileNanmeShorten(file.name), file.url)))
    if (!dicKey) return
    attachments.value.push(entry?.(file, dicKey, picture) ?? commentAttachment(file, dicKey, picture, details, uploads))
    page.toast('上传成功')
  }

  async function remove(item: BizAttachment) {
    const title = isPicture(item) ? '确定删除图片吗？' : '确定删除附件吗？'
    if (!(await page.confirmed({ title }))) return
    attachments.value = attachments.value.filter((other) => other !== item)
  }

  const send = once(async () => {
    const commentContent = text.value
    if (!attachments.value.length && !(allowsBlankText ? commentContent : commentContent.trim()))
      return page.toast(nothing)
    page.blurInput()
    const comment = { ...body, commentContent, bizAttachmentVoList: attachments.value }
    if (!(await page.save('Api/comment/save', comment, { reload, unanswered }))) return
    text.value = ''
    attachments.value = []
    await sent?.(commentContent)
  })

  return { text, attachments, attach, remove, send }
}

export type Writing = ReturnType<typeof useComment>
