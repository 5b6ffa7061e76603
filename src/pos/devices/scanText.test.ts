import { expect, test } from 'vitest'
import { scannerKey } from './scannerKey'
import { findScanned, parseScanText } from './scanText'

test.each([
  ['6281234567895', 1, '6281234567895'],
  ['3*ABC', 3, 'ABC'],
  ['٣×ABC', 3, 'ABC'],
  [' 2.5 x 123 ', 2.5, '123'],
  ['12x34', 12, '34'],
  ['0*123', 1, '0*123'],
  ['12345*6', 1, '12345*6'],
  ['1.2345*6', 1, '1.2345*6'],
  ['5*', 1, '5*'],
  ['', 1, ''],
])('%j is %d of %j', (text, qty, code) => {
  expect(parseScanText(text)).toEqual({ qty, code })
})

test.each([
  ['60X60', ['60', '60X60'], 1, '60X60'],
  ['60X60', ['60'], 60, '60'],
  ['٣*60X60', ['60', '60X60'], 3, '60X60'],
  ['2*5', [], 2, undefined],
])('%j among %j is %d of %j', (text, codes, qty, found) => {
  expect(findScanned(text, code => codes.find(one => one === code))).toMatchObject({ qty, found })
})

/** What Windows makes of the keys that a scanner presses for these signs, while it writes Arabic. */
const ARABIC: Record<string, [key: string, code: string]> = {
  a: ['ش', 'KeyA'],
  b: ['لا', 'KeyB'],
  L: ['/', 'KeyL'],
  D: ['[', 'KeyD'],
  '7': ['٧', 'Digit7'],
  '8': ['8', 'Digit8'],
  '-': ['-', 'Minus'],
  '/': ['ظ', 'Slash'],
  '?': ['؟', 'Slash'],
  '*': ['*', 'Digit8'],
}
test.each(Object.entries(ARABIC))('an Arabic keyboard still scans %s', (meant, [key, code]) => {
  expect(scannerKey({ key, code, shiftKey: /[A-Z?*]/.test(meant) })).toBe(meant)
})

test.each([
  ['Enter', 'Enter'],
  ['Shift', 'ShiftLeft'],
  ['F2', 'F2'],
  ['q', 'KeyA'],
  ['é', 'Digit2'],
])('%s stays what it is', (key, code) => {
  expect(scannerKey({ key, code, shiftKey: false })).toBe(key)
})
