/** The portrait as it is stored, in pixels. */
export const CROP_SIZE = { width: 300, height: 400 }

interface Size {
  width: number
  height: number
}

/** How large a picture is drawn so that it covers the portrait, and how much of it lies outside. */
export function cropGeometry(image: Size, zoom: number) {
  const scale = Math.max(CROP_SIZE.width / image.width, CROP_SIZE.height / image.height) * zoom
  const [dw, dh] = [image.width * scale, image.height * scale]
  return { dw, dh, ox: Math.max(dw - CROP_SIZE.width, 0), oy: Math.max(dh - CROP_SIZE.height, 0) }
}

/** Draws the part of a picture that the focus names: 0 is its left or upper edge, 1 the other one. */
export function drawCrop(
  context: CanvasRenderingContext2D,
  image: CanvasImageSource & Size,
  zoom: number,
  focusX: number,
  focusY: number,
): void {
  const { dw, dh, ox, oy } = cropGeometry(image, zoom)
  context.fillStyle = '#fff'
  context.fillRect(0, 0, CROP_SIZE.width, CROP_SIZE.height)
  context.drawImage(image, -ox * focusX, -oy * focusY, dw, dh)
}

export const clamp01 = (x: number): number => Math.min(Math.max(x, 0), 1)
