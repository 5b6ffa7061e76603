/*
 * Checks which barcode format a text gets, how store numbers are handed out, when a label job is
 * refused and what text a label shows. The barcode cases use the real check digits, so a changed
 * digit has to change the outcome.
 */
import { expect, test } from 'vitest'
import { barcodeFormat, isStoreEan13, newStoreEan13s, nextStoreEan13 } from './barcodes'
import { type LabelLine, labelHtml, labelJobTotal, validateLabelJob } from './labels'

// The 13 digits ending in 5 have the right check digit; ending in 6 they are no EAN any more and
// fall back to CODE128. Arabic digits fit neither.
test.each([
  ['6281234567895', 'EAN13'],
  [' 6281234567895 ', 'EAN13'],
  ['6281234567896', 'CODE128'],
  ['12345670', 'EAN8'],
  ['96385074', 'EAN8'],
  ['123456789012', 'CODE128'],
  [' ABC-123 ', 'CODE128'],
  ['x'.repeat(40), 'CODE128'],
  ['x'.repeat(41), null],
  ['قلم', null],
  ['٦٢٨١٢٣٤٥٦٧٨٩٥', null],
  [' ', null],
  [null, null],
])('%j is drawn as %s', (text, format) => {
  expect(barcodeFormat(text)).toBe(format)
})

test('the store gives its own numbers, and none twice', () => {
  expect(nextStoreEan13()).toBe('2000000000015')
  expect(nextStoreEan13([null, ' 2000000000015 '])).toBe('2000000000022')
  // Counter 2 is taken, so the generator gives counter 1 and then skips to 3.
  const codes = newStoreEan13s(['2000000000022'])
  expect([codes.next().value, codes.next().value]).toEqual(['2000000000015', '2000000000039'])
  const all = Array.from({ length: 3 }, (_, place) => nextStoreEan13([], place + 1))
  // Counters 1 to 3 are taken, so a search from 2 ends at 4.
  expect(nextStoreEan13(all, 2)).toBe(nextStoreEan13([], 4))
  // The trailing space fails because isStoreEan13, unlike barcodeFormat, doesn't trim.
  expect(['2000000000015', '2000000000015 ', '6281234567895'].map(isStoreEan13)).toEqual([true, false, false])
})

const line = (qty: LabelLine['qty'], barcode: string | null = '6281234567895'): LabelLine => ({
  item: { code: 'A1', name: 'Pen', barcode, sale_price: 2 },
  qty,
})

// Each row has a name, the lines, the options, the errors expected and the total.
test.each([
  ['nothing', [], {}, ['empty'], 0],
  ['a half label', [line(2.5), line('')], {}, ['qty:A1', 'qty:A1'], 2.5],
  ['an item without a barcode', [line(1, null)], {}, ['nobarcode:A1'], 1],
  ['an item that gets a barcode', [line(1, null)], { allowGenerate: true }, [], 1],
  ['the most at once', [line(3000), line('2000')], {}, [], 5000],
  ['one too many', [line(3000), line(2001)], {}, ['toomany'], 5001],
] as [string, LabelLine[], object, string[], number][])('%s', (_, lines, options, errors, total) => {
  expect([validateLabelJob(lines, options), labelJobTotal(lines)]).toEqual([errors, total])
})

test('a label says what was asked for, and nothing that a name smuggles in', () => {
  const item = { code: 'A&1', name: '<b>Pen</b>', barcode: null, sale_price: 1234.5 }
  // Takes the texts between tags, so empty elements don't show up in the result.
  const texts = (html: string) => html.match(/(?<=>)[^<]+/g)
  expect(texts(labelHtml(item, '', { showPrice: true, showCode: true, business: 'Shop' }))).toEqual([
    'Shop',
    '&lt;b&gt;Pen&lt;/b&gt;',
    'A&amp;1',
    // What is paid at the till.
    '1419.68',
  ])
  expect(texts(labelHtml({ ...item, sale_price: 0 }, '', { showPrice: true }))).toEqual(['&lt;b&gt;Pen&lt;/b&gt;'])
})
