import { fireEvent, screen, waitFor } from '@testing-library/react'
import userEvent from '@testing-library/user-event'
import { beforeEach, expect, test, vi } from 'vitest'
import { field, show } from '../../tests/screen'
import type { InvoiceNote, SalesInvoice } from '../foundation/backend/schema'
import { tenantContext } from '../foundation/backend/tenantContext'
import { useFigures } from '../foundation/backend/useFigures'
import { InvoiceNoteDialog } from './InvoiceNoteDialog'
import type { InvoiceNoteDraft } from './posting'

vi.mock('../foundation/backend/useFigures', () => ({ useFigures: vi.fn(() => ({ figures: null })) }))

const line = (id: string, qty: number, more = {}) => ({
  id,
  item_code: 'A',
  description: id,
  qty,
  unit_price: 100,
  ...more,
})
const invoice = {
  ...{ id: 'i', number: 'INV-1', date: '2026-05-01', items: [line('tea', 4), line('cups', 1)] },
  ...{ discount_type: 'percent', discount_value: 10, subtotal: 500, vat_total: 67.5, total: 517.5 },
} as SalesInvoice
const credited = {
  invoice_id: 'i',
  type: 'credit',
  items: [line('tea', 1), line('cups', 1)],
  total: 207,
  vat_total: 27,
}

function open(onIssue: (note: InvoiceNoteDraft) => unknown = () => null, more: Partial<SalesInvoice> = {}) {
  const notes = [credited as InvoiceNote]
  show(
    <InvoiceNoteDialog invoice={{ ...invoice, ...more }} existingNotes={notes} onIssue={onIssue} onClose={() => {}} />,
  )
  return userEvent.setup({ delay: null })
}

beforeEach(() => tenantContext.set({ numbering: true }))

test('a credit note takes back no more than is left, and for a reason', async () => {
  const onIssue = vi.fn((_: InvoiceNoteDraft) => null)
  const user = open(onIssue)
  await user.click(field('note-credit'))
  expect(document.activeElement).toBe(field('note-qty-0'))
  expect(field('note-qty-1').disabled).toBe(true)
  await user.type(field('note-qty-0'), '10')
  expect(field('note-qty-0').value).toBe('3')
  await user.type(field('note-qty-0'), '2', { initialSelectionStart: 0, initialSelectionEnd: 1 })
  expect(field('note-total').textContent).toContain('207.00 SAR')
  await user.type(field('note-reason'), 'torn  ')
  expect(field('note-issue').disabled).toBe(true)

  // What was typed outlives a look at the other kind.
  await user.click(screen.getByText('Cancel'))
  await user.click(field('note-credit'))
  await user.type(field('note-reason'), 'bag ')
  await user.click(field('note-issue'))
  expect(onIssue).toHaveBeenCalledExactlyOnceWith(
    expect.objectContaining({
      ...{ type: 'credit', number: null, reason: 'torn  bag', subtotal: 200, vat: 27, total: 207 },
      items: [{ ...line('tea', 4), qty: 2 }],
    }),
  )

  // It wasn't stored: nothing is lost, and it is sent again as the same one.
  expect(field('note-qty-0').value).toBe('2')
  await waitFor(() => expect(field('note-issue').disabled).toBe(false))
  await user.click(field('note-issue'))
  const [first, second] = onIssue.mock.calls.map(([note]) => note)
  expect(second.id).toBe(first.id)
})

test('an amount is credited while the goods stay, up to what is left of the line', async () => {
  const onIssue = vi.fn((_: InvoiceNoteDraft) => null)
  const user = open(onIssue)
  await user.click(field('note-credit'))
  await user.click(field('note-by-amount'))
  expect(field('note-amount-1').disabled).toBe(true)
  await user.type(field('note-amount-0'), '400')
  expect(field('note-amount-0').value).toBe('310.5')
  await user.clear(field('note-amount-0'))
  await user.type(field('note-amount-0'), '11.5')
  await user.type(field('note-reason'), 'Price was wrong')
  await user.click(field('note-issue'))
  expect(onIssue).toHaveBeenCalledExactlyOnceWith(
    expect.objectContaining({ items: [{ ...line('tea', 4), amount: 11.5 }], subtotal: 10, vat: 1.5, total: 11.5 }),
  )
})

test('nothing is charged on an invoice that was credited whole', () => {
  open(undefined, { total: 207 })
  expect(screen.queryByTestId('note-debit')).toBeNull()
  expect(field('note-credit')).toBeTruthy()
})

test('a wrong debit note is taken back by its own lines', async () => {
  const charge = {
    id: 'd',
    number: 'DN-1',
    invoice_id: 'i',
    type: 'debit',
    date: '2026-05-03',
    items: [line('freight', 50)],
  }
  const notes = [credited, { ...charge, subtotal: 5000, vat_total: 750, total: 5750 }] as InvoiceNote[]
  const onIssue = vi.fn()
  show(<InvoiceNoteDialog invoice={invoice} existingNotes={notes} onIssue={onIssue} onClose={() => {}} />)
  const user = userEvent.setup({ delay: null })
  await user.click(field('note-credit'))
  await user.selectOptions(field('note-document'), 'd')
  await user.type(field('note-qty-0'), '50')
  await user.type(field('note-reason'), '5,000 for 50')
  await user.click(field('note-issue'))
  expect(onIssue).toHaveBeenCalledWith(
    expect.objectContaining({ type: 'credit', debit_note_id: 'd', vat: 750, total: 5750 }),
  )
})

