/*
 * Opens saved invoices in the viewer and checks what a user can do with them: choose a layout,
 * print, cancel, and read the worth of the invoice. The tests build their data with small
 * factories, render through one helper and act on the result by test id. Three things outlive a
 * render and are therefore set or reset around the tests: the layout kept in localStorage, the
 * shared table of period locks, and the clock.
 */
import { screen, waitFor } from '@testing-library/react'
import userEvent from '@testing-library/user-event'
import type { ComponentProps } from 'react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { field, show, type } from '../../tests/screen'
import type { InvoiceNote, SalesInvoice } from '../foundation/backend/schema'
import { sharedTables } from '../foundation/backend/sharedTables'
import type { Lang } from '../foundation/text/language'
import { InvoiceViewer } from './InvoiceViewer'

/**
 * The amounts belong together: one item at 100, 15 VAT, 115 in total. Overrides are spread last,
 * so a test that changes one amount has to change the others itself.
 */
const invoice = (fields: Partial<SalesInvoice> = {}) =>
  ({
    id: 'i',
    number: 'INV-1',
    date: '2026-02-14',
    created_at: '2026-02-14T09:30:00Z',
    customer_name: 'Noor',
    items: [{ id: 'a', item_code: 'A1', description: 'Tea', qty: 1, unit_price: 100 }],
    subtotal: 100,
    vat_total: 15,
    total: 115,
    status: 'active',
    ...fields,
  }) as SalesInvoice

/**
 * The id is the type, so two notes of the same type in one test would share an id.
 */
const noteOf = (type: 'credit' | 'debit', total: number) => ({ id: type, invoice_id: 'i', type, total }) as InvoiceNote

/**
 * No onIssueNote is passed by default, which leaves a viewer that only reads and prints; tests of
 * the cancellation must hand one in.
 */
function view(shown: SalesInvoice, props: Partial<ComponentProps<typeof InvoiceViewer>> = {}, lang?: Lang) {
  show(<InvoiceViewer invoice={shown} settings={null} onClose={() => {}} {...props} />, lang)
  return userEvent.setup({ delay: null })
}

// A layout left by an earlier test would be picked up as the device's choice and change what the
// next one starts with.
beforeEach(() => localStorage.removeItem('navo.print.layout.invoice'))
afterEach(() => {
  vi.restoreAllMocks()
  vi.useRealTimers()
})

test.each([
  ['a simplified invoice prints on rolls', {}, 'thermal80', 6],
  ['a standard invoice does not', { customer_tax_number: '311111111111113' }, 'classic', 4],
])('%s', (_, fields, layout, count) => {
  // The roll layout is kept beforehand in both rows. Only the simplified invoice may use it; the
  // buyer's tax number makes the other one a standard invoice, which falls back to classic and
  // offers four layouts instead of six.
  localStorage.setItem('navo.print.layout.invoice', 'thermal80')
  view(invoice(fields))
  const picker = screen.getByTestId<HTMLSelectElement>('layout-invoice')
  expect([picker.value, picker.options.length]).toEqual([layout, count])
})

test('an invoice is printed in the layout that was chosen, which the device keeps', async () => {
  const write = vi.fn()
  // Just enough of a window for the printing to write into: a document that takes the markup and
  // can be closed, a root element, and focus.
  const opened = { document: { write, close() {}, documentElement: document.createElement('html') }, focus() {} }
  vi.spyOn(window, 'open').mockReturnValue(opened as unknown as Window)
  const user = view(invoice())
  await user.selectOptions(screen.getByTestId('layout-invoice'), 'thermal58')
  await user.click(screen.getByTestId('inv-print'))
  // The s flag lets the dots run across line breaks, so the pattern also fixes the order of the
  // parts. 09:30 UTC has to come out as 12:30 in GMT+3.
  expect(write.mock.calls[0][0]).toMatch(
    /size: 58mm.*Simplified Tax Invoice.*2026-02-14 12:30:00 \(GMT\+3\).*115\.00 SAR.*<svg/s,
  )
  expect(localStorage.getItem('navo.print.layout.invoice')).toBe('thermal58')
})

// A credit note of only 10 out of 115 already rules out a cancellation, while a debit note
// doesn't.
test.each([
  ['without notes', [], true, true],
  ['after a debit note', [noteOf('debit', 10)], true, true],
  ['after part of it was credited', [noteOf('credit', 10)], true, false],
  ['by somebody without the right', [], false, false],
])('an invoice can be canceled: %s', (_, invoiceNotes, canCancel, shown) => {
  // onIssueNote is given in each row, because without it the button is missing whatever the notes
  // and the right say.
  view(invoice(), { invoiceNotes, canCancel, onIssueNote: async () => null })
  expect(screen.queryByTestId('cancel-invoice-btn') !== null).toBe(shown)
})

