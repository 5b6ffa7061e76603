// Edge functions load this file as it is, and their runtime wants the extension of every import.
import { num } from '../text/numbers.ts'

/** What these rules read of a credit or debit note. */
export interface NoteAmounts {
  invoice_id?: string | null
  type?: string | null
  total?: number | string | null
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

/** An invoice is returned with its first credit note, and canceled once they reach its total. */
export function invoiceStatusFromNotes(
  invoice: NotedInvoice,
  notes: readonly NoteAmounts[] | null | undefined,
): string {
  const { creditTotal } = invoiceNotesSummary(invoice.id, notes)
  if (creditTotal <= 0) return invoice.status || 'active'
  // A halala may be missing, and the computer's 2.02 less 0.01 is a trace more than 2.01.
  return creditTotal >= num(invoice.total) - 0.010001 ? 'canceled' : 'returned'
}

export const canCancelInvoice = (
  invoice: NotedInvoice | null | undefined,
  notes: readonly NoteAmounts[] | null | undefined,
): boolean => !!invoice && invoice.status !== 'canceled' && invoiceNotesSummary(invoice.id, notes).creditTotal === 0
