/** Files on their way: to the server, to the object store, and back to the phone. */
import { openDocument } from '@/host/documents'
import { localFile, showableAddress } from '@/host/files'
import { download, upload, type Outcome, type Transfer } from '@/host/network'
import { smallCopy } from '@/host/smallCopy'
import { storeUrl } from './config'
import { uploadObjectName, uuid } from '@/shared/fileNames'
import { isUnsent } from '@/shared/attachments'
import { REPLY_CODE } from '@/shared/codes'
import type { Page } from './page'
import { http, succeeded, urlOf, type AjaxRet } from './requests'

/** Hears the share that has been transferred, 0 to 1. */
type Progress = (share: number) => void

/** What this phone has sent needs no way back: local paths, by the address or name that the file got. */
const sent = new Map<string, string>()

/** For pages that show no progress of their own: the progress frame tells it. */
function inProgressFrame(page: Page): Progress {
  const transfer = uuid()
  return (share) => page.execScript(page.winName, 'mask_progress', 'showShare', transfer, share)
}

/** Covers the window until the file is there. Nothing comes back from a failure, of which the person has been told. */
async function send<T>(page: Page, path: string, request: (file: File) => Promise<Outcome<AjaxRet<T>>>) {
  const file = localFile(path)
  if (!file) return page.toast('文件已不存在，请重新选择')
  if (!file.size) return page.toast('文件大小不能为0')
  const { ret, err } = await page.busy(() => request(file))
  if (succeeded(ret)) return ret
  page.toast(ret?.msg || err?.msg || '上传失败')
}

/** Sends a file to the server, whose answer is the file's address there. `name` is what people will read. */
export async function sendFile(name: string, path: string, transfer: Transfer) {
  const form = new FormData()
  form.append('values', name)
  form.append('file', localFile(path)!, name)
  const outcome = await http.upload<string>('Api/resourceInfo/upload', form, transfer)
  if (!succeeded(outcome.ret)) return outcome
  const address = outcome.ret!.data
  // An answer without an address is none.
  if (!address) return { ret: { ...outcome.ret!, code: REPLY_CODE.refused, msg: '上传失败' } }
  sent.set(address, path)
  void sendSmall(address, path)
  return outcome
}

/** The same behind the window's progress frame: answers the address, or nothing. */
export async function resourceInfoUpload(page: Page, name: string, path: string, onProgress = inProgressFrame(page)) {
  return (await send(page, path, () => sendFile(name, path, { onProgress })))?.data
}

/** Puts a file of this phone into the object store and answers its name there. */
export async function storeUpload(
  page: Page,
  path: string,
  onProgress = inProgressFrame(page),
  businessCode?: string | number,
) {
  const name = uploadObjectName(path, businessCode)
  const reply = await send(page, path, (file) =>
    upload<AjaxRet>(storeUrl() + name, file, { onProgress, method: 'PUT' }),
  )
  if (!reply) return
  sent.set(name, path)
  void sendSmall(storeUrl() + name, path)
  return name
}

/** Follows a picture with its small copy, when it lies where lists ask for one. Without it they show the picture itself. */
async function sendSmall(address: string, path: string) {
  const [, name] = address.split(storeUrl())
  const copy = name && (await smallCopy(localFile(path)!))
  if (copy) await upload(`${storeUrl()}small/${name}`, copy, { method: 'PUT' })
}

/**
 * Where a picture or file can be read: `dicKey` is an address, a path on the server, or a name in the object store. Without
 * one the address is empty, and pages show what they show for a missing file.
 */
export function fileAddress(dicKey?: string) {
  if (!dicKey) return ''
  const path = isUnsent({ dicKey }) ? dicKey : sent.get(dicKey)
  if (path) return showableAddress(path)
  if (/^[a-z]+:/i.test(dicKey)) return dicKey
  return dicKey.startsWith('/') ? urlOf(dicKey) : storeUrl() + dicKey
}

/** The same for the pictures of a list, which are shown no larger than a thumb. */
export function smallAddress(dicKey?: string) {
  const address = fileAddress(dicKey)
  return address.startsWith(storeUrl()) ? `${address}?small` : address
}

/** Fetches a file and hands it to the app that the phone has for it. Answers whether it came; of a failure the person has been told. */
export async function downloadFile(page: Page, dicKey?: string, name = dicKey?.split('/').at(-1)) {
  if (!dicKey) return false
  try {
    const file =
      localFile(sent.get(dicKey) ?? '') ?? (await page.busy(() => download(fileAddress(dicKey), inProgressFrame(page))))
    openDocument(file, name!)
    return true
  } catch (error) {
    page.toast((error as Error).message)
  }
  return false
}
