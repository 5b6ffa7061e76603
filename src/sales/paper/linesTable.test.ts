import { expect, test } from 'vitest'
import { invoiceLines } from '../../foundation/tax/invoiceMaths'
import { withoutMarks } from '../../foundation/text/ltr'
import { linesTable } from './linesTable'

test.each([
  ['a price that was read with VAT is no discount', { qty: 7, unit_price: 4.3478 }, '—'],
  ['what was taken off each piece', { qty: 2, unit_price: 10, discount_value: 0.5 }, '-1.00 SAR'],
])('the discount of a line: %s', (_, line, shown) => {
  const lines = invoiceLines({ items: [line] })
  const html = linesTable({ lines, currency: 'SAR', label: key => [key, key], detailed: true, end: [] })
  expect(withoutMarks(html.split('<td')[5])).toContain(`>${shown}<`)
})
