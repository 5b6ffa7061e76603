/*
 * Draws cards with hostile, overlong and empty data, parses the SVG and measures the lines with
 * the same width estimate that the drawing uses. The wrapping of messages is tested on its own.
 */
import { expect, test } from 'vitest'
import { CARD_KEYS, CARD_KINDS } from './cardKinds'
import { renderOccasionCard, textWidth, wrapCardText } from './occasionCard'

const document = (svg: string) => new DOMParser().parseFromString(svg, 'image/svg+xml')
/**
 * 30 + 1 + 29 = 60 characters, as many as a name may keep, in the widest Latin letters.
 */
const LONGEST = `${'M'.repeat(30)} ${'W'.repeat(29)}`

test('no text can break a card or leave it, in any layout', () => {
  const data = {
    name: LONGEST,
    position: `<script>&"' \u0001${'م'.repeat(70)}`,
    department: 'ش'.repeat(40),
    message: `${'ص'.repeat(90)} ${LONGEST}`,
    date: '2026-05-01T00:00',
  }
  for (const key of CARD_KEYS) {
    const card = document(renderOccasionCard(key, data, 'ar'))
    expect(card.querySelector('parsererror, script')).toBeNull()
    for (const text of card.querySelectorAll('text')) {
      for (const line of text.querySelectorAll('tspan')) {
        // Lines are centred on x, so half of the width reaches to each side.
        const half = (textWidth(line.textContent) * Number(text.getAttribute('font-size'))) / 2
        const x = Number(line.getAttribute('x'))
        // The heading of a split card may begin at 112 - 90 = 22, elsewhere words begin at 40 or
        // later.
        expect(x - half, `${key}: ${line.textContent}`).toBeGreaterThan(CARD_KINDS[key].layout === 'split' ? 15 : 30)
        expect(x + half, `${key}: ${line.textContent}`).toBeLessThan(630)
      }
    }
    expect(card.documentElement.textContent).toContain('2026-05-01')
  }
})

test('an unknown kind is a general card, and a name is there even when it is empty', () => {
  // 'toString' is inherited by every object, so a plain lookup would find it.
  const lines = [...document(renderOccasionCard('toString', {}, 'en')).querySelectorAll('text')].map(text =>
    text.textContent.replace(/[\u2066-\u2069]/g, ''),
  )
  expect(lines.slice(0, 2)).toEqual(['General', '\u00a0'])
})

test.each([
  ['a'.repeat(46), 1],
  [`${'a'.repeat(44)} b`, 1],
  [`${'a'.repeat(44)} bc`, 2],
  [`${'a '.repeat(20)}${'b'.repeat(60)} c`, 3],
])('"%s" takes %i lines', (text, count) => {
  // 44 + 1 + 1 = 46 characters just fit. A word of 60 isn't broken and fills a line alone.
  expect(wrapCardText(text)).toHaveLength(count)
})

test('what is left out of a message is told by its end', () => {
  expect(wrapCardText('aaaa bbbb cccc dddd', 4)).toEqual(['aaaa', 'bbbb', 'cccc…'])
})
