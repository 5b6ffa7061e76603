/*
 * Checks the workspace's write operations: payments, journal postings, request decisions,
 * reorders, meetings and currency rates. The table actions and the client's rpc are replaced by
 * spies, so each test sets the backend's answer and looks at what would have been written.
 * Messages to the user are gathered in one shared list. Failure paths matter most here, since a
 * payment takes several writes that must not be left half done.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { supabase } from '../../../foundation/backend/client'
import { tenantContext } from '../../../foundation/backend/tenantContext'
import { onToast } from '../../../foundation/kit/toasts'
import { translate } from '../../../foundation/text/dictionary'
import { sharedTables } from '../sharedTables'
import { rejectRequestByDept, requestReorder } from './internalRequests'
import { postJournalEntry, reverseJournalEntry } from './journal'
import { joinMeeting } from './meetings'
import { paySupplier, recordCustomerPayment } from './payments'
import { fxRateOf } from './purchases'

const t = (key: string) => translate('en', key)
const { cashbox, supplier_payments, hr_requests, journal_entries, journal_lines } = sharedTables
let told: string[] = []
// Registered once for the whole file. The listener reads the variable on each message, so it fills
// the fresh array that beforeEach assigns.
onToast(({ message }) => told.push(message))

beforeEach(() => {
  told = []
  // Keeps the journal tables from being read again after an entry is posted or reversed.
  for (const source of [journal_entries, journal_lines]) vi.spyOn(source.actions, 'refresh').mockResolvedValue()
})
afterEach(() => vi.restoreAllMocks())

// The sign is dropped, numeric text is converted, and text that is no number becomes 0 instead of
// NaN.
test.each([
  [-150, 150],
  ['-99.5', 99.5],
  ['ten', 0],
])('money from a customer of %s is booked as %d', async (amount, booked) => {
  // A null row means that nothing was saved, which is why the handler must answer false even
  // though the amount was right.
  const insert = vi.spyOn(cashbox.actions, 'insertRow').mockResolvedValue(null)
  expect(await recordCustomerPayment('Noor', { amount, method: 'cash', date: '2026-10-01' })).toBe(false)
  expect(insert).toHaveBeenCalledWith(expect.objectContaining({ description: 'تحصيل من العميل: Noor', amount: booked }))
})

test('a payment to a supplier whose money could not be booked is taken back', async () => {
  const draft = { supplier_name: 'Al Amal', amount: 100, method: 'bank' as const, date: '2026-10-01' }
  const saved = { ...draft, id: 'p1' } as Awaited<ReturnType<typeof supplier_payments.actions.insertRow>>
  vi.spyOn(supplier_payments.actions, 'insertRow').mockResolvedValue(saved)
  // The payment is saved first and the cash entry second, with the amount negated as money going
  // out. When this second write yields null, the saved payment p1 has to be deleted again.
  const book = vi.spyOn(cashbox.actions, 'insertRow').mockResolvedValue(null)
  const remove = vi.spyOn(supplier_payments.actions, 'deleteRow').mockResolvedValue(true)

  expect(await paySupplier(draft, 'Sara', t)).toBe(false)
  expect(book).toHaveBeenCalledWith(expect.objectContaining({ description: 'سداد للمورد: Al Amal', amount: -100 }))
  expect(remove).toHaveBeenCalledWith('p1')

  // Now the removal fails as well, leaving a payment without its cash entry. The user must be
  // told, with the supplier's name to find it by.
  remove.mockResolvedValue(false)
  await paySupplier(draft, 'Sara', t)
  expect(told.join()).toContain('Al Amal')
})

/**
 * Every rpc call gets the same answer; null stands for success, a text for the error's message.
 */
function answerWith(message: string | null) {
  const answer = { data: null, error: message === null ? null : { message } }
  return vi.spyOn(supabase, 'rpc').mockImplementation((() => Promise.resolve(answer)) as never)
}

// The reason is recognized from the backend's wording, and anything unknown falls to the generic
// text. The capitals in the first case show that letter case doesn't matter.
test.each([
  ['Entry is UNBALANCED', 'jr_err_unbalanced'],
  ['duplicate key value violates unique constraint', 'jr_err_dup'],
  ['connection lost', 'jr_err_generic'],
])('a refused posting (%s) is told as %s', async (message, key) => {
  tenantContext.set({ p5a: true })
  answerWith(message)
  expect(await postJournalEntry({ date: '2026-10-01', lines: [] }, t)).toBe(false)
  expect(told).toEqual([`${t('jr_err_post')}: ${t(key)}`])
})

