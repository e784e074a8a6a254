/**
 * The phone's own files: what was picked, photographed, recorded, cropped or downloaded. Pages know them by path
 * (`fs://…`); they last until the app ends.
 */
import type { PickedFile } from '@/shared/attachments'
const kept = new Map<string, File>()
const addresses = new Map<string, string>()
let count = 0

/** Keeps a file and answers its path. */
export function keepFile(file: Blob, name = file instanceof File ? file.name : ''): string {
  const path = `fs://${++count}/${name}`
  kept.set(path, file instanceof File && file.name === name ? file : new File([file], name, { type: file.type }))
  return path
}

export const localFile = (path: string) => kept.get(path)

/** An address under which a picture or sound of this phone can be shown; any other address stays as it is. */
export function showableAddress(path: string) {
  const file = kept.get(path)
  if (!file) return path
  const address = addresses.get(path) ?? URL.createObjectURL(file)
  addresses.set(path, address)
  return address
}

/** A file of this phone; `url` is its local path. */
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
    // Safari forgets an input that stands in no page while the person is still choosing.
    input.hidden = true
    document.body.append(input)
    input.click()
  })
}

/** A picture from the camera or the album, as a local path; nothing when the person backed out. */
export async function getPicture(source: 'camera' | 'library') {
  const [file] = await pick('image/*', { capture: source === 'camera' ? 'environment' : '' })
  return file && keepFile(file)
}

const picked = (file: File): LocalFile => ({ name: file.name, size: file.size, url: keepFile(file) })

/** Any file of the phone; nothing when the person backed out. */
export async function pickFile() {
  const [file] = await pick('')
  return file && picked(file)
}
export const pickFiles = async () => (await pick('', { multiple: true })).map(picked)

/** A file's content as base64 text, without the head of a data address. */
export const toBase64 = (path: string) =>
  new Promise<string>((resolve, reject) => {
    const file = kept.get(path)
    if (!file) return reject(new Error('文件不存在'))
    const reader = new FileReader()
    reader.onload = () => resolve(String(reader.result).replace(/^.*?,/, ''))
    reader.onerror = () => reject(new Error('文件读取失败'))
    reader.readAsDataURL(file)
  })

/** Copies a text to the clipboard; rejects if the browser does not allow it. */
export async function copyText(text: string) {
  if (navigator.clipboard) return navigator.clipboard.writeText(text)
  // Over plain HTTP browsers offer no clipboard, but still copy what is selected in a page.
  const area = document.createElement('textarea')
  area.value = text
  area.readOnly = true
  area.style.cssText = 'position: fixed; opacity: 0'
  const focused = document.activeElement
  document.body.append(area)
  area.select()
  const isCopied = document.execCommand('copy')
  area.remove()
  if (focused instanceof HTMLElement) focused.focus({ preventScroll: true })
  if (!isCopied) throw new Error('复制失败')
}
