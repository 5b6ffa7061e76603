import { expect, test } from 'vitest'
import { withoutMarks } from '../../../foundation/text/ltr'
import type { ListedInvoice } from '../jsonColumns'
import { canBeVoid, creditableAmount, invoiceDisplayStatus } from './invoiceStatus'
import { platformInvoiceHtml } from './printPlatformInvoice'

const invoice = (changes: Partial<ListedInvoice>): ListedInvoice => ({
  ...{ id: '1', created_at: '', number: 'INV-0000001', kind: 'invoice', status: 'paid', issue_date: '2026-03-01' },
  ...{ tenant_company_id: null, customer_email: null, customer_name: 'Ali & <b>Sons</b>', customer_vat: null },
  ...{ customer_cr: null, customer_address: null, plan: 'yearly', description: 'NAVO ERP — yearly' },
  ...{ period_start: '2026-03-01', period_end: '2027-02-28', vat_percent: 15, net: 100, vat: 15, total: 115 },
  ...{ seller: null, created_by: null, payment_method: null, payment_ref: null, paid_at: null, revenue_id: null },
  ...{ original_id: null, counted_on: null, note: null, credited: 0, original_number: null, ...changes },
})

test.each([
  ['paid', 115, {}],
  ['part_credited', 0.01, { credited: 114.99 }],
  ['credited', 0, { credited: 115 }],
  ['unpaid', 57.5, { status: 'issued', credited: 57.5 }],
  ['credited', 0, { status: 'issued', credited: 115 }],
  ['void', 0, { status: 'void' }],
  ['credit_note', 0, { kind: 'credit_note', status: 'issued' }],
] as const)('an invoice that is %s, with %d left to credit', (status, rest, changes) => {
  expect([invoiceDisplayStatus(invoice(changes)), creditableAmount(invoice(changes))]).toEqual([status, rest])
})

test.each([
  ['on the last day of its quarter', {}, '2026-03-31', true],
  ['once its VAT was declared', {}, '2026-04-01', false],
  ['later, when it bears no VAT', { vat: 0 }, '2027-01-01', true],
  ['credited in part', { credited: 1 }, '2026-03-01', false],
  ['paid', { status: 'paid' }, '2026-03-01', false],
] as const)('an invoice can be void or not: %s', (_, changes, today, can) => {
  expect(canBeVoid(invoice({ status: 'issued', ...changes }), today)).toBe(can)
})

test('the paper calls itself a tax invoice only with VAT, and takes what customers are called as text', () => {
  const titleOf = (changes: Partial<ListedInvoice>) =>
    withoutMarks(/<h1>(.*?)<\/h1>/.exec(platformInvoiceHtml(invoice(changes), 'en', ''))?.[1] ?? '')
  expect([titleOf({}), titleOf({ vat_percent: 0 }), titleOf({ kind: 'credit_note' })]).toEqual([
    ...['Tax invoice / فاتورة ضريبية', 'Invoice / فاتورة', 'Credit note / إشعار دائن'],
  ])
  const html = platformInvoiceHtml(invoice({ kind: 'credit_note', note: 'Refund' }), 'en', '')
  expect(html).toContain('Ali &amp; &lt;b&gt;Sons')
  expect(html).toContain('NAVO ERP — Yearly')
  expect(html).toContain('-115.00 SAR')
})