// The memo is empty, so the reversal refers to the entry by its id.
test('an entry is taken back by one that names it', async () => {
  const call = answerWith(null)
  expect(await reverseJournalEntry({ id: 'je-1', memo: '' }, t)).toBe(true)
  expect(call).toHaveBeenCalledWith('reverse_journal_entry', expect.objectContaining({ p_memo: 'Reversal of: je-1' }))
  expect(told).toEqual(['Entry reversed'])
})

// Without the flag the update must leave out rejection_reason altogether, not send it as null; the
// exact comparison of the changes would notice an extra field.
test.each([
  [true, { status: 'rejected', dept_remarks: 'No budget', rejection_reason: 'No budget' }],
  [null, { status: 'rejected', dept_remarks: 'No budget' }],
])('the reason of a rejection, with the hub ready: %s', async (p4c, changes) => {
  tenantContext.set({ p4c })
  const update = vi.spyOn(hr_requests.actions, 'updateRow').mockResolvedValue(true)
  await rejectRequestByDept({ id: 'r1' }, 'No budget')
  expect(update).toHaveBeenCalledWith('r1', changes)
})

// Twice the minimum of 5 less the 2 in stock makes 8, at 3.1 each 24.8. Without a minimum the same
// sum falls below zero, so the quantity is raised to 1, and a missing cost price counts as 0.
test.each([
  ['up to twice its minimum', { qty: 2, min_stock: 5, cost_price: 3.1 }, 8, 24.8],
  ['at least one', { qty: 9, min_stock: null, cost_price: null }, 1, 0],
])('what runs low is asked for %s', async (_, stock, qty, amount) => {
  const insert = vi.spyOn(hr_requests.actions, 'insertRow').mockResolvedValue(null)
  const item = { code: 'SKU-1', name: 'Milk', ...stock } as Parameters<typeof requestReorder>[0]
  expect(await requestReorder(item, { acting: null, actorName: 'Owner' }, t)).toBe(false)
  expect(insert).toHaveBeenCalledWith(
    expect.objectContaining({
      amount,
      items: [{ description: 'Milk', qty, est_price: stock.cost_price ?? 0 }],
      details: 'Alert: items at minimum stock — reorder needed — Milk (Code: SKU-1)',
    }),
  )
})

// Only the jitsi link on the exact host opens the room within the page; the third merely begins
// with that host's name and opens nothing. The zoom link is trimmed before it opens, and a
// javascript: address is refused.
test.each([
  ['jitsi', 'https://meet.jit.si/NAVO-1', 'room'],
  ['zoom', ' https://zoom.us/j/1 ', 'https://zoom.us/j/1'],
  ['jitsi', 'https://meet.jit.si.evil.example/NAVO-1', null],
  ['manual', 'javascript:alert(1)', null],
  ['meet', null, null],
] as const)('joining a %s meeting at %s opens %s', (provider, link, opened) => {
  // Null is also what browsers return for a window opened with noopener, so the result says
  // nothing about success.
  const beside = vi.spyOn(window, 'open').mockReturnValue(null)
  const room = vi.fn()
  joinMeeting({ provider, link }, room)
  expect(room).toHaveBeenCalledTimes(opened === 'room' ? 1 : 0)
  expect(beside.mock.calls).toEqual(opened?.startsWith('https') ? [[opened, '_blank', 'noopener,noreferrer']] : [])
})

// The given rate counts only for a foreign currency and when it isn't zero. The company's own
// currency, a missing currency and a rate of 0 all give 1, which leaves the prices unchanged.
test.each([
  ['USD', 3.75, 3.75],
  ['SAR', 3.75, 1],
  ['USD', 0, 1],
  [null, 3.75, 1],
])('goods bought in %s at %s are received at %d', (currency_code, exchange_rate, rate) => {
  expect(fxRateOf({ currency_code, functional_currency_code: 'SAR', exchange_rate })).toBe(rate)
})
