/** The width in pixels, sufficient for thumbnails on high-resolution screens. */
const WIDTH = 320
/** The size in bytes from which a thumbnail is worthwhile. */
const LARGE = 100_000

/**
 * Creates a thumbnail of a large picture. Returns null for small pictures, other files, and formats that the browser
 * cannot read.
 */
export async function createThumbnail(file: File): Promise<Blob | null> {
  if (!/^image\/(jpeg|png|webp|heic)/.test(file.type) || file.size < LARGE) return null
  try {
    // Decoding at the target size saves memory.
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
