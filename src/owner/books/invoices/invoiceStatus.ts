import { periodRange } from '../../../foundation/lists/filters/periods'
import { CANCELLED_F } from '../../../foundation/records/cancelled'
import type { StatusTable } from '../../../foundation/records/statuses'
import { roundCents } from '../../../foundation/text/numbers'
import type { ListedInvoice } from '../jsonColumns'

type InvoiceStatus = 'paid' | 'unpaid' | 'void' | 'credited' | 'part_credited' | 'credit_note'

/** What became of an invoice, credit notes counted. */
export const INVOICE_STATUSES: StatusTable<InvoiceStatus> = {
  paid: { ar: 'مدفوعة', en: 'Paid', tone: 'good' },
  unpaid: { ar: 'غير مدفوعة', en: 'Unpaid', tone: 'warn' },
  void: { ...CANCELLED_F, en: 'Void' },
  credited: { ar: 'مُرتجعة بالكامل', en: 'Fully credited', tone: 'risk' },
  part_credited: { ar: 'مرتجعة جزئياً', en: 'Part credited', tone: 'warn' },
  credit_note: { ar: 'إشعار دائن', en: 'Credit note', tone: 'info' },
}

type Credited = Pick<ListedInvoice, 'kind' | 'status' | 'total' | 'credited'>

/** What can still be credited. */
export const creditableAmount = ({ kind, status, total, credited }: Credited): number =>
  kind === 'invoice' && status !== 'void' ? roundCents(Math.max(0, total - credited)) : 0

export function invoiceDisplayStatus(invoice: Credited): InvoiceStatus {
  if (invoice.kind === 'credit_note') return 'credit_note'
  if (invoice.status === 'void') return 'void'
  if (creditableAmount(invoice) === 0) return 'credited'
  if (invoice.status === 'issued') return 'unpaid'
  return invoice.credited > 0 ? 'part_credited' : 'paid'
}

/** Whether an invoice can be as if it had never been: nothing followed it, and its VAT hasn't been declared. */
export const canBeVoid = (invoice: Credited & Pick<ListedInvoice, 'issue_date' | 'vat'>, today: string): boolean =>
  invoiceDisplayStatus(invoice) === 'unpaid' &&
  invoice.credited === 0 &&
  (invoice.vat === 0 || periodRange('quarter', { today: invoice.issue_date }).to >= today)
