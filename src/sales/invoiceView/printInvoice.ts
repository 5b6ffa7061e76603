import type { CompanySettings, InvoiceNote, SalesInvoice } from '../../foundation/backend/schema'
import { openPrintWindow } from '../../foundation/paper/printWindow'
import { invoiceDocHtml } from '../../foundation/tax/invoiceDocument'
import { chosenLayout, layoutsFor, type PrintLayout } from '../../foundation/tax/printLayouts'
import type { Lang, Translate } from '../../foundation/text/language'
import { invoiceDetails } from './invoiceDetails'

interface Printing {
  settings: Partial<CompanySettings> | null
  /** All notes of the company; the paper names the invoice's own. */
  notes: InvoiceNote[]
  t: Translate
  lang: Lang
}

/** Prints an invoice, in the layout that this device has chosen unless another one is given. */
export function printInvoice(
  invoice: SalesInvoice,
  { settings, notes, t, lang }: Printing,
  layout?: PrintLayout,
): void {
  const { simplified, title, issuedAt, qrHtml, inBooks } = invoiceDetails(invoice, settings)
  const html = invoiceDocHtml(layout ?? chosenLayout('invoice', layoutsFor('invoice', { simplified })), {
    ...{ invoice, settings, notes, t, lang, qrHtml },
    typeLabel: t(title),
    issuedAtText: issuedAt,
    fxEquivText: inBooks,
  })
  openPrintWindow(html, { width: 850, height: 1100 }, 350)
}
