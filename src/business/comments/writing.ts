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
  /** What is stored besides text and attachments: it names what the comment is about. */
  body: object
  /** What attachments say of themselves besides; nothing when it cannot be had, and the person has been told. */
  about: () => Partial<BizAttachment> | Promise<Partial<BizAttachment> | undefined>
  uploads: 'server' | 'store'
  /** Makes the entry of an uploaded file, where that is not the usual one. */
  entry?: (file: LocalFile, dicKey: string, isPicture: boolean) => BizAttachment
  /** Said when there is nothing to send. */
  nothing: string
  /** A text of blanks alone is a comment. */
  allowsBlankText?: boolean
  /** Runs when the comment is stored and the input empty again. */
  sent: (text: string) => unknown
}

/** A comment being written: its text, its pictures and files, and the sending. What fails leaves all of it in place. */
export function useComment(page: Page, { body, about, uploads, entry, nothing, allowsBlankText, sent }: CommentTarget) {
  const { text, attachments } = draftOf(body)
  page.holdsInput(() => !!text.value || !!attachments.value.length)

  async function attach(picture: boolean) {
    page.blurInput()
    const file = await (picture ? takePicture(page) : pickFile())
    if (!file) return
    const told = await about()
    const dicKey =
      told &&
      (await (uploads === 'store'
        ? storeUpload(page, file.url)
        : resourceInfoUpload(page, fileNanmeShorten(file.name), file.url)))
    if (!dicKey) return
    attachments.value.push(entry?.(file, dicKey, picture) ?? commentAttachment(file, dicKey, picture, told, uploads))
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
    if (!(await page.save('Api/comment/save', comment))) return
    text.value = ''
    attachments.value = []
    await sent(commentContent)
  })

  return { text, attachments, attach, remove, send }
}

export type Writing = ReturnType<typeof useComment>
