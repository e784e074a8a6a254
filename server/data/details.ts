import type { Random } from '../store/random'
import type { FieldChange, StoredFile } from '../store/table'
import type { World } from '../store/world'
import { COLLEAGUE_IDS } from './people'

export const someFollowers = (random: Random) =>
  new Set(random.chance(0.25) ? random.some(COLLEAGUE_IDS, random.whole(1, 3)) : [])

export const changed = (
  formCode: string,
  fieldName: string,
  beforeValue: string,
  afterValue: string,
  createUser: number,
  createTime: string,
): FieldChange => ({ formCode, fieldName, beforeValue, afterValue, createUser, createTime })

type Maker = (world: World, random: Random, fieldCode: string, createUser: number, createTime: string) => StoredFile

/** By name: drawing a file takes longer than all else about it. */
const sizes = new Map<string, number>()

export function sizeOf(world: World, dicKey: string) {
  const size = sizes.get(dicKey) ?? world.objects.get(dicKey)!.size
  sizes.set(dicKey, size)
  return size
}

const sampleAttachment =
  (drawing: string, suffix: string, names: string[], kind: Partial<StoredFile>): Maker =>
  (world, random, fieldCode, createUser, createTime) => {
    const number = random.whole(1, 400)
    const dicKey = `velmor_sample-${drawing}-${number}.${suffix}`
    const showName = `${names[number % names.length]}.${suffix}`
    const fileSize = sizeOf(world, dicKey)
    return {
      ...kind,
      id: world.nextId(),
      fieldCode,
      dicKey,
      showName,
      fileSize,
      dicValue: kind.attachmentType === '0' ? '图片' : `${showName}(${(fileSize / 1024).toFixed(1)}Kb)`,
      ...{ createUser, createTime, updateTime: createTime },
    }
  }

export const boardPicture = sampleAttachment(
  'board',
  'svg',
  ['电路板正面', '电路板背面', '样机照片', '焊点照片', '测试现场'],
  { attachmentType: '0', fileType: '3', fileSource: '图片', uploadMode: '图片' },
)
export const measurements = sampleAttachment(
  'measurements',
  'csv',
  ['温升测试', '效率测试', '老化测试记录', '高低温测试', '来料抽检'],
  { attachmentType: '1', fileType: '1', fileSource: '附件', uploadMode: '附件' },
)
