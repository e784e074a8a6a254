import type { LocalFile } from '@/host/files'
import { useAttachments } from '@/fields/attachments'
import { once } from '@/kit/once'
import type { Page } from '@/kit/page'
import { unsentError, type BizAttachment } from '@/shared/attachments'
import { commentAttachment, isPicture } from './comments'
import { draftOf, type Draft } from './drafts'

/** What differs between the places where comments are written. */
interface CommentTarget {
  /** Further keys of the request: they identify the commented record. */
  body: object
  /** By default, there is one draft for each record. */
  draft?: Draft
  /** Returns further keys for attachments, or `undefined` on failure; the user has been notified. */
  about: () => Partial<BizAttachment> | Promise<Partial<BizAttachment> | undefined>
  uploads: 'server' | 'store'
  /** Builds the entry of a file, if it differs from the default. */
  entry?: (file: LocalFile, isPicture: boolean) => BizAttachment
  /** The message if there is nothing to send. */
  nothing: string
  /** Accept a comment of blanks. */
  allowsBlankText?: boolean
  /** Reloads the pages that show the comment. */
  reload?: () => unknown
  /** Runs once the comment has been saved and the input cleared. */
  sent?: (text: string, isConfirmed: boolean) => unknown
}

/** The state of a comment input: text, pictures, files, and sending. After a failure everything is still there. */
export function useComment(
  page: Page,
  {
    body,
    draft = draftOf(body),
    about,
    uploads,
    entry = (file, isPicture) => commentAttachment(file, isPicture, uploads),
    nothing,
    allowsBlankText,
    reload,
    sent,
  }: CommentTarget,
) {
  const { text, attachments, unanswered } = draft
  page.trackUnsavedInput(() => !!text.value || !!attachments.value.length, { isLost: () => false })

  const { add, upload, remove } = useAttachments(page, {
    uploads,
    list: () => attachments.value,
    change(list) {
      attachments.value = list
    },
  })

  /** Returns whether all files have been uploaded. If not, notifies the user. */
  function isUploaded() {
    const error = unsentError(attachments.value)
    if (error) page.toast(error)
    return !error
  }

  const send = once(async () => {
    const commentContent = text.value
    if (!attachments.value.length && !(allowsBlankText ? commentContent : commentContent.trim()))
      return page.toast(nothing)
    if (!isUploaded()) return
    page.blurInput()
    const details = attachments.value.length ? await about() : {}
    if (!details) return
    const bizAttachmentVoList = attachments.value.map((item) => ({ ...details, ...item }))
    const comment = { ...body, commentContent, bizAttachmentVoList }
    const reply = await page.save('Api/comment/save', comment, { unanswered, done: '' })
    if (!reply) return
    reload?.()
    text.value = ''
    attachments.value = []
    await sent?.(commentContent, !reply.isUnconfirmed)
  })

  return {
    text,
    attachments,
    attach: (isPicture: boolean) => add(isPicture, (file) => entry(file, isPicture)),
    upload,
    remove: (item: BizAttachment) => remove(item, isPicture(item)),
    isUploaded,
    send,
  }
}

/** A comment as its input shows it. */
export interface Writing extends Pick<ReturnType<typeof useComment>, 'text' | 'attachments'> {
  attach: (isPicture: boolean) => unknown
  /** Repeats a failed upload. */
  upload: (item: BizAttachment) => unknown
  remove: (item: BizAttachment) => unknown
  send: () => unknown
}
