import { expect, test } from 'vitest'
import type { PurchaseReturn } from '../../foundation/backend/schema'
import { returnNoteHtml } from './returnNote'

const totalsOf = (total: number, vat_total: number) => {
  const returned = { number: 'PR-1', lines: [{ item_code: 'A', qty: 2, unit_cost: 50 }], total, vat_total }
  const html = returnNoteHtml(returned as PurchaseReturn, 'en', null)
  return [...html.matchAll(/class="total"><td[^>]*>([^<]*)<\/td><td>([^<]*)/g)].map(([, label, value]) => [
    label,
    value,
  ])
}

test('the paper of a return says what the supplier owes, VAT included', () => {
  const owed = (amount: string) => ['Owed by the supplier', expect.stringContaining(amount)]
  expect(totalsOf(100, 15)).toEqual([
    ['Total', expect.stringContaining('100.00')],
    ['VAT', expect.stringContaining('15.00')],
    owed('115.00'),
  ])
  expect(totalsOf(100, 0)).toEqual([owed('100.00')])
  expect(totalsOf(0, 0)).toEqual([])
})
