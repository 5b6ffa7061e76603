import { CANCELLED_F } from '../records/cancelled'
import type { StatusTable } from '../records/statuses'

export type InvoiceStatus = 'active' | 'canceled' | 'returned'

/** How an invoice stands with its notes. */
export const INVOICE_STATUSES: StatusTable<InvoiceStatus> = {
  active: { ar: 'مفعّل', en: 'Active', tone: 'good' },
  canceled: CANCELLED_F,
  returned: { ar: 'مرتجع', en: 'Returned', tone: 'warn' },
}

export const asInvoiceStatus = (status: string | null): InvoiceStatus =>
  status === 'canceled' || status === 'returned' ? status : 'active'