test('a cancellation credits the whole invoice, and stays open until it is stored', async () => {
  // Answers null at first, which means that the note wasn't stored.
  const onIssueNote = vi.fn(async (): Promise<InvoiceNote | null> => null)
  const shown = invoice()
  const user = view(shown, { canCancel: true, onIssueNote })
  await user.click(screen.getByTestId('cancel-invoice-btn'))
  const confirm = () => user.click(screen.getByTestId('cancel-invoice-confirm'))
  // With only "oops " as the reason, confirming sends nothing. The word added later continues the
  // same text, so the reason arrives as "oops again".
  await user.type(screen.getByTestId('cancel-invoice-reason'), 'oops ')
  await confirm()
  expect(onIssueNote).not.toHaveBeenCalled()
  await user.type(screen.getByTestId('cancel-invoice-reason'), 'again')
  await confirm()
  expect(onIssueNote).toHaveBeenCalledExactlyOnceWith(
    shown,
    expect.objectContaining({ reason: 'إلغاء الفاتورة: oops again', items: shown.items, vat: 15, total: 115 }),
  )
  // The null answer has left the dialog open. From here on the note is stored, and the next
  // confirmation closes it.
  onIssueNote.mockResolvedValue(noteOf('credit', 115))
  // The button is disabled while a note is on its way, and a click before it is enabled again
  // would be lost.
  await waitFor(() => expect(field('cancel-invoice-confirm').disabled).toBe(false))
  await confirm()
  await waitFor(() => expect(screen.queryByTestId('cancel-invoice-confirm')).toBeNull())
})

test.each([
  ['of this quarter, today', '2026-10-01', '2026-12-24', ''],
  [
    'of last year by mistake, on the day that the user gives it',
    '2025-12-24',
    '2026-12-24',
    /Q4 2025.*Q4 2026.*own day/,
  ],
  ['of last year, which is closed, today', '2025-12-23', '2026-12-24', /Q4 2025.*Q4 2026\.$/],
  ['that is dated ahead, on its own day', '2027-01-02', '2027-01-02', ''],
])('an invoice is cancelled: one %s', async (_, date, offered, hint) => {
  // The books are closed through 2025-12-23, so 2025-12-24 is the first open day. The second and
  // third rows stand on either side of that border.
  const closed = [{ id: 'lock', tenant_id: 'x', created_at: '', locked_through: '2025-12-23' }]
  sharedTables.period_locks.state.set({ rows: closed, known: true })
  // Only Date is faked. Real timers go on running, so nothing that waits on them stalls.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-12-24T09:00:00Z') })
  const onIssueNote = vi.fn(async () => noteOf('credit', 115))
  const user = view(invoice({ date }), { canCancel: true, onIssueNote })
  await user.click(screen.getByTestId('cancel-invoice-btn'))
  // Today is offered, except for an invoice dated ahead: the one of 2027-01-02 can't be taken back
  // before its own day.
  expect(field('cancel-invoice-date').value).toBe(offered)
  const text = field('cancel-invoice-date').closest('label')?.parentElement?.textContent
  // The hint names both quarters when they differ. It goes on to suggest the invoice's own day
  // only where that day is open; for the closed one the text must end after Q4 2026.
  if (hint) expect(text).toMatch(hint)
  else expect(text).not.toMatch(/VAT return/)

  // The invoice's own date replaces the one offered, and the note has to carry what was entered.
  type('cancel-invoice-date', date)
  await user.type(screen.getByTestId('cancel-invoice-reason'), 'wrong year')
  await user.click(screen.getByTestId('cancel-invoice-confirm'))
  expect(onIssueNote).toHaveBeenCalledWith(expect.anything(), expect.objectContaining({ date }))
})

// At 3.75 the 115 dollars are 431.25 riyals, which the last pattern looks for.
test.each([
  ['in riyals', {}, true],
  ['in dollars', { currency_code: 'USD', exchange_rate: 3.75, exchange_rate_date: '2026-02-13' }, false],
])('an invoice %s says what it is worth', (_, currency, inRiyals) => {
  // Shown in Arabic, since the amount in words is compared with its Arabic text. An element that
  // is absent gives undefined, which is how both checks express that nothing is shown.
  view(invoice({ ...currency, functional_currency_code: 'SAR' }), {}, 'ar')
  expect(screen.queryByTestId('inv-words')?.textContent).toBe(
    inRiyals ? 'المبلغ كتابةً: مائة وخمسة عشر ريال سعودي فقط لا غير' : undefined,
  )
  const rate = screen.queryByTestId('inv-fx-lines')?.textContent
  if (inRiyals) expect(rate).toBeUndefined()
  else expect(rate).toMatch(/USD → SAR, 2026-02-13.*3\.75.*431\.25 SAR/)
})
