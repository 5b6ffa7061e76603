import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { applyPrintLayout, chosenLayout, layoutsFor, saveLayoutChoice } from './printLayouts'

beforeEach(() => {
  const stored = new Map<string, string>()
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, value: string) => void stored.set(key, value),
  })
})
afterEach(() => vi.unstubAllGlobals())

test('a device keeps its layout for each kind of document, where that is allowed', () => {
  expect(chosenLayout('invoice')).toBe('classic')
  saveLayoutChoice('invoice', 'thermal80')
  expect(localStorage.getItem('navo.print.layout.invoice')).toBe('thermal80')
  expect(chosenLayout('invoice')).toBe('thermal80')
  expect(chosenLayout('note')).toBe('classic')
  // A standard tax invoice is never printed on a roll.
  expect(chosenLayout('invoice', layoutsFor('invoice', { simplified: false }))).toBe('classic')
  saveLayoutChoice('voucher', 'a5')
  expect(chosenLayout('voucher')).toBe('classic')
  expect(layoutsFor('toString')).toEqual(['classic'])
})

test('a device without storage prints in the first layout', () => {
  vi.unstubAllGlobals()
  saveLayoutChoice('invoice', 'modern')
  expect(chosenLayout('invoice')).toBe('classic')
})

const DOCUMENT =
  '<html><head><title>@page { size: none }</title><style>@page { size: A4; margin: 10mm 10mm 14mm; @bottom-center { content: "1" } } p { margin: 0 }</style></head><body></body></html>'

test('a layout changes the paper and keeps the page counter', () => {
  const page = /<style>(@page \{.*?\} \})/.exec(applyPrintLayout(DOCUMENT, 'a5'))?.[1]
  expect(page).toBe('@page { size: A5; margin: 7mm 7mm 10mm; @bottom-center { content: "1" } }')
  expect(applyPrintLayout(DOCUMENT, 'modern', { accent: '#e11d48' })).toContain('background: #e11d48')
  expect(applyPrintLayout(DOCUMENT, 'a5')).toContain('p { margin: 0 }')
})

test.each(['classic', 'unknown', 'constructor'])('the layout %s leaves a document as it is', layout => {
  expect(applyPrintLayout(DOCUMENT, layout)).toBe(DOCUMENT)
})
