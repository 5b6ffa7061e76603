import { expect, test } from 'vitest'
import { failureText } from '../../foundation/forms/refusalTexts'
import { adFileStem, adUploadErrorText, checkAdImage, isPicture } from './upload'

const MB = 1024 * 1024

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
  ['a picture', 'image/png', [0x89, 0x50, 0x4e, 0x47, 0x0d], true],
  ['a photo', 'image/jpeg', [0xff, 0xd8, 0xff, 0xe1], true],
  ['a page that is called a picture', 'image/png', [...new TextEncoder().encode('<script>')], false],
  ['a photo that is called a GIF', 'image/gif', [0xff, 0xd8, 0xff, 0xe0], false],
  ['almost nothing', 'image/png', [0x89], false],
])('%s, declared as %s', async (_, type, bytes, accepted) => {
  expect(await isPicture(new File([new Uint8Array(bytes)], 'file', { type }))).toBe(accepted)
})

test.each([
  ['My Ad (final).webp', 'My-Ad-final'],
  ['إعلان.png', 'img'],
  ['../../étoile.png', 'e-toile'],
])('the file %s is stored as %s', (name, stem) => {
  expect(adFileStem(name)).toBe(stem)
})

test.each([
  ['a file that is too large', new Error('size'), 'الملف أكبر من 4 ميغابايت.'],
  ['no network', new TypeError('Failed to fetch'), failureText('ar', 'no_connection')],
])('the operator reads in his language of %s', (_, error, said) => {
  expect(adUploadErrorText(error, 'ar')).toBe(said)
})
