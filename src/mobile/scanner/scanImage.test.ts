/*
 * Checks the pixel work on small made-up pictures whose results can be worked out by hand. Most
 * are grey, so one number stands for a pixel.
 */
import { expect, test } from 'vitest'
import { applyScanFilter, defaultCorners, rotateQuarter, type Surface, warpQuad } from './scanImage'

/** A picture by the grey of each pixel. */
function picture(width: number, height: number, greyAt: (x: number, y: number) => number): Surface {
  // Starting from 255 leaves alpha opaque, as the loop fills only the three colour bytes.
  const data = new Uint8ClampedArray(width * height * 4).fill(255)
  for (let at = 0; at < width * height; at++) data.fill(greyAt(at % width, Math.trunc(at / width)), at * 4, at * 4 + 3)
  return { data, width, height }
}
const greys = ({ data }: Surface) => [...data].filter((_, at) => at % 4 === 0)
const sizeOf = ({ width, height }: Surface) => [width, height]

test('the paper is cut out at its corners, and never to nothing', () => {
  const photo = picture(1000, 800, () => 90)
  const page = warpQuad(photo, defaultCorners(photo))
  // The default inset is 4% a side: 1000 - 2 × 40 = 920 and 800 - 2 × 32 = 736.
  expect(sizeOf(page)).toEqual([920, 736])
  const corner = { x: 5, y: 5 }
  // Corners on one spot give lengths of 0, raised to the smallest side of 40.
  expect(sizeOf(warpQuad(photo, [corner, corner, corner, corner]))).toEqual([40, 40])
})

test('what leans in the photo stands upright on the page', () => {
  // Its left half is black along a line that leans from 20 at the top to 60 at the bottom.
  const photo = picture(100, 100, (x, y) => (x < 20 + (40 * y) / 99 ? 0 : 255))
  // The top edge runs from 0 to 40 and the bottom from 21 to 99, with middles at 20 and 60, just
  // where the line passes. So half of every row should be black.
  const page = warpQuad(photo, [
    { x: 0, y: 0 },
    { x: 40, y: 0 },
    { x: 99, y: 99 },
    { x: 21, y: 99 },
  ])
  const blackIn = (row: number) =>
    greys(page)
      .slice(row * page.width, (row + 1) * page.width)
      .filter(grey => grey < 128).length
  for (const row of [5, 50, 95]) expect(blackIn(row) / page.width).toBeCloseTo(0.5, 1)
})

test('a page turns clockwise, and comes back after four turns', () => {
  // The rows are 0 1 2 and 3 4 5. After one turn the left column, read upwards, is the first row:
  // 3 0.
  const page = picture(3, 2, (x, y) => y * 3 + x)
  const turned = [1, 2, 3].map(turns => rotateQuarter(page, turns))
  expect(turned.map(sizeOf)).toEqual([
    [2, 3],
    [3, 2],
    [2, 3],
  ])
  expect(turned.map(greys)).toEqual([
    [3, 0, 4, 1, 5, 2],
    [5, 4, 3, 2, 1, 0],
    [2, 5, 1, 4, 0, 3],
  ])
  // Three turns and the default one make four.
  expect(greys(rotateQuarter(turned[2]))).toEqual(greys(page))
})

test('paper becomes white and ink black', () => {
  const page = picture(100, 10, x => (x < 5 ? 60 : 180))
  const enhanced = greys(applyScanFilter(page, 'enhance'))
  // Of 1000 pixels 50 are 60 and 950 are 180, so these become the black and white points.
  expect([enhanced[0], enhanced[50]]).toEqual([0, 255])
  // Where there is hardly anything to see, noise isn't made into ink.
  expect(
    Math.max(
      ...greys(
        applyScanFilter(
          picture(10, 10, x => 100 + x),
          'enhance',
        ),
      ),
    ),
  ).toBeLessThan(70)
})

test('in black and white a line stays, and a shadow goes', () => {
  // Paper falls from 250 to 51, darker at one end than the line is at the other, so no single
  // threshold could part them.
  const shadow = (x: number) => 250 - x
  const page = picture(200, 60, (x, y) => (y === 30 ? shadow(x) / 3 : shadow(x)))
  const ink = greys(applyScanFilter(page, 'bw'))
  expect(ink.every((grey, at) => grey === (Math.trunc(at / 200) === 30 ? 0 : 255))).toBe(true)
})

test('colours become the grey that eyes see', () => {
  const red: Surface = { data: Uint8ClampedArray.of(200, 0, 0, 255), width: 1, height: 1 }
  // Red counts 30%: 200 × 0.3 = 60.
  expect([...applyScanFilter(red, 'gray').data]).toEqual([60, 60, 60, 255])
  expect([...applyScanFilter(red, 'color').data]).toEqual([200, 0, 0, 255])
})
