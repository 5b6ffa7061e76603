import type { SalesInvoice } from '../../foundation/backend/schema'
import { type InvoiceLine, lineVatRate, newInvoiceLine, vatCategory } from '../../foundation/tax/invoiceMaths'

/** An empty line of a debit note. It is taxed as its invoice is; where that has several rates, at the highest. */
export function newCharge({ items }: Pick<SalesInvoice, 'items'>): InvoiceLine {
  const [taxed] = items.toSorted((a, b) => lineVatRate(b) - lineVatRate(a))
  return { ...newInvoiceLine(), ...(taxed && { vat_category: vatCategory(taxed), tax_rate: lineVatRate(taxed) }) }
}
