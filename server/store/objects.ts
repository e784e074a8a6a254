import { createReadStream, createWriteStream, mkdtempSync, rmSync } from 'node:fs'
import { rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { Readable } from 'node:stream'
import { pipeline } from 'node:stream/promises'
import { get_suffix } from '@/shared/fileNames'
import { Refusal, refuse } from './outcome'

const MB = 1024 * 1024

/** A name that nobody can guess and no address has to spell out. */
export const newObjectName = (suffix: string) => `velmor_${crypto.randomUUID().replaceAll('-', '')}${suffix}`

interface Upload {
  path: string
  size: number
  userId: number
  /** The same picture for lists. */
  small?: Upload
}

interface StoredObject {
  size: number
  read: (first: number, last: number) => ReadableStream | Uint8Array<ArrayBuffer>
}

/**
 * The files that people uploaded, by the names that the app gave them. They lie in a folder that goes with the server.
 * Names are long and random: whoever knows one may read the file, as with a signed address.
 */
export class ObjectStore {
  private folder = ''
  private count = 0
  private readonly uploads = new Map<string, Upload>()

  /** `sampleFile` gives the content of the files that sample records speak of, `mostMB` is the size that none may exceed. */
  constructor(
    private readonly sampleFile: (name: string) => Buffer | undefined,
    private readonly maxMB: number,
  ) {}

  /** Refuses a name that an address cannot bear, and one that is taken: no upload may replace somebody else's. `by` is whoever uploads. */
  async put(name: string, content: Readable, by: number) {
    if (!/^velmor_[\p{L}\p{N}._~-]{8,200}$/u.test(name) || this.get(name)) refuse('文件名不可用，请重新上传')
    this.uploads.set(name, await this.write(content, by))
  }

  /** Only who has uploaded a picture gives it its small copy. */
  async putSmall(name: string, content: Readable, by: number) {
    const picture = this.uploads.get(name)
    if (picture?.userId !== by || picture.small) refuse('文件名不可用，请重新上传')
    picture!.small = await this.write(content, by)
  }

  private async write(content: Readable, by: number): Promise<Upload> {
    const path = join(this.folderPath(), String(++this.count))
    const { maxMB } = this
    let size = 0
    async function* measured(chunks: AsyncIterable<Uint8Array>) {
      // What is too much is read to its end all the same: browsers hear nothing before they have sent everything.
      for await (const chunk of chunks) {
        size += chunk.length
        if (size <= maxMB * MB) yield chunk
      }
      if (!size) refuse('文件大小不能为0')
      if (size > maxMB * MB) refuse(`文件不能超过${maxMB}MB`)
    }
    try {
      await pipeline(content, measured, createWriteStream(path))
    } catch (error) {
      await rm(path, { force: true })
      throw error instanceof Refusal ? error : new Refusal('上传中断，请重试')
    }
    return { path, size, userId: by }
  }

  isUploadedBy(name: string, userId: number) {
    return this.uploads.get(name)?.userId === userId
  }

  /** Gives a file another name, and whoever holds either can take it away without the other. Sample files are there for good. */
  copy(name: string) {
    const file = this.uploads.get(name)
    if (!file) return name
    const other = newObjectName(get_suffix(name))
    this.uploads.set(other, file)
    return other
  }

  /** Who is reading the file reads on to its end. */
  remove(name: string) {
    const file = this.uploads.get(name)
    this.uploads.delete(name)
    if (!file || [...this.uploads.values()].includes(file)) return
    for (const { path } of [file, file.small ?? file]) rmSync(path, { force: true })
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

  /** The name behind an address that this server gave out; a name is its own. */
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
