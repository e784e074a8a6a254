/** In pixels, enough for a thumbnail on a sharp screen. */
const WIDTH = 320
/** In bytes: what is smaller needs no copy. */
const LARGE = 100_000

/** A small copy of a large picture; nothing for anything else, nor for what this phone cannot read. */
export async function createThumbnail(file: File): Promise<Blob | null> {
  if (!/^image\/(jpeg|png|webp|heic)/.test(file.type) || file.size < LARGE) return null
  try {
    // Scaled while it is read: the page never holds the whole of it.
    const picture = await createImageBitmap(file, { resizeWidth: WIDTH, resizeQuality: 'medium' })
    const canvas = Object.assign(document.createElement('canvas'), {
      width: WIDTH,
      height: Math.ceil((WIDTH * picture.height) / picture.width),
    })
    const context = canvas.getContext('2d')!
    context.fillStyle = '#fff'
    context.fillRect(0, 0, canvas.width, canvas.height)
    context.drawImage(picture, 0, 0, canvas.width, canvas.height)
    picture.close()
    return await new Promise((resolve) => canvas.toBlob(resolve, 'image/jpeg', 0.8))
  } catch {
    return null
  }
}