test('a debit note charges the lines that say what for', async () => {
  const onIssue = vi.fn()
  const user = open(onIssue)
  await user.click(field('note-debit'))
  await user.type(field('note-reason'), 'Freight was missing')
  expect(field('note-issue').disabled).toBe(true)
  await user.type(field('note-line-0-description'), 'Freight')
  await user.type(field('note-line-0-price'), '40', { initialSelectionStart: 0, initialSelectionEnd: 1 })
  await user.click(field('note-add-line'))
  await user.type(field('note-line-1-price'), '5')
  await user.click(field('note-issue'))
  expect(onIssue).toHaveBeenCalledWith(
    expect.objectContaining({ type: 'debit', items: [expect.objectContaining({ description: 'Freight' })], total: 46 }),
  )
})

test('a debit note charges no less than the invoice', async () => {
  const onIssue = vi.fn()
  const user = open(onIssue)
  await user.click(field('note-debit'))
  await user.type(field('note-reason'), 'Price was too high')
  await user.type(field('note-line-0-description'), 'Tea')
  await user.type(field('note-line-0-price'), '-40', { initialSelectionStart: 0, initialSelectionEnd: 1 })
  await user.click(field('note-issue'))
  expect(screen.getByTestId('note-error').textContent).toContain('credit note')
  expect(onIssue).not.toHaveBeenCalled()
})

test('a debit note is taxed as its invoice, which is told, and never dated before it', async () => {
  const onIssue = vi.fn()
  const items = [line('tea', 1, { vat_category: 'Z', tax_rate: 0 })] as SalesInvoice['items']
  const user = open(onIssue, { items })
  await user.click(field('note-debit'))
  await user.type(field('note-reason'), 'Freight was missing')
  await user.type(field('note-line-0-description'), 'Freight')
  await user.type(field('note-line-0-price'), '40', { initialSelectionStart: 0, initialSelectionEnd: 1 })
  expect(field('note-vat').textContent).toContain('0.00 SAR')
  expect(field('note-untaxed').textContent).toContain('cancel the invoice')
  fireEvent.change(field('note-date'), { target: { value: '2026-04-30' } })
  await user.click(field('note-issue'))
  expect(field('note-date-err').textContent).toBe('The date is before that of the invoice')
  expect(onIssue).not.toHaveBeenCalled()

  fireEvent.change(field('note-date'), { target: { value: '2026-05-01' } })
  await user.click(field('note-issue'))
  expect(onIssue).toHaveBeenCalledWith(expect.objectContaining({ vat: 0, total: 40 }))
})

test.each([
  ['cash', 0, 'credit', true],
  ['cash', 0, 'debit', false],
  ['credit', 517.5, 'credit', false],
  ['credit', 207, 'credit', false],
  ['credit', 206, 'credit', true],
  ['credit', 0, 'credit', true],
] as const)(
  'of a sale for %s on which %d are owed, whoever may not give money back requests a %s note of 207: %s',
  async (method, owed, type, requests) => {
    vi.mocked(useFigures).mockReturnValue({ figures: owed } as ReturnType<typeof useFigures>)
    const [onIssue, onRequest] = [vi.fn(), vi.fn()]
    const sold = { ...invoice, payment_method: method }
    show(
      <InvoiceNoteDialog
        invoice={sold}
        existingNotes={[]}
        onIssue={onIssue}
        onRequest={onRequest}
        onClose={() => {}}
      />,
    )
    const user = userEvent.setup({ delay: null })
    await user.click(field(`note-${type}`))
    await user.type(field(type === 'credit' ? 'note-qty-0' : 'note-line-0-description'), '2')
    await user.type(field('note-reason'), 'Torn bag')
    await user.click(field('note-issue'))
    expect([onRequest.mock.calls.length, onIssue.mock.calls.length]).toEqual(requests ? [1, 0] : [0, 1])
  },
)

test('an amount that was paid is given back by finance, and not asked for as goods', async () => {
  vi.mocked(useFigures).mockReturnValue({ figures: 20 } as ReturnType<typeof useFigures>)
  const dialog = { existingNotes: [], onIssue: vi.fn(), onRequest: vi.fn(), onClose: () => {} }
  show(<InvoiceNoteDialog invoice={{ ...invoice, payment_method: 'credit' }} {...dialog} />)
  const user = userEvent.setup({ delay: null })
  await user.click(field('note-credit'))
  await user.click(field('note-by-amount'))
  await user.type(field('note-reason'), 'Price was wrong')
  await user.type(field('note-amount-0'), '20')
  expect([field('note-issue').disabled, screen.queryByTestId('note-finance')]).toEqual([false, null])
  await user.type(field('note-amount-0'), '0')
  expect(field('note-issue').disabled).toBe(true)
  expect(field('note-finance').textContent).toContain('finance issues this note')
})
