import { createReadStream, createWriteStream, mkdtempSync, rmSync } from 'node:fs'
import { rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { Readable, Transform } from 'node:stream'
import { pipeline } from 'node:stream/promises'
import type { ReadableStream as NodeStream } from 'node:stream/web'
import { refuse } from './outcome'

const MB = 1024 * 1024
const LARGEST = 300 * MB

interface StoredObject {
  size: number
  read: (first: number, last: number) => ReadableStream | Uint8Array<ArrayBuffer>
}

/**
 * The files that people uploaded, by the names that the app gave them. They lie in a folder that goes with the server.
 * Names are long and random: whoever knows one may read the file, as with a signed address.
 */
export class Objects {
  private folder = ''
  private count = 0
  private readonly kept = new Map<string, { path: string; size: number }>()

  /** `sampleFile`: the content of the files that sample records speak of. */
  constructor(private readonly sampleFile: (name: string) => Buffer | undefined) {}

  /** Refuses a name that is taken: no upload may replace somebody else's. */
  async put(name: string, body: ReadableStream<Uint8Array>) {
    if (!/^velmor_.{8,200}$/.test(name) || this.get(name)) refuse('文件名不可用，请重新上传')
    const path = join(this.place(), String(++this.count))
    let size = 0
    const counted = new Transform({
      transform(chunk: Uint8Array, _, next) {
        size += chunk.length
        next(size > LARGEST ? new Error('too large') : null, chunk)
      },
    })
    try {
      await pipeline(Readable.fromWeb(body as NodeStream), counted, createWriteStream(path))
    } catch {
      await rm(path, { force: true })
      refuse(size > LARGEST ? `文件不能超过${LARGEST / MB}MB` : '上传中断，请重试')
    }
    this.kept.set(name, { path, size })
  }

  get(name: string): StoredObject | undefined {
    const file = this.kept.get(name)
    if (file) return { size: file.size, read: (start, end) => Readable.toWeb(createReadStream(file.path, { start, end })) as ReadableStream }
    const sample = this.sampleFile(name)
    return sample && { size: sample.length, read: (start, end) => new Uint8Array(sample.subarray(start, end + 1)) }
  }

  /** The name behind an address that this server gave out; a name is its own. */
  nameOf(dicKey: string) {
    const name = /\/store\/([^/?#]+)/.exec(dicKey)?.[1]
    return name ? decodeURIComponent(name) : dicKey
  }

  clear() {
    this.kept.clear()
    if (this.folder) rmSync(this.folder, { recursive: true, force: true })
    this.folder = ''
  }

  private place() {
    if (!this.folder) {
      this.folder = mkdtempSync(join(tmpdir(), 'velmor-'))
      process.once('exit', () => this.clear())
    }
    return this.folder
  }
}
