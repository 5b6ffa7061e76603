import { tenantContext } from '../../foundation/backend/tenantContext'
import { todayISO } from '../../foundation/text/dates'

type Numbered = { number?: string | null }

/**
 * A new note's number, or null where the server numbers documents. The clock's last digits come round every 28 hours,
 * so the caller hands in the notes whose numbers are taken.
 */
export function noteNumber(type: string, taken: readonly Numbered[] = []): string | null {
  if (tenantContext.get().numbering === true) return null
  const numbers = new Set(taken.map(note => note.number))
  const prefix = type === 'credit' ? 'CN' : 'DN'
  for (let clock = Date.now(); ; clock++) {
    const number = `${prefix}-${String(clock).slice(-8)}`
    if (!numbers.has(number)) return number
  }
}

/** The authority wants to know why an invoice was corrected. */
export const SHORTEST_NOTE_REASON = 5
export const isNoteReason = (text: string): boolean => text.trim().length >= SHORTEST_NOTE_REASON

interface CancelledInvoice<Items, DiscountType> {
  items: Items
  discount_type: DiscountType
  discount_value: number | null
  subtotal: number | null
  vat_total: number | null
  total: number
}

/** The credit note that takes back a whole invoice. */
export const cancelNoteFor = <Items, DiscountType>(
  invoice: CancelledInvoice<Items, DiscountType>,
  reason: string,
  date = todayISO(),
  taken: readonly Numbered[] = [],
) => ({
  type: 'credit' as const,
  date,
  number: noteNumber('credit', taken),
  reason: `إلغاء الفاتورة: ${reason.trim()}`,
  items: invoice.items,
  // Without the invoice's discount the lines on the printed note would come to more than its total.
  discount_type: invoice.discount_type,
  discount_value: invoice.discount_value,
  subtotal: invoice.subtotal,
  vat: invoice.vat_total,
  total: invoice.total,
})
