import { AwsClient } from 'aws4fetch'
import { uploadRefused } from '@/shared/attachments'
import { refuse } from './outcome'

export interface BucketOptions {
  /** The address of the endpoint with the bucket. */
  url: string
  keyId: string
  secret: string
  /** For endpoints whose address does not tell their region. */
  region?: string
}

/** The headers of a download that a signed address can set. */
const SETTABLE = ['content-type', 'content-disposition', 'cache-control']

/** How long a signed address is valid, in seconds. */
export const SIGNED_FOR = 3600

/** An S3 bucket. The server only signs addresses, at which phones then upload and download the files themselves. */
export class Bucket {
  private readonly url: string
  private readonly client: AwsClient

  constructor({ url, keyId, secret, region }: BucketOptions) {
    this.url = url.replace(/\/*$/, '/')
    this.client = new AwsClient({ accessKeyId: keyId, secretAccessKey: secret, service: 's3', region })
  }

  /** Signs an upload of exactly this size. */
  signUpload(key: string, size: number) {
    return this.sign(key, { method: 'PUT', headers: { 'content-length': String(size) } })
  }

  async upload(key: string, file: Blob) {
    const { ok, status } = await fetch(await this.signUpload(key, file.size), { method: 'PUT', body: file })
    if (!ok) refuse(uploadRefused(status))
  }

  /** Signs a download that replies with these headers, as far as buckets allow. */
  signDownload(key: string, headers: Record<string, string>) {
    const query = SETTABLE.map((name) => [`response-${name}`, headers[name]])
    return this.sign(key, { method: 'GET' }, query)
  }

  /** Deletes a file in the background. */
  remove(key: string) {
    this.client
      .fetch(this.url + key, { method: 'DELETE' })
      .then(({ ok, status }) => ok || Promise.reject(new Error(`status ${status}`)))
      .catch((error) => console.error(`Could not delete ${key} from the bucket:`, error))
  }

  private async sign(key: string, request: RequestInit, query: string[][] = []) {
    const url = new URL(this.url + key)
    url.search = String(new URLSearchParams([['X-Amz-Expires', String(SIGNED_FOR)], ...query]))
    return (await this.client.sign(url, { ...request, aws: { signQuery: true, allHeaders: true } })).url
  }
}
