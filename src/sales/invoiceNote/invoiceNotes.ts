// Edge functions load this file as it is, and their runtime wants the extension of every import.

import { functionalAmountOf } from '../../foundation/tax/currency.ts'
import { num } from '../../foundation/text/numbers.ts'

/** What these rules read of a credit or debit note. */
export interface NoteAmounts {
  invoice_id?: string | null
  /** The debit note of the invoice that a credit note takes back; without one it is the invoice itself. */
  debit_note_id?: string | null
  type?: string | null
  total?: number | string | null
  total_functional?: number | null
  vat_total?: number | string | null
  vat_total_functional?: number | null
}

interface NotedInvoice {
  id: string
  status?: string | null
  total?: number | string | null
}

/** The notes of an invoice and what they change about its total. */
export function invoiceNotesSummary<Note extends NoteAmounts>(
  invoiceId: string,
  notes: readonly Note[] | null | undefined,
): { notes: Note[]; creditTotal: number; debitTotal: number; netAdjustment: number } {
  const own = (notes ?? []).filter(note => note.invoice_id === invoiceId)
  const sumOf = (type: string) => own.reduce((sum, note) => (note.type === type ? sum + num(note.total) : sum), 0)
  const creditTotal = sumOf('credit')
  const debitTotal = sumOf('debit')
  return { notes: own, creditTotal, debitTotal, netAdjustment: debitTotal - creditTotal }
}

/** What was credited on an invoice, or on one of its debit notes. */
export const creditsOf = <Note extends NoteAmounts>(id: string, notes: readonly Note[] | null | undefined): Note[] =>
  (notes ?? []).filter(note => note.type === 'credit' && (note.debit_note_id ?? note.invoice_id) === id)

const creditedTotal = (id: string, notes: readonly NoteAmounts[] | null | undefined): number =>
  creditsOf(id, notes).reduce((sum, note) => sum + num(note.total), 0)

/** An invoice is returned with its first credit note, and canceled once they reach its total. */
export function invoiceStatusFromNotes(
  invoice: NotedInvoice,
  notes: readonly NoteAmounts[] | null | undefined,
): string {
  const creditTotal = creditedTotal(invoice.id, notes)
  if (creditTotal <= 0) return invoice.status || 'active'
  // A halala may be missing, and the computer's 2.02 less 0.01 is a trace more than 2.01.
  return creditTotal >= num(invoice.total) - 0.010001 ? 'canceled' : 'returned'
}

/** What a note comes to in riyals: it is in its invoice's currency, and counts at its rate. */
export const noteInRiyals = (invoice: object, note: NoteAmounts, field: 'total' | 'vat_total' = 'total'): number =>
  functionalAmountOf({ ...invoice, [field]: note[field], [`${field}_functional`]: note[`${field}_functional`] }, field)

/**
 * An invoice as figures count it, like app.counted_invoices: in riyals, with what its credit notes leave of it. One that
 * is credited whole stays canceled, and all others are active.
 */
export function countedInvoice<Invoice extends NotedInvoice>(invoice: Invoice, notes: readonly NoteAmounts[] = []) {
  const credits = creditsOf(invoice.id, notes)
  const left = (field: 'total' | 'vat_total') =>
    credits.reduce((sum, note) => sum - noteInRiyals(invoice, note, field), functionalAmountOf(invoice, field))
  return {
    ...invoice,
    status: invoiceStatusFromNotes(invoice, credits) === 'canceled' ? 'canceled' : 'active',
    total_functional: left('total'),
    vat_total_functional: left('vat_total'),
  }
}

export const canCancelInvoice = (
  invoice: NotedInvoice | null | undefined,
  notes: readonly NoteAmounts[] | null | undefined,
): boolean => !!invoice && invoice.status !== 'canceled' && creditedTotal(invoice.id, notes) === 0
