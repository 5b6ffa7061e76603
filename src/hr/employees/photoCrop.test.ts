import { expect, test } from 'vitest'
import { cropGeometry } from './photoCrop'

test.each([
  ['a square moves sideways only', 600, 600, 1, { dw: 400, dh: 400, ox: 100, oy: 0 }],
  ['zoomed, it moves both ways', 600, 600, 2, { dw: 800, dh: 800, ox: 500, oy: 400 }],
  ['a small one is enlarged until it covers', 30, 80, 1, { dw: 300, dh: 800, ox: 0, oy: 400 }],
])('%s', (_, width, height, zoom, expected) => {
  expect(cropGeometry({ width, height }, zoom)).toEqual(expected)
})
