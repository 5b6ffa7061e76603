/** A small copy of a photo, never larger than it; null when it is none, or can't be made small. */
export async function imageThumbnail(file: File, longest = 240): Promise<Blob | null> {
  try {
    const photo = await createImageBitmap(file)
    const scale = Math.min(1, longest / Math.max(photo.width, photo.height))
    const canvas = document.createElement('canvas')
    canvas.width = Math.max(1, Math.round(photo.width * scale))
    canvas.height = Math.max(1, Math.round(photo.height * scale))
    canvas.getContext('2d')?.drawImage(photo, 0, 0, canvas.width, canvas.height)
    photo.close()
    return await new Promise(resolve => canvas.toBlob(resolve, 'image/jpeg', 0.82))
  } catch {
    return null
  }
}
