/**
 * Local files: picked, photographed, recorded, cropped or downloaded. Pages refer to them by path (`fs://…`). They are
 * lost when the app closes.
 */
import type { PickedFile } from '@/shared/attachments'
const kept = new Map<string, File>()
const addresses = new Map<string, string>()
let count = 0

/** Stores a file and returns its path. */
export function keepFile(file: Blob, name = file instanceof File ? file.name : ''): string {
  const path = `fs://${++count}/${name}`
  kept.set(path, file instanceof File && file.name === name ? file : new File([file], name, { type: file.type }))
  return path
}

export const localFile = (path: string) => kept.get(path)

/** Returns a URL that can display a local picture or play a local sound. Other URLs are returned unchanged. */
export function showableAddress(path: string) {
  const file = kept.get(path)
  if (!file) return path
  const address = addresses.get(path) ?? URL.createObjectURL(file)
  addresses.set(path, address)
  return address
}

/** A local file; `url` is its path. */
export interface LocalFile extends PickedFile {
  url: string
}

function pick(accept: string, { capture = '', multiple = false } = {}) {
  return new Promise<File[]>((resolve) => {
    const input = document.createElement('input')
    input.type = 'file'
    input.accept = accept
    input.multiple = multiple
    if (capture) input.setAttribute('capture', capture)
    const done = () => {
      input.remove()
      resolve([...(input.files ?? [])])
    }
    input.onchange = done
    input.oncancel = done
    // Safari discards an input outside the document while the user is still choosing.
    input.hidden = true
    document.body.append(input)
    input.click()
  })
}

/** Returns the local path of a picture from the camera or the album, or undefined if the user cancelled. */
export async function getPicture(source: 'camera' | 'library') {
  const [file] = await pick('image/*', { capture: source === 'camera' ? 'environment' : '' })
  return file && keepFile(file)
}

const picked = (file: File): LocalFile => ({ name: file.name, size: file.size, url: keepFile(file) })

/** Returns any file of the phone, or undefined if the user cancelled. */
export async function pickFile() {
  const [file] = await pick('')
  return file && picked(file)
}
export const pickFiles = async () => (await pick('', { multiple: true })).map(picked)

/** Returns a file's content as base64, without the prefix of a data URL. */
export const toBase64 = (path: string) =>
  new Promise<string>((resolve, reject) => {
    const file = kept.get(path)
    if (!file) return reject(new Error('文件不存在'))
    const reader = new FileReader()
    reader.onload = () => resolve(String(reader.result).replace(/^.*?,/, ''))
    reader.onerror = () => reject(new Error('文件读取失败'))
    reader.readAsDataURL(file)
  })
