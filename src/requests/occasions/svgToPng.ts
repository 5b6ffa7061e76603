import { svgDataUrl } from './occasionCard'

/** A card as a picture file, as large as chats show it without blurring; null when the browser can't make it. */
export async function svgToPng(svg: string, width = 1280, height = 800): Promise<Blob | null> {
  const image = new Image()
  image.src = svgDataUrl(svg)
  await image.decode()
  const canvas = document.createElement('canvas')
  canvas.width = width
  canvas.height = height
  const pen = canvas.getContext('2d')
  if (!pen) return null
  // Chats turn what is transparent black.
  pen.fillStyle = '#fff'
  pen.fillRect(0, 0, width, height)
  pen.drawImage(image, 0, 0, width, height)
  return new Promise(resolve => canvas.toBlob(resolve, 'image/png'))
}
