import type { StatusTable } from '../records/statuses'

export type InvoiceStatus = 'active' | 'canceled' | 'returned'

/** How an invoice stands with its notes. */
export const INVOICE_STATUSES: StatusTable<InvoiceStatus> = {
  active: { ar: 'مفعّل', en: 'Active', tone: 'good' },
  canceled: { ar: 'ملغي', en: 'Canceled', tone: 'risk' },
  returned: { ar: 'مرتجع', en: 'Returned', tone: 'warn' },
}

export const asInvoiceStatus = (status: string | null): InvoiceStatus =>
  status === 'canceled' || status === 'returned' ? status : 'active'
