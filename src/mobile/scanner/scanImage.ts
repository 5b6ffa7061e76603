// What makes a clean page of a photo. All of it runs in a worker, on pixels alone.

/** Four bytes a pixel: red, green, blue and alpha. */
export interface Surface {
  data: Uint8ClampedArray<ArrayBuffer>
  width: number
  height: number
}

/**
 * A place in pixels of the photo; fractions are allowed.
 */
export interface Corner {
  x: number
  y: number
}
/** Clockwise from the top left one. */
export type Corners = [Corner, Corner, Corner, Corner]

/**
 * The labels by filter. ScanFilter comes from these keys, and a key without a branch in
 * applyScanFilter would leave the picture as it is.
 */
export const SCAN_FILTERS = { enhance: 'مُحسَّن', bw: 'أبيض وأسود', gray: 'رمادي', color: 'الأصلي' }
export type ScanFilter = keyof typeof SCAN_FILTERS

/**
 * Besides keeping a page visible, this keeps the divisions by a side less one in warpQuad away
 * from zero.
 */
const SMALLEST_SIDE = 40
const INSET = 0.04

const surface = (width: number, height: number): Surface => ({
  data: new Uint8ClampedArray(width * height * 4),
  width,
  height,
})

export function defaultCorners({ width, height }: Pick<Surface, 'width' | 'height'>): Corners {
  const [left, top] = [INSET * width, INSET * height]
  const [right, bottom] = [width - left, height - top]
  return [
    { x: left, y: top },
    { x: right, y: top },
    { x: right, y: bottom },
    { x: left, y: bottom },
  ]
}

const distance = (from: Corner, to: Corner): number => Math.hypot(from.x - to.x, from.y - to.y)
const between = (from: Corner, to: Corner, part: number): Corner => ({
  x: from.x + (to.x - from.x) * part,
  y: from.y + (to.y - from.y) * part,
})
/**
 * Takes the longer of two opposite edges, so the shorter one is stretched rather than the longer
 * one squeezed.
 */
const sideOf = (...lengths: number[]): number => Math.max(SMALLEST_SIDE, Math.round(Math.max(...lengths)))

/** Stretches what lies between four corners to a rectangle. */
export function warpQuad({ data, width, height }: Surface, corners: Corners): Surface {
  const [topLeft, topRight, bottomRight, bottomLeft] = corners
  const page = surface(
    sideOf(distance(topLeft, topRight), distance(bottomLeft, bottomRight)),
    sideOf(distance(topLeft, bottomLeft), distance(topRight, bottomRight)),
  )
  const pixels = page.data
  const rowLength = width * 4
  let to = 0
  for (let y = 0; y < page.height; y++) {
    // Dividing by the height less one puts the last row exactly on the bottom corners. Steps along
    // the edges are even; there is no correction for perspective.
    const left = between(topLeft, bottomLeft, y / (page.height - 1))
    const right = between(topRight, bottomRight, y / (page.height - 1))
    const [stepX, stepY] = [(right.x - left.x) / (page.width - 1), (right.y - left.y) / (page.width - 1)]
    for (let x = 0; x < page.width; x++) {
      const fromX = left.x + stepX * x
      const fromY = left.y + stepY * x
      // Stops one short of the last column, as the blend also reads the pixel to the right. In a
      // photo 1000 wide, 999 gives column 998 with aside 1, which is exactly the last pixel.
      const column = Math.max(0, Math.min(width - 2, Math.floor(fromX)))
      const row = Math.max(0, Math.min(height - 2, Math.floor(fromY)))
      const aside = Math.max(0, Math.min(1, fromX - column))
      const below = Math.max(0, Math.min(1, fromY - row))
      const first = row * rowLength + column * 4
      for (let from = first; from < first + 3; from++) {
        // Weighs neighbours by nearness: at 10.25, column 10 counts 75% and column 11 25%. The
        // same is then done between the two rows.
        const upper = data[from] * (1 - aside) + data[from + 4] * aside
        const lower = data[from + rowLength] * (1 - aside) + data[from + rowLength + 4] * aside
        pixels[to++] = upper * (1 - below) + lower * below
      }
      pixels[to++] = 255
    }
  }
  return page
}

