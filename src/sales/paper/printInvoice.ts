import type { CompanySettings, InvoiceNote, SalesInvoice } from '../../foundation/backend/schema'
import { openPrintWindow } from '../../foundation/paper/printWindow'
import { chosenLayout, layoutsFor, type PrintLayout } from '../../foundation/tax/printLayouts'
import type { Lang } from '../../foundation/text/language'
import { invoiceDetails } from '../invoiceView/invoiceDetails'
import { invoiceDocHtml } from './invoiceDocument'

interface Printing {
  settings: Partial<CompanySettings> | null
  /** All notes of the company; the paper names the invoice's own. */
  notes: InvoiceNote[]
  lang: Lang
}

/** Prints an invoice, in the layout that this device has chosen unless another one is given. */
export function printInvoice(invoice: SalesInvoice, { settings, notes, lang }: Printing, layout?: PrintLayout): void {
  const { kind, issuedAt, qrHtml } = invoiceDetails(invoice, settings)
  const layouts = layoutsFor('invoice', { simplified: kind === 'simplified' })
  const html = invoiceDocHtml(layout ?? chosenLayout('invoice', layouts), {
    invoice,
    settings,
    notes,
    lang,
    qrHtml,
    issuedAtText: issuedAt,
  })
  openPrintWindow(html, { width: 850, height: 1100 }, 350)
}
