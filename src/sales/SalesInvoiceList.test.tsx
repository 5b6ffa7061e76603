import { act, fireEvent, screen, waitFor, within } from '@testing-library/react'
import userEvent from '@testing-library/user-event'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { click, show } from '../../tests/screen'
import { supabase } from '../foundation/backend/client'
import type { InvoiceNote, NewRow, SalesInvoice } from '../foundation/backend/schema'
import { onToast, type ToastMessage } from '../foundation/kit/notices/toasts'
import { todayISO } from '../foundation/text/dates'
import { SalesInvoiceList } from './SalesInvoiceList'

const invoice = (id: string, fields: Partial<SalesInvoice> = {}) =>
  ({
    ...{ id, number: `INV-${id}`, date: todayISO(), created_at: `${todayISO()}T10:00:00Z`, customer_name: 'Noor' },
    ...{ items: [], total: 115, vat_total: 15, payment_method: 'cash', payment_ref: 'R-1', status: 'active' },
    ...fields,
  }) as Partial<SalesInvoice> as SalesInvoice
const note = (invoice_id: string, type: InvoiceNote['type'], total: number) =>
  ({ id: `${invoice_id}${type}`, invoice_id, type, total, items: [] }) as Partial<InvoiceNote> as InvoiceNote

const invoices = [
  invoice('1'),
  invoice('2', { payment_method: 'credit', due_date: '2026-02-01' }),
  invoice('3', { currency_code: 'USD', total: 100, vat_total: 0, total_functional: 375, vat_total_functional: 0 }),
]
const invoiceNotes = [note('1', 'credit', 115), note('2', 'credit', 20), note('2', 'debit', 50)]

type Props = Partial<Parameters<typeof SalesInvoiceList>[0]>
const list = (props: Props) => (
  <SalesInvoiceList
    {...{ invoices, invoiceNotes, customers: [], inventory: [], settings: null }}
    addInvoice={async () => undefined}
    addInvoiceNote={async () => null}
    {...props}
  />
)

const cells = (row: HTMLElement) => [...row.children].map(cell => cell.textContent).filter(Boolean)
const shown = () => screen.queryAllByTestId(/^inv-list-row-/).map(row => cells(row)[1])

/** Answers the questions to the server. */
let server: ReturnType<typeof vi.fn>

beforeEach(() => {
  server = vi.fn(async () => ({ data: null, error: { message: 'down' } }))
  vi.spyOn(supabase, 'rpc').mockImplementation(server as never)
})
afterEach(() => {
  localStorage.removeItem('navo_server_page_at')
  vi.restoreAllMocks()
})

test('invoices are shown with what their notes left, in riyals; a canceled one does not count', () => {
  show(list({}))
  expect(screen.getAllByTestId(/^inv-list-row-/).map(row => cells(row).slice(4).join(' '))).toEqual([
    'Cash #R-1 100.00 15.00 115.00 0.00 CancelledNotes count: 1',
    'Credit (customer account) (2026-02-01) 100.00 15.00 115.00 145.00 ReturnedNotes count: 2',
    'Cash #R-1 375.00 0.00 375.00 375.00 Active',
  ])
  expect(screen.getByTestId('inv-list-row-1').className).toContain('line-through')
  expect(cells(screen.getByTestId('inv-list-totals'))).toEqual(['Total (3)', '475.00', '15.00', '490.00', '520.00'])
  // What came back of the second invoice isn't sold any more.
  expect(screen.getByTestId('report-summary-sales').textContent).toMatch(/470\.00.*Cancelled: 1/)

  click('inv-status-returned')
  expect(shown()).toEqual(['INV-2'])
  click('inv-status-all')
  fireEvent.change(screen.getByTestId('inv-pay-filter'), { target: { value: 'cash' } })
  expect(shown()).toEqual(['INV-1', 'INV-3'])
  expect(server).not.toHaveBeenCalled()
})

test.each([
  ['POS SH-20261224-1 | المالك | cash 64.92 card 0.00', 'Cash #SH-20261224-1'],
  ['RECUR:rent:2026-12-24', 'Cash'],
  ['R-7', 'Cash #R-7'],
])('what is stored of a payment (%s) is told in words', (payment_ref, told) => {
  show(list({ invoices: [invoice('1', { payment_ref })] }))
  expect(screen.getByTestId('inv-list-row-1').textContent).toContain(told)
  expect(screen.getByTestId('inv-list-row-1').textContent).not.toMatch(/POS|RECUR|64/)
})

