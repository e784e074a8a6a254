/*
 * Supplies the small parts that sample records share: followers, field changes and attachments.
 * `sampleAttachment` builds one maker for each kind of file; a maker picks a numbered file and
 * adds what belongs to the single record. File sizes and descriptions are kept in memory, so a
 * file is generated once for its size however many records use it.
 */
import { FILE, PICTURE } from '@/shared/attachments'
import type { Random } from '../store/random'
import type { FieldChange, StoredFile } from '../store/table'
import type { World } from '../store/world'
import { COLLEAGUE_IDS } from './people'

/**
 * About a quarter of the records get one to three followers.
 */
export const randomFollowers = (random: Random) =>
  random.chance(0.25) ? random.some(COLLEAGUE_IDS, random.whole(1, 3)) : []

/**
 * Callers pass the texts of the states as values, not their keys.
 */
export const fieldChange = (
  formCode: string,
  fieldName: string,
  beforeValue: string,
  afterValue: string,
  createUser: number,
  createTime: string,
): FieldChange => ({ formCode, fieldName, beforeValue, afterValue, createUser, createTime })

type MakeFile = (world: World, random: Random, fieldCode: string, createUser: number, createTime: string) => StoredFile

/** The file sizes by name, since generating a file is slow. */
const sizes = new Map<string, number>()

/**
 * The object must exist: the exclamation mark only satisfies the compiler, and an unknown name
 * would throw here.
 */
export function sizeOf(world: World, dicKey: string) {
  const size = sizes.get(dicKey) ?? world.objects.get(dicKey)!.size
  sizes.set(dicKey, size)
  return size
}

/** The number of different files of each kind; records share them. */
const FILES_OF_A_KIND = 400

function sampleAttachment(drawing: string, suffix: string, names: string[], kind: Partial<StoredFile>): MakeFile {
  // Indexed by file number and filled as numbers come up, separately for each kind.
  const files: Partial<StoredFile>[] = []
  function fileOf(world: World, number: number) {
    // The generator of file contents parses this pattern, so kind, number and suffix must keep
    // their places.
    const dicKey = `velmor_sample-${drawing}-${number}.${suffix}`
    // The remainder cycles through the names: with five of them, number 12 gives the third.
    const showName = `${names[number % names.length]}.${suffix}`
    const fileSize = sizeOf(world, dicKey)
    const dicValue =
      kind.attachmentType === PICTURE.attachmentType ? '图片' : `${showName}(${(fileSize / 1024).toFixed(1)}Kb)`
    // A document of 2,048 bytes is described with its name and "(2.0Kb)", a picture only by the
    // word for it.
    return { ...kind, dicKey, showName, fileSize, dicValue }
  }
  return (world, random, fieldCode, createUser, createTime) => {
    const number = random.whole(1, FILES_OF_A_KIND)
    const file = (files[number] ??= fileOf(world, number))
    // Copies the shared part, so that each attachment has its own id, field and creator.
    return { ...file, id: world.nextId(), fieldCode, createUser, createTime, updateTime: createTime } as StoredFile
  }
}

export const boardPicture = sampleAttachment(
  'board',
  'svg',
  ['电路板正面', '电路板背面', '样机照片', '焊点照片', '测试现场'],
  { ...PICTURE, fileSource: '图片', uploadMode: '图片' },
)
export const measurements = sampleAttachment(
  'measurements',
  'csv',
  ['温升测试', '效率测试', '老化测试记录', '高低温测试', '来料抽检'],
  { ...FILE, fileSource: '附件', uploadMode: '附件' },
)
