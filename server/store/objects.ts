import { createReadStream, createWriteStream, mkdtempSync, openAsBlob, rmSync } from 'node:fs'
import { rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { Readable } from 'node:stream'
import { pipeline } from 'node:stream/promises'
import { get_suffix } from '@/shared/fileNames'
import type { Bucket } from './bucket'
import { Refusal, refuse } from './outcome'
import { onRollback, onSuccess, StoredMap } from './transaction'

const MB = 1024 * 1024

/** Returns a random file name, which needs no URL encoding. */
export const newObjectName = (suffix: string) => `velmor_${crypto.randomUUID().replaceAll('-', '')}${suffix}`

interface Upload {
  /** The path on this machine, or the key in the bucket. */
  path: string
  size: number
  userId: number
  /** A small copy of a picture, for lists. */
  small?: Upload
}

interface StoredObject {
  size: number
  /** For files in the bucket, from which phones download them. */
  bucketKey?: string
  read: (first: number, last: number) => ReadableStream | Uint8Array<ArrayBuffer>
}

/** Returns the name of a file in the bucket. */
const keyOf = (name: string, asSmall: boolean) => (asSmall ? `small/${name}` : name)

function needSize(size: number, maxMB: number) {
  if (!size) refuse('文件大小不能为0')
  if (size > maxMB * MB) refuse(`文件不能超过${maxMB}MB`)
}

/**
 * Stores uploaded files under the names that the app chose, in a folder that is deleted when the server exits. Names
 * are long and random: as with a signed URL, the name is enough to read a file.
 *
 * With a bucket, all uploads are there, and the store only knows their names.
 */
export class ObjectStore {
  private folder = ''
  private count = 0
  private readonly uploads = new StoredMap<string, Upload>()

  /** `sampleFile` returns the content of a sample record's file. */
  constructor(
    private readonly sampleFile: (name: string) => Buffer | undefined,
    private readonly maxMB: number,
    readonly bucket?: Bucket,
  ) {}

  /** Stores a file, or with `asSmall` the small copy of a picture. */
  async put(name: string, content: Readable, userId: number, asSmall = false) {
    this.needFreeName(name, userId, asSmall)
    const path = join(this.folderPath(), String(++this.count))
    const { maxMB } = this
    let size = 0
    async function* limitSize(chunks: AsyncIterable<Uint8Array>) {
      // Even a file that is too large is read to its end: browsers read the reply only after sending everything.
      for await (const chunk of chunks) {
        size += chunk.length
        if (size <= maxMB * MB) yield chunk
      }
      needSize(size, maxMB)
    }
    try {
      await pipeline(content, limitSize, createWriteStream(path))
      if (!this.bucket) return this.add(name, { path, size, userId }, asSmall)
      const key = keyOf(name, asSmall)
      await this.bucket.upload(key, await openAsBlob(path))
      await rm(path)
      this.add(name, { path: key, size, userId }, asSmall)
    } catch (error) {
      await rm(path, { force: true })
      throw error instanceof Refusal ? error : new Refusal('上传中断，请重试')
    }
  }

  /** Returns the address for the same upload directly to the bucket, or `undefined` without a bucket. */
  async signUpload(name: string, size: number, userId: number, asSmall = false) {
    if (!this.bucket) return
    needSize(size, this.maxMB)
    const key = keyOf(name, asSmall)
    this.add(name, { path: key, size, userId }, asSmall)
    return this.bucket.signUpload(key, size)
  }

  /** Another upload may have taken the name since the last check. */
  private add(name: string, upload: Upload, asSmall: boolean) {
    this.needFreeName(name, upload.userId, asSmall)
    if (asSmall) this.uploads.get(name)!.small = upload
    else this.uploads.set(name, upload)
    onRollback(() => this.deleteContent(upload))
  }

  private deleteContent({ path }: Upload) {
    if (this.bucket) this.bucket.remove(path)
    else rmSync(path, { force: true })
  }

  /**
   * Refuses names that cannot be part of a URL, and existing names, so that no upload replaces another. A small copy
   * can only be added by the user who uploaded the picture.
   */
  private needFreeName(name: string, userId: number, asSmall: boolean) {
    const picture = this.uploads.get(name)
    const isFree = asSmall
      ? picture?.userId === userId && !picture.small
      : /^velmor_[\p{L}\p{N}._~-]{8,200}$/u.test(name) && !this.get(name)
    if (!isFree) refuse('文件名不可用，请重新上传')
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
    onSuccess(() => [file, file.small].forEach((each) => each && this.deleteContent(each)))
  }

  get(name: string, asSmall = false): StoredObject | undefined {
    const whole = this.uploads.get(name)
    const file = (asSmall && whole?.small) || whole
    if (file)
      return {
        size: file.size,
        bucketKey: this.bucket && file.path,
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
