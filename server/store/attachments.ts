import type { FieldConf } from '@/shared/fieldConf'
import type { BizAttachment } from '@/shared/attachments'
import type { Ask } from './area'
import { kindOf } from './fields'

/** What a phone adds for itself (local paths and the like) is not kept. */
const KEPT = [
  'fieldCode', 'attachmentType', 'fileType', 'dicValue', 'showName', 'fileSource', 'uploadMode', 'originName', 'sort', 'pIndex',
  'data1', 'data2', 'data3', 'data4', 'data5', 'data6', 'data7', 'data8',
]

const PICTURE = { attachmentType: '0', fileType: '3' }
const FILE = { attachmentType: '1', fileType: '1' }

export const postedAttachments = (posted: unknown): BizAttachment[] =>
  Array.isArray(posted) ? posted.filter((item) => item?.dicKey) : []

interface Kept { id: number; createUser: number; createTime: string; updateTime: string }
interface Owner { businessCode: string; businessId: number }

/** An uploaded file becomes part of a record. */
export function keepAttachment(posted: BizAttachment, owner: Owner, { world, user }: Ask, field?: FieldConf): BizAttachment & Kept {
  const given = Object.fromEntries(Object.entries(posted).filter(([key, value]) => KEPT.includes(key) && value !== ''))
  const dicKey = world.objects.nameOf(posted.dicKey)
  const now = world.now()
  return {
    ...(field && kindOf(field) === 'images' ? PICTURE : FILE),
    dicValue: '',
    showName: posted.dicValue,
    ...given,
    ...owner,
    id: world.nextId(),
    dicKey,
    fileSize: world.objects.get(dicKey)?.size ?? (Number(posted.fileSize) || 0),
    createUser: user.id,
    createTime: now,
    updateTime: now,
  }
}

export const withAddresses = <A extends BizAttachment>(list: A[], { address }: Ask) =>
  list.map((item) => ({ ...item, dicKey: address(item.dicKey) }))
