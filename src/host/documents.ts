/**
 * Hands a file to the phone, which opens it with the app it has for it. The file is never shown as a page of this app:
 * whoever sent it may have put a script into it.
 */
export function openDocument(file: Blob, name: string) {
  const address = URL.createObjectURL(file)
  const link = document.createElement('a')
  link.href = address
  link.download = name
  link.click()
  setTimeout(() => URL.revokeObjectURL(address), 60_000)
}
