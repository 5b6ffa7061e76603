/*
 * Checks the zoom worked out for synthetic pictures, without a canvas or image file.
 */
import { expect, test } from 'vitest'
import { marginZoom } from './imageZoom'

/** A picture that is opaque inside a margin. */
const margin = (width: number, height: number, inset: number) =>
  marginZoom(width, height, (x, y) => (Math.min(x, width - 1 - x, y, height - 1 - y) >= inset ? 255 : 0))

// The margin is widened by 2 pixels a side: 80 gives 800 / (800 - 164), about 1.26. In the upright
// picture, 200 / 96 exceeds the cap of 1.6.
test.each([
  ['opaque up to its corners', 800, 800, 0, 1],
  ['a margin of 80', 800, 800, 80, 1.26],
  ['a margin of one pixel', 800, 800, 1, 1.01],
  ['nothing opaque within 30 % of the shorter side', 800, 400, 120, 1],
  ['an upright picture whose margin would ask for more than 1.6', 200, 800, 50, 1.6],
])('%s', (_, width, height, inset, zoom) => {
  expect(margin(width, height, inset)).toBe(zoom)
})
