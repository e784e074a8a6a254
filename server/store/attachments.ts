import { FILE, PICTURE } from '@/shared/attachments'
import { kindOf, type FieldConf } from '@/shared/fieldConf'
import type { Ask } from './area'
import { recordsIn, textIn } from './input'
import type { StoredFile } from './table'

/** What a phone adds for itself (local paths and the like) is not kept. */
const KEPT = [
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

/** The files that a form brings along. */
export const postedAttachments = (posted: unknown) =>
  recordsIn(posted, '附件').filter(({ dicKey }) => dicKey) as unknown as StoredFile[]

/** An uploaded file as a record keeps it. */
export function keepAttachment(posted: StoredFile, { world, user }: Ask, field?: Pick<FieldConf, 'fieldType'>) {
  const given = Object.fromEntries(
    Object.entries(posted).filter(([key, value]) => KEPT.includes(key) && textIn(value, '附件') !== ''),
  )
  const dicKey = world.objects.nameOf(textIn(posted.dicKey, '附件'))
  const now = world.now()
  return {
    ...(field && kindOf(field) === 'images' ? PICTURE : FILE),
    dicValue: '',
    showName: posted.dicValue,
    ...given,
    id: world.nextId(),
    dicKey,
    fileSize: world.objects.get(dicKey)?.size ?? (Number(posted.fileSize) || 0),
    createUser: user.id,
    createTime: now,
    updateTime: now,
  }
}

export const withAddresses = <A extends StoredFile>(list: A[], { address }: Ask) =>
  list.map((item) => ({ ...item, dicKey: address(item.dicKey) }))
