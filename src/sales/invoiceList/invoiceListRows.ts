import type { InvoiceNote, SalesInvoice } from '../../foundation/backend/schema'
import type { InvoicePageRow } from '../../foundation/reference/invoicePaging'
import { functionalAmountOf } from '../../foundation/tax/currency'
import { asInvoiceMethod, shownPaymentRef } from '../../foundation/tax/paymentMethods'
import type { Translate } from '../../foundation/text/language'
import { num, roundCents, textOf } from '../../foundation/text/numbers'
import { invoiceStatusFromNotes, noteInRiyals } from '../invoiceNote/invoiceNotes'

/** An invoice as the list shows it: its amounts are in riyals. */
export interface InvoiceListRow extends SalesInvoice {
  pay: string
  vat: number
  net: number
  /** What is left with its notes. */
  after: number
  noteCount: number
  _muted: boolean
}

/** What follows from an invoice's notes and currency. */
interface InvoiceFigures {
  status: string
  total: number
  vat: number
  noteCount: number
  /** Its debit notes less its credit notes. */
  adjustment: number
}

/** How an invoice is paid, and by which reference or until when, where that is known. */
export function paymentParts({ payment_method, payment_ref, due_date }: SalesInvoice, t: Translate): string[] {
  const method = asInvoiceMethod(payment_method)
  if (!method) return []
  const ref = shownPaymentRef(payment_ref)
  const detail = method === 'credit' ? due_date && `(${due_date})` : ref && `#${ref}`
  return detail ? [t(method), detail] : [t(method)]
}

function listRow(invoice: SalesInvoice, figures: InvoiceFigures, t: Translate): InvoiceListRow {
  const { status, total, vat, noteCount, adjustment } = figures
  return {
    ...invoice,
    status,
    date: textOf(invoice.date).slice(0, 10),
    pay: paymentParts(invoice, t).join(' '),
    total: roundCents(total),
    vat: roundCents(vat),
    net: roundCents(total - vat),
    after: roundCents(total + adjustment),
    noteCount,
    _muted: status === 'canceled',
  }
}

export const fromServerInvoiceRow = (row: InvoicePageRow, t: Translate): InvoiceListRow => {
  const { f_total, f_vat, note_count, debit_total, credit_total, ...invoice } = row
  const adjustment = num(debit_total) - num(credit_total)
  const figures = { total: num(f_total), vat: num(f_vat), noteCount: num(note_count), adjustment }
  return listRow(invoice, { status: row.status, ...figures }, t)
}

export type NotesByInvoice = ReadonlyMap<string, InvoiceNote[]>

export function notesByInvoice(notes: readonly InvoiceNote[]): NotesByInvoice {
  const byInvoice = new Map<string, InvoiceNote[]>()
  for (const note of notes) {
    const others = byInvoice.get(note.invoice_id)
    if (others) others.push(note)
    else byInvoice.set(note.invoice_id, [note])
  }
  return byInvoice
}

export const shownStatus = (invoice: SalesInvoice, notes: NotesByInvoice): string =>
  invoiceStatusFromNotes(invoice, notes.get(invoice.id))

/** The same row as `fromServerInvoiceRow` gives, worked out from the invoice and its notes. */
export function invoiceListRow(invoice: SalesInvoice, notes: NotesByInvoice, t: Translate): InvoiceListRow {
  const own = notes.get(invoice.id) ?? []
  const amounts = own.map(note => (note.type === 'debit' ? 1 : -1) * noteInRiyals(invoice, note))
  return listRow(
    invoice,
    {
      status: shownStatus(invoice, notes),
      total: functionalAmountOf(invoice),
      vat: functionalAmountOf(invoice, 'vat_total'),
      noteCount: own.length,
      adjustment: amounts.reduce((sum, amount) => sum + amount, 0),
    },
    t,
  )
}
