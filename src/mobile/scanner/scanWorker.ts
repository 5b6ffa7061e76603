import { applyScanFilter, type Corners, rotateQuarter, type ScanFilter, type Surface, warpQuad } from './scanImage'

/** No side of a page is longer: enough for print that is read, and quick on an old phone. */
const MAX_SCAN_SIDE = 1800

async function loadScaledImage(photo: Blob): Promise<Surface> {
  const bitmap = await createImageBitmap(photo, { imageOrientation: 'from-image' })
  const scale = Math.min(1, MAX_SCAN_SIDE / Math.max(bitmap.width, bitmap.height))
  const [width, height] = [Math.round(bitmap.width * scale), Math.round(bitmap.height * scale)]
  const context = contextOf(width, height)
  context.imageSmoothingQuality = 'high'
  context.drawImage(bitmap, 0, 0, width, height)
  bitmap.close()
  return context.getImageData(0, 0, width, height)
}

function contextOf(width: number, height: number): OffscreenCanvasRenderingContext2D {
  const context = new OffscreenCanvas(width, height).getContext('2d', { willReadFrequently: true })
  if (!context) throw new Error('The browser draws nothing')
  return context
}

const imageOf = ({ data, width, height }: Surface): ImageData => new ImageData(data, width, height)

function canvasToJpeg(image: Surface, quality = 0.85): Promise<Blob> {
  const context = contextOf(image.width, image.height)
  context.putImageData(imageOf(image), 0, 0)
  return context.canvas.convertToBlob({ type: 'image/jpeg', quality })
}

/** How a page is to look. */
export interface PageLook {
  filter: ScanFilter
  /** Quarters, clockwise. */
  turns: number
}

let photo: Surface
let page: Surface
const finished = ({ filter, turns }: PageLook): Surface => applyScanFilter(rotateQuarter(page, turns), filter)

/** What the page asks for, each in its turn. */
const jobs = {
  /** Shows the photo that the others work on. */
  async open(file: Blob): Promise<ImageBitmap> {
    photo = await loadScaledImage(file)
    return createImageBitmap(imageOf(photo))
  },
  async straighten(corners: Corners): Promise<void> {
    page = warpQuad(photo, corners)
  },
  preview: (look: PageLook): Promise<ImageBitmap> => createImageBitmap(imageOf(finished(look))),
  finish: (look: PageLook): Promise<Blob> => canvasToJpeg(finished(look)),
  /** An image that is a page already. */
  async turned({ file, turns }: { file: Blob; turns: number }): Promise<Blob> {
    return canvasToJpeg(rotateQuarter(await loadScaledImage(file), turns), 0.9)
  },
}
export type ScanJobs = typeof jobs

self.onmessage = async ({ data, ports: [answer] }: MessageEvent<{ job: keyof ScanJobs; input: never }>) => {
  try {
    const result = await jobs[data.job](data.input)
    answer.postMessage({ result }, result instanceof ImageBitmap ? [result] : [])
  } catch (error) {
    answer.postMessage({ failure: String(error) })
  }
}