/** Turns a picture clockwise. */
export function rotateQuarter(image: Surface, turns = 1): Surface {
  // Brings any whole number into 0 to 3, negative ones too: -1 becomes 3.
  const quarters = ((turns % 4) + 4) % 4
  // Hands back the same picture, not a copy, so callers must not write into the result.
  if (quarters === 0) return image
  const { width, height } = image
  const turned = quarters === 2 ? surface(width, height) : surface(height, width)
  // Seen as 32-bit numbers, a whole pixel moves in one assignment. The byte offset must be a
  // multiple of four.
  const from = new Uint32Array(image.data.buffer, image.data.byteOffset, width * height)
  const to = new Uint32Array(turned.data.buffer)
  // Where the first pixel goes, and how far apart those beside it and below it come to lie.
  const [start, across, down] = [
    [0, 0, 0],
    [height - 1, height, -1],
    [width * height - 1, -1, -width],
    [(width - 1) * height, -height, 1],
  ][quarters]
  // For 3 × 2 pixels and one turn, start is 1, across 2 and down -1: the first row goes to 1, 3, 5
  // and the second to 0, 2, 4.
  for (let y = 0, at = 0; y < height; y++) {
    for (let x = 0, place = start + y * down; x < width; x++, place += across) to[place] = from[at++]
  }
  return turned
}

const greyOf = (data: Uint8ClampedArray, at: number): number =>
  (30 * data[at] + 59 * data[at + 1] + 11 * data[at + 2]) / 100

export function applyScanFilter(image: Surface, filter: ScanFilter): Surface {
  // The filters write in place, so they get a copy. The page itself stays unfiltered for the next
  // look.
  const filtered = { ...image, data: image.data.slice() }
  if (filter === 'enhance') enhance(filtered.data)
  else if (filter === 'bw') blackAndWhite(filtered)
  else if (filter === 'gray') {
    const { data } = filtered
    for (let at = 0; at < data.length; at += 4) {
      data[at] = greyOf(data, at)
      data[at + 1] = data[at]
      data[at + 2] = data[at]
    }
  }
  return filtered
}

/** Makes the paper white and the ink black, however dark the photo is. */
function enhance(data: Uint8ClampedArray) {
  const counts = new Uint32Array(256)
  for (let at = 0; at < data.length; at += 4) counts[Math.trunc(greyOf(data, at))]++
  const levels = [...counts.keys()]
  // Finds the level at which more than the given share of pixels has been counted, in the given
  // order. An empty picture has none, hence the fallbacks below.
  const passed = (order: number[], share: number): number | undefined => {
    let left = (data.length / 4) * share
    return order.find(level => {
      left -= counts[level]
      return left < 0
    })
  }
  const low = passed(levels, 0.01) ?? 0
  // reverse changes levels itself, so low has to be found first.
  const high = passed(levels.reverse(), 0.12) ?? 255
  // At least 40, so a nearly even picture isn't stretched to full contrast. Greys of 100 to 109
  // give low 100 and high 108; 109 then becomes only 57.
  const range = Math.max(40, high - low)
  // One entry for each level; the clamped array cuts off what falls below 0 or above 255.
  const becomes = Uint8ClampedArray.from(counts, (_, value) => ((value - low) / range) * 255)
  for (let at = 0; at < data.length; at += 4) {
    // All three channels use the same table, so coloured ink keeps some colour.
    data[at] = becomes[data[at]]
    data[at + 1] = becomes[data[at + 1]]
    data[at + 2] = becomes[data[at + 2]]
  }
}

/** Whatever is darker than what surrounds it becomes black: a shadow on the paper doesn't. */
function blackAndWhite({ data, width, height }: Surface) {
  const grey = new Uint8ClampedArray(width * height)
  for (let at = 0; at < grey.length; at++) grey[at] = greyOf(data, at * 4)
  // Each sum is of all that lies above and to the left of it.
  const rowLength = width + 1
  // The extra row and column of zeros spare the window sums a special case at the edges.
  const sums = new Uint32Array(rowLength * (height + 1))
  for (let y = 0, at = 0; y < height; y++) {
    let row = 0
    for (let x = 1; x <= width; x++) {
      row += grey[at++]
      sums[(y + 1) * rowLength + x] = sums[y * rowLength + x] + row
    }
  }
  // Grows with the picture but is at least 8: a side of 1800 gives 45.
  const radius = Math.max(8, Math.round(Math.max(width, height) / 40))
  for (let y = 0, at = 0; y < height; y++) {
    // The window is cut off at the edges, so the mean below divides by the area really covered.
    const [top, bottom] = [Math.max(0, y - radius), Math.min(height, y + radius + 1)]
    for (let x = 0; x < width; x++, at++) {
      const left = Math.max(0, x - radius)
      const right = Math.min(width, x + radius + 1)
      const sum =
        sums[bottom * rowLength + right] -
        sums[top * rowLength + right] -
        sums[bottom * rowLength + left] +
        sums[top * rowLength + left]
      // The sum took the strips above and to the left from the large rectangle and added back
      // their overlap, which was subtracted twice. Any window thus costs four lookups.
      const mean = sum / ((right - left) * (bottom - top))
      // Ink must be clearly darker than its surroundings: around a mean of 200, only greys below
      // 176 turn black.
      const ink = grey[at] < 0.88 * mean ? 0 : 255
      data[at * 4] = ink
      data[at * 4 + 1] = ink
      data[at * 4 + 2] = ink
    }
  }
}
