function readDataUrl(file: File): Promise<string> {
  return new Promise((resolve, reject) => {
    const reader = new FileReader()
    reader.onload = () => resolve(String(reader.result))
    reader.onerror = () => reject(reader.error)
    reader.readAsDataURL(file)
  })
}

/** A picture as a PNG data URL, shrunk until no side is longer than `max` pixels. Fails on what isn't a picture. */
export async function resizeLogoFile(file: File, max = 300): Promise<string> {
  const image = new Image()
  image.src = await readDataUrl(file)
  await image.decode()
  const { naturalWidth: width, naturalHeight: height } = image
  // Some browsers give a drawing without measures none at all.
  if (!width || !height) throw new Error('The picture has no size')

  const scale = Math.min(max / width, max / height, 1)
  const canvas = document.createElement('canvas')
  canvas.width = Math.max(1, Math.round(width * scale))
  canvas.height = Math.max(1, Math.round(height * scale))
  const context = canvas.getContext('2d')
  if (!context) throw new Error('The browser draws no pictures')
  context.imageSmoothingQuality = 'high'
  context.drawImage(image, 0, 0, canvas.width, canvas.height)
  return canvas.toDataURL('image/png')
}
