/** Uploads to the server and to the object store, and downloads. */
import { shallowReactive } from 'vue'
import { openDocument } from '@/host/documents'
import { localFile, showableAddress } from '@/host/files'
import { openOutside } from '@/host/device'
import { download, put, type Outcome, type Transfer } from '@/host/network'
import { createThumbnail } from '@/host/thumbnail'
import { needsCookies, storeUrl, urlOf } from './config'
import { uploadObjectName, uuid } from '@/shared/fileNames'
import { isUnsent } from '@/shared/attachments'
import { REPLY_CODE } from '@/shared/codes'
import type { Page } from './page'
import { http } from './http'
import { succeeded, type AjaxRet } from './reply'

/** The local paths of files uploaded from this phone, by their server address or object name. They need no download. */
const sent = new Map<string, string>()

/** The local paths of the files that pages are uploading. */
const uploading = shallowReactive(new Set<string>())
export const isUploading = (path = '') => uploading.has(path)

/** Shows the progress overlay during a transfer, which ends with its page. */
async function transferring<T>(page: Page, request: (transfer: Transfer) => Promise<T>) {
  const name = uuid()
  const onProgress = (share: number) => page.execScript(page.winName, 'mask_progress', 'showShare', name, share)
  const cancelled = new AbortController()
  const forget = page.onEnd(() => cancelled.abort())
  try {
    return await page.busy(() => request({ onProgress, signal: cancelled.signal }))
  } finally {
    forget()
  }
}

/** Returns `undefined` on failure; the user has been notified. */
async function send<T>(page: Page, path: string, request: (transfer: Transfer) => Promise<Outcome<AjaxRet<T>>>) {
  if (!localFile(path)) return page.toast('文件已不存在，请重新选择')
  uploading.add(path)
  const { ret, err } = await transferring(page, request)
  uploading.delete(path)
  // The page that needed the file has closed.
  if (!page.isOpen()) return
  if (succeeded(ret)) return ret
  page.toast(ret?.msg || err?.msg || '上传失败')
}

/** Uploads a file; the reply's data is its address on the server. `name` is the display name. */
export async function sendFile(name: string, path: string, transfer: Transfer) {
  const form = new FormData()
  form.append('values', name)
  form.append('file', localFile(path)!, name)
  const outcome = await http.upload<string>('Api/resourceInfo/upload', form, transfer)
  if (!succeeded(outcome.ret)) return outcome
  const address = outcome.ret!.data
  // A reply without an address counts as a failure.
  if (!address) return { ret: { ...outcome.ret!, code: REPLY_CODE.refused, msg: '上传失败' } }
  sent.set(address, path)
  void sendSmall(address, path)
  return outcome
}

/** Uploads a file behind the window's progress overlay. Returns its address, or `undefined` on failure. */
export async function resourceInfoUpload(page: Page, name: string, path: string) {
  return (await send(page, path, (transfer) => sendFile(name, path, transfer)))?.data
}

/** Uploads a local file to the object store and returns its object name. */
export async function storeUpload(page: Page, path: string, businessCode?: string | number) {
  const name = uploadObjectName(path, businessCode)
  if (!(await send(page, path, (transfer) => putFile(name, localFile(path)!, transfer)))) return
  sent.set(name, path)
  void sendSmall(storeUrl() + name, path)
  return name
}

/** Uploads a file to the own server's store, or to the address in another store that the server signs for it. */
async function putFile(name: string, file: Blob, transfer?: Transfer): Promise<Outcome<AjaxRet>> {
  const isOwnStore = storeUrl() === urlOf('store/')
  const signed = isOwnStore && (await http.json<string>(`store/${name}?size=${file.size}`)).ret?.data
  const url = signed || storeUrl() + name
  const { err } = await put(url, file, { ...transfer, withCredentials: needsCookies(url) })
  return err ? { err } : { ret: { code: REPLY_CODE.done } }
}

/** Uploads a thumbnail beside a picture, where lists look for one. If this fails, lists show the picture itself. */
async function sendSmall(address: string, path: string) {
  const [, name] = address.split(storeUrl())
  const copy = name && (await createThumbnail(localFile(path)!))
  if (copy) await putFile(`small/${name}`, copy)
}

/**
 * Returns the URL of a picture or file. `dicKey` is a URL, a path on the server, or an object name. Without one the URL
 * is empty, and pages show their placeholder.
 */
export function fileAddress(dicKey?: string) {
  if (!dicKey) return ''
  const path = isUnsent({ dicKey }) ? dicKey : sent.get(dicKey)
  if (path) return showableAddress(path)
  if (/^[a-z]+:/i.test(dicKey)) return dicKey
  return dicKey.startsWith('/') ? urlOf(dicKey) : storeUrl() + dicKey
}

/** Returns the URL of a thumbnail for lists. A URL with a query is signed, and any change would break it. */
export function smallAddress(dicKey?: string) {
  const address = fileAddress(dicKey)
  return address.startsWith(storeUrl()) && !address.includes('?') ? `${address}?small` : address
}

/**
 * Downloads a file and opens it with the phone's app for its type. Returns whether it was saved; the user has been
 * notified of a failure. A file that only the browser may read opens outside the app.
 */
export async function downloadFile(page: Page, dicKey?: string, name = dicKey?.split('/').at(-1)) {
  if (!dicKey) return false
  try {
    const url = fileAddress(dicKey)
    const withCredentials = needsCookies(url)
    const file =
      localFile(sent.get(dicKey) ?? '') ??
      (await transferring(page, (transfer) => download(url, { ...transfer, withCredentials })))
    if (file) openDocument(file, name!)
    else openOutside(url)
    return !!file
  } catch (error) {
    page.toast((error as Error).message)
  }
  return false
}
