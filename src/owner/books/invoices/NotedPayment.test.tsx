import { screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { click, field, show, type } from '../../../../tests/screen'
import { addDays, todayISO } from '../../../foundation/text/dates'
import { InvoicePaymentForm } from './InvoiceForms'

const payment = {
  ...{ date: addDays(-2), amount: 230, tenant_email: 'sara@acme.test', source: 'manual' },
  ...{ invoice_net: null, reference: null },
}
const rows = vi.fn()
vi.mock('../../ledger/useLatestRows', () => ({ useLatestRows: () => ({ rows: rows() }) }))
const invoice = { id: 'a', number: 'INV-1', total: 230, credited: 0, customer_email: 'Sara@acme.test' }

test.each([
  ['the same sum', {}, true],
  ['another customer’s', { tenant_email: 'omar@acme.test' }, false],
  ['one that has an invoice', { invoice_net: 200 }, false],
  ['another reference', { reference: 'FT7' }, false],
  ['a reference that the bank made longer', { reference: 'ft8' }, true],
  ['what was paid a month before the invoice', { date: addDays(-36) }, false],
  ['the day that was entered', { date: todayISO() }, false],
])('whoever records an invoice’s payment is asked about one that the ledger has: %s', (_, noted, isAsked) => {
  rows.mockReturnValue([{ ...payment, ...noted }])
  show(<InvoicePaymentForm invoice={{ ...invoice, issue_date: addDays(-6) }} onClose={() => {}} />)
  type('pf-ref', 'FT8/02')
  // Only the operator knows whether it is the same one.
  expect(field('pf-date').value).toBe(todayISO())
  expect(screen.queryByTestId('pf-noted') !== null).toBe(isAsked)
  if (!isAsked) return
  click('pf-is-noted')
  expect(field('pf-date').value).toBe(payment.date)
  expect(screen.queryByTestId('pf-noted')).toBeNull()
  expect(document.activeElement).toBe(field('pf-date'))
})
