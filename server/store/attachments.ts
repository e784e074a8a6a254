import { FILE, PICTURE } from '@/shared/attachments'
import { kindOf, type FieldConf } from '@/shared/fieldConf'
import type { Context } from './area'
import { recordsIn, textIn } from './input'
import { refuse } from './outcome'
import type { StoredFile } from './table'

/** The properties that are stored. Others, such as paths on the phone, are dropped. */
const STORED_KEYS = [
  'fieldCode',
  'attachmentType',
  'fileType',
  'dicValue',
  'showName',
  'fileSource',
  'uploadMode',
  'originName',
  'sort',
  'pIndex',
  'data1',
  'data2',
  'data3',
  'data4',
  'data5',
  'data6',
  'data7',
  'data8',
]

/** Returns the files that were posted with a form. */
export const postedAttachments = (posted: unknown) =>
  recordsIn(posted, '附件').filter(({ dicKey }) => dicKey) as unknown as StoredFile[]

/** Converts a posted file to the form in which records store it. */
export function toStoredFile(posted: StoredFile, { world, user }: Context, field?: Pick<FieldConf, 'fieldType'>) {
  const given = Object.fromEntries(
    Object.entries(posted).filter(([key, value]) => STORED_KEYS.includes(key) && textIn(value, '附件') !== ''),
  )
  const dicKey = world.objects.nameOf(textIn(posted.dicKey, '附件'))
  const { size } = world.objects.get(dicKey) ?? refuse('附件不存在，请重新上传')
  const now = world.now()
  return {
    // Files of comments bring their type with them.
    ...(field && (kindOf(field) === 'images' ? PICTURE : FILE)),
    dicValue: '',
    ...(field && { showName: posted.dicValue }),
    ...given,
    id: world.nextId(),
    dicKey,
    fileSize: size,
    createUser: user.id,
    createTime: now,
    updateTime: now,
  }
}

export const withFileUrls = <A extends StoredFile>(list: A[], { fileUrl }: Context) =>
  list.map((item) => ({ ...item, dicKey: fileUrl(item.dicKey) }))
