import { expect, test } from 'vitest'
import { canCancelInvoice, countedInvoice, invoiceNotesSummary, invoiceStatusFromNotes } from './invoiceNotes'

const credit = (total: number | string, invoice_id = 'i') => ({ type: 'credit', invoice_id, total })
const debit = (total: number) => ({ type: 'debit', invoice_id: 'i', total })

test.each([
  ['no notes', undefined, null, 'active', true],
  ['only a debit note', 'active', [debit(10)], 'active', true],
  ['a part returned', 'active', [credit('50')], 'returned', false],
  ['all returned, in two parts', 'active', [credit(40), credit(60)], 'canceled', false],
  ['all returned but a rounding', 'active', [credit(99.995)], 'canceled', false],
  ['a wrong debit note taken back', 'active', [debit(500), { ...credit(500), debit_note_id: 'd' }], 'active', true],
  ['notes of another invoice', 'active', [credit(100, 'x')], 'active', true],
  ['cancelled without notes', 'canceled', [], 'canceled', false],
])('an invoice with %s', (_, status, notes, shown, cancellable) => {
  const invoice = { id: 'i', total: 100, status }
  expect([invoiceStatusFromNotes(invoice, notes), canCancelInvoice(invoice, notes)]).toEqual([shown, cancellable])
})

test.each([
  [2.02, 2.01, 'canceled'],
  [2.02, 2, 'returned'],
  [0.07, 0.06, 'canceled'],
])('an invoice of %d with %d taken back is %s', (total, returned, status) => {
  expect(invoiceStatusFromNotes({ id: 'i', total }, [credit(returned)])).toBe(status)
})

test('debit notes add to the invoice, credit notes take from it', () => {
  expect(invoiceNotesSummary('i', [credit(30), debit(10), credit(5, 'x')])).toMatchObject({
    creditTotal: 30,
    debitTotal: 10,
    netAdjustment: -20,
  })
})

test.each([
  ['without notes', [], ['active', 375, 56.25]],
  ['with a part returned, and more charged', [credit(40), debit(10)], ['active', 225, 56.25]],
  ['credited whole', [credit(100)], ['canceled', 0, 56.25]],
])('an invoice in dollars %s counts in riyals', (_, notes, counted) => {
  const invoice = {
    ...{ id: 'i', total: 100, vat_total: 15, currency_code: 'USD', functional_currency_code: 'SAR' },
    ...{ exchange_rate: 3.75, exchange_rate_date: '2026-01-01' },
  }
  const { status, total_functional, vat_total_functional } = countedInvoice(invoice, notes)
  expect([status, total_functional, vat_total_functional]).toEqual(counted)
})
