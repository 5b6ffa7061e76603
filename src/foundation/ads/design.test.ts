/*
 * Checks what becomes of stored designs, elements, colours and links when they are read back:
 * accepted values survive, numbers beyond a bound stop at it, and the rest turns into a default,
 * an empty string or null. Ready-made templates must pass through normalising unchanged, and
 * badges must be made afresh.
 */
import { expect, test } from 'vitest'
import { normalizeAdDesign, normalizeAdElement } from './design'
import { safeColour, safeHttpsUrl } from './guards'
import { AD_BADGE_PRESETS, AD_TEMPLATES, newImageElement } from './starters'
import { hex6, mixColour } from './stickers'

const picture = 'https://cdn.example/a.png'

// Number(null) is 0, so a null x is drawn at 0 and a null w rises to its minimum of 2, while
// 'left' is no number and gives the default 50. The emoji takes two code units, 401 in all; the
// cut at 400 would leave half of it, so 399 remain.
test.each([
  ['text', 'x', null, 0],
  ['text', 'x', 'left', 50],
  ['text', 'x', 150, 120],
  ['text', 'w', null, 2],
  ['text', 'weight', '800', 800],
  ['text', 'weight', 600, 700],
  ['text', 'anim', 'spin', 'none'],
  ['text', 'color', 'red', '#ffffff'],
  ['text', 'ar', `${'a'.repeat(399)}😀`, 'a'.repeat(399)],
  ['text', 'font', 'constructor', 'cairo'],
  ['image', 'zoom', undefined, 0],
  ['image', 'zoom', 0, 0],
  ['image', 'zoom', 1.3, 1.3],
  ['image', 'zoom', 3, 1.6],
  ['image', 'zoom', 'big', 1],
  ['shape', 'shape', 'none', 'circle'],
  ['sticker3d', 'fill', 'rgba(1, 2, 3, .5)', 'rgba(1, 2, 3, .5)'],
  ['sticker3d', 'fill', 'red', ''],
])('a stored %s with %s %j is drawn with %j', (t, field, stored, drawn) => {
  // The picture is there for the image rows, since an image without an accepted address gives
  // null; the other types ignore it.
  expect(normalizeAdElement({ t, src: picture, [field]: stored })).toHaveProperty(field, drawn)
})

test('keeps of the first 40 elements those that can be drawn', () => {
  const els: unknown[] = Array.from({ length: 45 }, () => ({ t: 'shape' }))
  expect(normalizeAdDesign({ els }).els).toHaveLength(40)
  // Three bad elements replace three good ones, so the list still has 45. The cut to 40 comes
  // first and the bad ones go afterwards, leaving 37; later elements don't move up.
  els.splice(0, 3, null, { t: 'script' }, { t: 'image', src: 'http://cdn.example/a.png' })
  expect(normalizeAdDesign({ els }).els).toHaveLength(37)
})

test('makes a design of anything, and the same one of what it made', () => {
  const stored = { ratio: '2:1', layout: 'popup', anim: 'spin', bg: { kind: 'image', src: 'http://cdn.example/a.png' } }
  const design = normalizeAdDesign(stored)
  expect(design).toMatchObject({ ratio: '16:9', layout: 'panel', anim: 'fade', bg: { kind: 'image', src: '' } })
  expect(normalizeAdDesign(null)).toMatchObject({ dur: 6, bg: { kind: 'none' }, els: [] })
  for (const template of AD_TEMPLATES) {
    const made = template.make()
    // The JSON round trip imitates storage. Comparing the whole design, ids included, fails for a
    // template with a value outside the accepted ranges.
    expect(normalizeAdDesign(JSON.parse(JSON.stringify(made)))).toEqual(made)
  }
})

test('a badge is new each time it is picked', () => {
  const [badge] = AD_BADGE_PRESETS
  expect(badge.make()).toMatchObject({ ar: 'جديد', shape: 'burst', fill: '#EF4444', color: '#ffffff', anim: 'pulse' })
  // Two badges of one preset can stand on the same design, so they must not share an id.
  expect(badge.make().id).not.toBe(badge.make().id)
  expect(newImageElement('javascript:alert(1)')).toBeNull()
})

test.each([
  ['#fff', true],
  ['#11223344', true],
  [' rgba( 1 ,2, 3 , .5 ) ', true],
  ['rgba(1,2,3,2)', false],
  ['#ggg', false],
  ['red', false],
  ['#fff;background:url(https://x.example)', false],
])('colour %s is accepted: %s', (colour, accepted) => {
  // Only the ends are trimmed; spaces inside an accepted rgba() stay.
  expect(safeColour(colour, '')).toBe(accepted ? colour.trim() : '')
})

// The last link has 8 + 592 = 600 characters, the first length that is refused.
test.each([
  ['https://a.example/offer?x=1', true],
  ['http://a.example', false],
  ['javascript:alert(1)', false],
  ['https://a.example/a b', false],
  ['https://a.example/")', false],
  [`https://${'a'.repeat(592)}`, false],
])('link %s is accepted: %s', (link, accepted) => {
  expect(safeHttpsUrl(link)).toBe(accepted ? link : '')
})

test('shades are mixed from colours of three and six digits', () => {
  expect(hex6('#0f0')).toBe('#00ff00')
  expect(hex6('rgb(0,255,0)')).toBeNull()
  // Halfway from 0 to 255 is 127.5, which must come out as 128, hex 80.
  expect(mixColour('#000000', 'w', 0.5)).toBe('#808080')
  expect(mixColour('#0a0000', 'k', 0.5)).toBe('#050000')
})
