import type { LocalFile } from '@/host/files'
import { fileNanmeShorten, get_suffix } from '@/shared/fileNames'
import { FOLLOW_UPS, ORDERS, TASKS, type BusinessCode } from '@/shared/modules'
import { FILE, nameWithSize, PICTURE, splitNameAndSize, type BizAttachment } from '@/shared/attachments'
import { same, type Code } from '@/shared/codes'
import { COMMENT_TYPE } from '@/shared/recordTypes'
import { localTime, type ServerTime } from '@/shared/dates'

/** A comment as the server returns it. Lists start with the oldest. */
export interface Comment {
  id: number
  createUser?: number
  createUserName?: string
  createUserPortrait?: string
  createTime?: ServerTime
  /** Mentions are "@" and the colleague's nickname. */
  commentContent?: string
  /** "0" discussion, "1" approval opinion. */
  commentType?: Code
  bizAttachmentList?: BizAttachment[]
}

/** The comments of an item in a list. */
export interface Discussion {
  commentCnt?: number
  commentList?: Comment[]
}

/** The record or item that a comment belongs to. */
export interface ChatData {
  businessCode: BusinessCode
  businessId?: Code
  /** Orders are identified by text. */
  businessIdStr?: string
  /** The id for finding colleagues to mention and for notifying them, */
  chatId?: Code
  /** and the id for finding them, if it differs. */
  atId?: Code
  /** The index of the item in the opener's list. */
  index?: number
  /** The node, the project and the relation of a task. */
  newTaskId?: Code
  projectId?: Code
  ajaxId?: Code
}

/** A colleague mentioned in a comment. */
export interface AtUser {
  id: number
  nickname: string
}

/** The fields that identify the record when a comment is saved. */
export const saveBody = ({ businessCode, businessId, businessIdStr, projectId }: ChatData) => ({
  businessCode,
  ...(same(businessCode, ORDERS) ? { commentType: COMMENT_TYPE.discussion } : { businessId }),
  ...(businessIdStr && { businessIdStr }),
  ...(same(businessCode, TASKS) && { id: projectId }),
})

/** Returns the colleagues whose names are still in the text. "@李工程" mentions 李工程, not 李工 as well. */
function namedIn(text: string, mentioned: AtUser[]) {
  const longestFirst = mentioned.map(({ nickname }) => nickname).sort((a, b) => b.length - a.length)
  const names = Array.from(text.matchAll(/@/g), ({ index }) =>
    longestFirst.find((name) => text.startsWith(name, index + 1)),
  )
  return mentioned.filter(({ nickname }) => names.includes(nickname))
}

/** Builds the request that notifies mentioned colleagues. */
export const mentionMessage = (
  { businessCode, businessId, chatId }: ChatData,
  commentContent: string,
  mentioned: AtUser[],
) => ({
  businessCode,
  businessIdStr: same(businessCode, FOLLOW_UPS) ? businessId : chatId,
  commentContent,
  ids: namedIn(commentContent, mentioned).map(({ id }) => id),
})

/** Where an attachment comes from, as file lists show it. */
export const FROM_DISCUSSION = { fileSource: '讨论', uploadMode: '讨论' } as const

/** Additional keys of an attachment, by upload destination. */
const ENTRIES = {
  store: { picture: { ...FROM_DISCUSSION, dicValue: '图片', fileSize: '0' }, file: FROM_DISCUSSION },
  server: { picture: { ...FROM_DISCUSSION, dicValue: '', attachmentType: 0 }, file: { attachmentType: 1 } },
} as const

export const commentAttachment = (
  file: LocalFile,
  isPicture: boolean,
  uploads: keyof typeof ENTRIES,
): BizAttachment => ({
  ...(isPicture
    ? { ...PICTURE, fieldCode: 'commentImage', ...ENTRIES[uploads].picture }
    : {
        ...FILE,
        fieldCode: 'commentAttachment',
        dicValue: nameWithSize(file),
        fileSize: file.size,
        ...ENTRIES[uploads].file,
      }),
  dicKey: file.url,
  showName: fileNanmeShorten(file.name),
})

/** Files attached to approval opinions have no `fileType`. */
const isLike =
  (kind: typeof PICTURE | typeof FILE) =>
  ({ fileType, attachmentType }: BizAttachment) =>
    fileType ? same(fileType, kind.fileType) : same(attachmentType, kind.attachmentType)
export const isPicture = isLike(PICTURE)
export const isFile = isLike(FILE)
export const attachmentName = ({ showName, dicValue }: BizAttachment) => showName || splitNameAndSize(dicValue).name

/** Formats a comment's time: "03-07 14:05" this year, otherwise "2020-12-31 09:30:00". */
export function commentTime(time?: ServerTime, now = new Date()) {
  const text = localTime(time)
  return text.startsWith(`${now.getFullYear()}-`) ? text.slice(5, 16) : text
}

/** Shortens a file name to one line by leaving out its middle; the suffix stays. */
export function fileName(name: string) {
  const suffix = get_suffix(name)
  const stem = name.slice(0, name.length - suffix.length)
  const short = `${stem.slice(0, 7)}...${stem.slice(7, 22)}${suffix}`
  return short.length < name.length ? short : name
}

export const fileSize = ({ dicValue }: BizAttachment) => splitNameAndSize(dicValue).size || '0kb'
