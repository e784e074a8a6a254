import { createReadStream, createWriteStream, mkdtempSync, rmSync } from 'node:fs'
import { rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { Readable } from 'node:stream'
import { pipeline } from 'node:stream/promises'
import { get_suffix } from '@/shared/fileNames'
import { Refusal, refuse } from './outcome'
import { onRollback, onSuccess, StoredMap } from './transaction'

const MB = 1024 * 1024
const NAME_REFUSED = '文件名不可用，请重新上传'

/** Returns a random file name, which needs no URL encoding. */
export const newObjectName = (suffix: string) => `velmor_${crypto.randomUUID().replaceAll('-', '')}${suffix}`

interface Upload {
  path: string
  size: number
  userId: number
  /** A small copy of a picture, for lists. */
  small?: Upload
}

interface StoredObject {
  size: number
  read: (first: number, last: number) => ReadableStream | Uint8Array<ArrayBuffer>
}

/**
 * Stores uploaded files under the names that the app chose, in a folder that is deleted when the server exits. Names
 * are long and random: as with a signed URL, the name is enough to read a file.
 */
export class ObjectStore {
  private folder = ''
  private count = 0
  private readonly uploads = new StoredMap<string, Upload>()

  /** `sampleFile` returns the content of a sample record's file. */
  constructor(
    private readonly sampleFile: (name: string) => Buffer | undefined,
    private readonly maxMB: number,
  ) {}

  /** Refuses names that cannot be part of a URL, and existing names, so that no upload replaces another. */
  async put(name: string, content: Readable, userId: number) {
    const needFreeName = () => {
      if (!/^velmor_[\p{L}\p{N}._~-]{8,200}$/u.test(name) || this.get(name)) refuse(NAME_REFUSED)
    }
    needFreeName()
    await this.write(content, userId, (upload) => {
      needFreeName()
      this.uploads.set(name, upload)
    })
  }

  /** Stores the small copy of a picture; only the user who uploaded the picture may do so. */
  async putSmall(name: string, content: Readable, userId: number) {
    const pictureWithoutCopy = () => {
      const picture = this.uploads.get(name)
      return picture?.userId === userId && !picture.small ? picture : refuse(NAME_REFUSED)
    }
    pictureWithoutCopy()
    await this.write(content, userId, (upload) => {
      pictureWithoutCopy().small = upload
    })
  }

  /** `save` runs once the file is complete. It checks the name again: another upload may have taken it meanwhile. */
  private async write(content: Readable, userId: number, save: (upload: Upload) => void) {
    const path = join(this.folderPath(), String(++this.count))
    const { maxMB } = this
    let size = 0
    async function* limitSize(chunks: AsyncIterable<Uint8Array>) {
      // Even a file that is too large is read to its end: browsers read the reply only after sending everything.
      for await (const chunk of chunks) {
        size += chunk.length
        if (size <= maxMB * MB) yield chunk
      }
      if (!size) refuse('文件大小不能为0')
      if (size > maxMB * MB) refuse(`文件不能超过${maxMB}MB`)
    }
    try {
      await pipeline(content, limitSize, createWriteStream(path))
      save({ path, size, userId })
      onRollback(() => rmSync(path, { force: true }))
    } catch (error) {
      await rm(path, { force: true })
      throw error instanceof Refusal ? error : new Refusal('上传中断，请重试')
    }
  }

  isUploadedBy(name: string, userId: number) {
    return this.uploads.get(name)?.userId === userId
  }

  /**
   * Stores a file under a second name; the content is deleted with the last of its names. Sample files are never
   * deleted, so they keep their name.
   */
  copy(name: string) {
    const file = this.uploads.get(name)
    if (!file) return name
    const other = newObjectName(get_suffix(name))
    this.uploads.set(other, file)
    return other
  }

  /** Downloads in progress still complete. */
  remove(name: string) {
    const file = this.uploads.get(name)
    this.uploads.delete(name)
    if (!file || [...this.uploads.values()].includes(file)) return
    onSuccess(() => [file, file.small ?? file].forEach(({ path }) => rmSync(path, { force: true })))
  }

  get(name: string, asSmall = false): StoredObject | undefined {
    const whole = this.uploads.get(name)
    const file = (asSmall && whole?.small) || whole
    if (file)
      return {
        size: file.size,
        read: (start, end) => Readable.toWeb(createReadStream(file.path, { start, end })) as ReadableStream,
      }
    const sample = this.sampleFile(name)
    return sample && { size: sample.length, read: (start, end) => new Uint8Array(sample.subarray(start, end + 1)) }
  }

  /** Returns the file name from a URL of this server; a plain name is returned unchanged. */
  nameOf(dicKey: string) {
    const name = /\/store\/([^/?#]+)/.exec(dicKey)?.[1]
    try {
      return name ? decodeURIComponent(name) : dicKey
    } catch {
      return refuse('文件地址有误')
    }
  }

  clear() {
    this.uploads.clear()
    if (this.folder) rmSync(this.folder, { recursive: true, force: true })
    this.folder = ''
  }

  private folderPath() {
    if (!this.folder) {
      this.folder = mkdtempSync(join(tmpdir(), 'velmor-'))
      process.once('exit', () => this.clear())
    }
    return this.folder
  }
}
