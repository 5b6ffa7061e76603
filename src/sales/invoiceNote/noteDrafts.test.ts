import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { tenantContext } from '../../foundation/backend/tenantContext'
import { computeInvoiceTotals } from '../../foundation/tax/invoiceMaths'
import { cancelNoteFor, noteNumber } from './noteDrafts'

beforeEach(() => {
  // One in the morning of the 15th in Riyadh.
  vi.useFakeTimers({ now: new Date('2026-02-14T22:00:00.123Z') })
  tenantContext.set({ numbering: null })
})
afterEach(() => void vi.useRealTimers())

test('the page takes numbers from the clock, but none twice', () => {
  expect(noteNumber('credit')).toMatch(/^CN-\d{8}$/)
  const [credit, debit] = ['credit', 'debit'].map(type => noteNumber(type))
  expect(debit).toBe(credit?.replace('CN', 'DN'))
  const taken = [{ number: credit }]
  const next = noteNumber('credit', taken)
  expect(next).not.toBe(credit)
  expect([credit, next]).not.toContain(noteNumber('credit', [...taken, { number: next }]))
})

test('where the server numbers documents, the page leaves it to do so', () => {
  tenantContext.set({ numbering: true })
  expect(noteNumber('credit')).toBeNull()
})

test("a cancellation bears the company's day and adds up like its invoice", () => {
  const items = [{ id: 'a', item_code: '', description: '', qty: 1, unit_price: 100 }]
  const discount = { discount_type: 'percent', discount_value: 10 }
  const note = cancelNoteFor({ items, ...discount, subtotal: 100, vat_total: 13.5, total: 103.5 }, ' خطأ في السعر ')
  expect(note).toMatchObject({ type: 'credit', date: '2026-02-15', reason: 'إلغاء الفاتورة: خطأ في السعر', vat: 13.5 })
  expect(computeInvoiceTotals(note.items, note.discount_type, note.discount_value).totals.total).toBe(note.total)
})
