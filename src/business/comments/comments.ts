import { fileNanmeShorten, get_suffix } from '@/shared/fileNames'
import { FOLLOW_UPS, ORDERS, TASKS, type BusinessCode } from '@/shared/modules'
import {
  FILE,
  nameWithSize,
  PICTURE,
  splitNameAndSize,
  type BizAttachment,
  type PickedFile,
} from '@/shared/attachments'
import { same, type Code } from '@/shared/codes'
import { COMMENT_TYPE } from '@/shared/recordTypes'

/** One entry of a record's discussion, as the server tells it. Lists come oldest first. */
export interface Comment {
  id: number
  createUser?: number
  createUserName?: string
  createUserPortrait?: string
  createTime?: string
  /** A mention stands in it as "@" and the person's nickname. */
  commentContent?: string
  /** "0" discussion, "1" approval opinion. */
  commentType?: Code
  bizAttachmentList?: BizAttachment[]
}

/** What has been said about something, as lists of such things hold it. */
export interface Discussion {
  commentCnt?: number
  commentList?: Comment[]
}

/** What a comment is about, as the page that opens a comment input tells it. */
export interface ChatData {
  businessCode: BusinessCode
  businessId?: Code
  /** Orders are known by a text. */
  businessIdStr?: string
  /** Under this id people are looked up and told of a mention. */
  chatId?: Code
  /** and looked up under this one, where that is another. */
  atId?: Code
  /** The entry's place in the opener's list. */
  index?: number
  /** The node, the project and the relation of a task. */
  newTaskId?: Code
  projectId?: Code
  ajaxId?: Code
}

/** Somebody mentioned in a comment. */
export interface AtUser {
  id: number
  nickname: string
}

/** The head of the body that stores a comment. */
export const saveBody = ({ businessCode, businessId, businessIdStr, projectId }: ChatData) => ({
  businessCode,
  ...(same(businessCode, ORDERS) ? { commentType: COMMENT_TYPE.discussion } : { businessId }),
  ...(businessIdStr && { businessIdStr }),
  ...(same(businessCode, TASKS) && { id: projectId }),
})

/** Those whose names still stand in the text. "@李工程" names 李工程, and not 李工 as well. */
function namedIn(text: string, mentioned: AtUser[]) {
  const longestFirst = mentioned.map(({ nickname }) => nickname).sort((a, b) => b.length - a.length)
  const names = Array.from(text.matchAll(/@/g), ({ index }) =>
    longestFirst.find((name) => text.startsWith(name, index + 1)),
  )
  return mentioned.filter(({ nickname }) => names.includes(nickname))
}

/** The body that tells people of a mention. */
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

/** What the entry of an uploaded file says besides, by where the file was sent. */
const ENTRIES = {
  store: { picture: { dicValue: '图片', fileSize: '0' }, file: {} },
  server: { picture: { dicValue: '', attachmentType: 0 }, file: { attachmentType: 1 } },
} as const

export const commentAttachment = (
  file: PickedFile,
  dicKey: string,
  isPicture: boolean,
  about: Partial<BizAttachment>,
  uploads: keyof typeof ENTRIES,
): BizAttachment => ({
  fileSource: '讨论',
  uploadMode: '讨论',
  ...about,
  ...(isPicture
    ? { ...PICTURE, fieldCode: 'commentImage', ...ENTRIES[uploads].picture }
    : {
        ...FILE,
        fieldCode: 'commentAttachment',
        dicValue: nameWithSize(file),
        fileSize: file.size,
        ...ENTRIES[uploads].file,
      }),
  dicKey,
  showName: fileNanmeShorten(file.name),
})

/** Files that came with an opinion on an approval have no `fileType`. */
const isLike =
  (kind: typeof PICTURE | typeof FILE) =>
  ({ fileType, attachmentType }: BizAttachment) =>
    fileType ? same(fileType, kind.fileType) : same(attachmentType, kind.attachmentType)
export const isPicture = isLike(PICTURE)
export const isFile = isLike(FILE)
export const attachmentName = ({ showName, dicValue }: BizAttachment) => showName || splitNameAndSize(dicValue).name

/** "03-07 14:05" this year, "2020-12-31 09:30:00" before. */
export const commentTime = (time = '', now = new Date()) =>
  time.startsWith(`${now.getFullYear()}-`) ? time.slice(5, 16) : time

/** A file's name for one line: the middle of a long one is left out, the suffix stays. */
export function fileName(name: string) {
  const suffix = get_suffix(name)
  const stem = name.slice(0, name.length - suffix.length)
  const short = `${stem.slice(0, 7)}...${stem.slice(7, 22)}${suffix}`
  return short.length < name.length ? short : name
}

export const fileSize = ({ dicValue }: BizAttachment) => splitNameAndSize(dicValue).size || '0kb'