test('a long list is paged by the server, and by the page once that failed', async () => {
  localStorage.setItem('navo_server_page_at', '3')
  const summary = {
    rowCount: 70,
    count: 70,
    cancelled: 0,
    total: 7,
    vat: 1,
    creditCount: 0,
    series: [],
    top: [],
    pay: [],
  }
  const row = { ...invoice('elsewhere'), f_total: 7, f_vat: 1, note_count: 0, debit_total: 0, credit_total: 0 }
  // The rows come first, and beside them what all of them come to.
  server.mockResolvedValueOnce({ data: { rows: [row] }, error: null })
  server.mockResolvedValueOnce({ data: { count: 70, summary }, error: null })
  show(list({}))
  await waitFor(() => expect(shown()).toEqual(['INV-elsewhere']))
  expect(screen.getByTestId('inv-list-pager').textContent).toContain('1–50 / 70')
  expect(screen.queryByTestId('inv-list-totals')).toBeNull()

  // The page needs no more of an invoice than the server lists.
  click('inv-view-elsewhere')
  const view = screen.getByRole('dialog')
  expect(view.textContent).toContain('INV-elsewhere')
  fireEvent.click(within(view).getByText('Close'))

  click('inv-status-active')
  await waitFor(() => expect(shown()).toEqual(['INV-3']))
  click('inv-status-all')
  expect(shown()).toHaveLength(3)
  expect(server).toHaveBeenCalledTimes(4)
})

test('invoices that could not be read are asked for again', () => {
  const onRetry = vi.fn()
  show(list({ invoices: [], onRetry }))
  click('inv-list-retry')
  expect(onRetry).toHaveBeenCalled()
})

test('an invoice opens with its notes', () => {
  show(list({}))
  click('inv-view-2')
  expect(within(screen.getByRole('dialog')).getByRole('heading', { name: /INV-2/ })).toBeTruthy()
})

test('the form of a new invoice stays open until the invoice is stored', async () => {
  const addInvoice = vi.fn(async (): Promise<false | undefined> => false)
  const onAutoOpenHandled = vi.fn()
  const user = userEvent.setup({ delay: null })
  const { rerender } = show(list({ addInvoice, autoOpenForm: 1, onAutoOpenHandled }))
  expect(onAutoOpenHandled).toHaveBeenCalledOnce()
  rerender(list({ addInvoice, autoOpenForm: null, onAutoOpenHandled }))

  await user.type(screen.getByTestId('inv-customer'), 'Sara')
  await user.type(screen.getByTestId('inv-line-0-description'), 'Delivery')
  await user.type(screen.getByTestId('inv-line-0-price'), '15')
  const refuse = vi.spyOn(window, 'confirm').mockReturnValue(false)
  await user.keyboard('{Escape}')
  expect(refuse).toHaveBeenCalledOnce()

  await user.click(screen.getByTestId('inv-save'))
  expect(addInvoice).toHaveBeenCalledWith(expect.objectContaining({ customer_name: 'Sara', total: 17.25 }))
  expect(screen.getByTestId('inv-customer')).toHaveProperty('value', 'Sara')

  addInvoice.mockResolvedValue(undefined)
  await user.click(screen.getByTestId('inv-save'))
  await waitFor(() => expect(screen.queryByTestId('inv-form')).toBeNull())
})

test('a stored invoice is told by its number, and leads to it', async () => {
  const toasts: ToastMessage[] = []
  const stop = onToast(toast => toasts.push(toast))
  const addInvoice = vi.fn(async (_: NewRow<'invoices'>): Promise<false | undefined> => undefined)
  const user = userEvent.setup({ delay: null })
  const { rerender } = show(list({ addInvoice }))
  click('inv-list-new')
  await user.type(screen.getByTestId('inv-customer'), 'Sara')
  await user.type(screen.getByTestId('inv-line-0-description'), 'Delivery')
  await user.click(screen.getByTestId('inv-save'))
  await waitFor(() => expect(screen.queryByTestId('inv-form')).toBeNull())
  expect(toasts).toEqual([])

  const id = addInvoice.mock.lastCall?.[0].id ?? ''
  rerender(list({ addInvoice, invoices: [invoice(id, { number: 'INV-000005' }), ...invoices] }))
  expect(toasts).toMatchObject([{ kind: 'success', message: expect.stringMatching(/INV-000005.* saved/) }])
  // Nobody prints it without having seen that its seller is missing.
  expect(toasts[0].actions.map(({ label }) => label)).toEqual(['View'])
  act(() => toasts[0].actions[0].run())
  expect(within(screen.getByRole('dialog')).getByRole('heading', { name: /INV-000005/ })).toBeTruthy()
  stop()
})

test('an invoice that is stored late closes no later form', async () => {
  let store: (answer: undefined) => void = () => {}
  const user = userEvent.setup({ delay: null })
  show(list({ addInvoice: () => new Promise(resolve => (store = resolve)) }))
  vi.spyOn(window, 'confirm').mockReturnValue(true)
  click('inv-list-new')
  await user.type(screen.getByTestId('inv-customer'), 'Sara')
  await user.type(screen.getByTestId('inv-line-0-description'), 'Delivery')
  await user.click(screen.getByTestId('inv-save'))
  click('inv-cancel')
  click('inv-list-new')
  await user.type(screen.getByTestId('inv-customer'), 'Omar')
  await act(async () => store(undefined))
  expect(screen.getByTestId('inv-customer')).toHaveProperty('value', 'Omar')
})
