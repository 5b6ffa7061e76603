const MAX_WIDTH = 800
const OPAQUE = 235

/**
 * How much a picture grows so that its transparent margin falls outside its frame. Looks along the four diagonals,
 * from the corners inward, for the first square whose corners are all opaque.
 */
export function marginZoom(width: number, height: number, alphaAt: (x: number, y: number) => number): number {
  const limit = Math.floor(Math.min(width, height) * 0.3)
  const isOpaque = (inset: number) =>
    [inset, width - 1 - inset].every(x => [inset, height - 1 - inset].every(y => alphaAt(x, y) > OPAQUE))
  let inset = 0
  while (inset < limit && !isOpaque(inset)) inset++
  if (inset === 0 || inset === limit) return 1
  return Math.min(1.6, Math.round((width / (width - 2 * (inset + 2))) * 100) / 100)
}

async function loadPicture(source: string | Blob): Promise<HTMLImageElement> {
  const picture = new Image()
  if (typeof source === 'string') {
    picture.crossOrigin = 'anonymous'
    picture.src = source
    await picture.decode()
    return picture
  }
  const address = URL.createObjectURL(source)
  try {
    picture.src = address
    await picture.decode()
    return picture
  } finally {
    URL.revokeObjectURL(address)
  }
}

/** The zoom that crops a picture's transparent margin; 1 when it has none or can't be read. */
export async function detectLogoZoom(source: string | Blob): Promise<number> {
  try {
    const picture = await loadPicture(source)
    const width = Math.min(MAX_WIDTH, picture.naturalWidth)
    const height = Math.round((picture.naturalHeight * width) / picture.naturalWidth)
    const surface = document.createElement('canvas')
    surface.width = width
    surface.height = height
    const drawing = surface.getContext('2d', { willReadFrequently: true })
    if (!drawing) return 1
    drawing.drawImage(picture, 0, 0, width, height)
    return marginZoom(width, height, (x, y) => drawing.getImageData(x, y, 1, 1).data[3])
  } catch {
    return 1
  }
}
