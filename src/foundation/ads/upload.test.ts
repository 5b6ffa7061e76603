/*
 * Pins down which image files are refused, with which code, and how a file name becomes a stem.
 */
import { expect, test } from 'vitest'
import { adFileStem, checkAdImage } from './upload'

const MB = 1024 * 1024

// Exactly 4 MB passes and one byte more is refused. An extension that disagrees with the declared
// type is refused too.
test.each([
  ['Photo.PNG', 'image/png', 10, undefined],
  ['photo.jpeg', 'image/jpeg', 4 * MB, undefined],
  ['photo.jpeg', 'image/jpeg', 4 * MB + 1, 'size'],
  ['photo.png', 'image/jpeg', 10, 'type'],
  ['photo.svg', 'image/svg+xml', 10, 'type'],
  ['photo', 'image/png', 10, 'type'],
  ['photo.gif', 'image/gif', 0, 'empty'],
])('%s declared as %s with %i bytes: %s', (name, type, size, refusal) => {
  expect(checkAdImage(new File([new Uint8Array(size)], name, { type }))).toBe(refusal)
})

test.each([
  ['My Ad (final).webp', 'My-Ad-final'],
  ['إعلان.png', 'img'],
  ['../../étoile.png', 'e-toile'],
])('the file %s is stored as %s', (name, stem) => {
  expect(adFileStem(name)).toBe(stem)
})
