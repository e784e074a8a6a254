/**
 * Opens a file with the app that the phone has for it. It is never rendered within this app, because it may contain
 * scripts.
 */
export function openDocument(file: Blob, name: string) {
  const address = URL.createObjectURL(file)
  const link = document.createElement('a')
  link.href = address
  link.download = name
  link.click()
  setTimeout(() => URL.revokeObjectURL(address), 60_000)
}
