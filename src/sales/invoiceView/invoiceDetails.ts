import type { CompanySettings, SalesInvoice } from '../../foundation/backend/schema'
import { functionalAmountOf } from '../../foundation/tax/currency'
import { documentCurrency } from '../../foundation/tax/documentParts'
import { issueTime } from '../../foundation/tax/issueTime'
import { qrSvg } from '../../foundation/tax/qrSvg'
import { invoiceKind } from '../../foundation/tax/taxDataIssues'
import { zatcaQrValue } from '../../foundation/tax/zatcaQr'
import { riyadhTimestamp } from '../../foundation/text/dates'
import type { TextKey } from '../../foundation/text/dictionary'
import { formatMoney } from '../../foundation/text/numbers'

/** What an invoice shows beside its own fields, on the screen as on paper. */
export function invoiceDetails(invoice: SalesInvoice, settings: Partial<CompanySettings> | null) {
  const currency = documentCurrency(invoice.currency_code)
  const bookCurrency = documentCurrency(invoice.functional_currency_code)
  const simplified = invoiceKind(invoice) === 'simplified'
  const issued = issueTime(invoice)
  const code = zatcaQrValue({
    sellerName: settings?.company_name,
    vatNumber: settings?.tax_number,
    timestamp: issued.toISOString(),
    total: invoice.total,
    vatTotal: invoice.vat_total,
  })
  const title: TextKey = simplified ? 'simplified_tax_invoice_title' : 'tax_invoice_title'
  return {
    currency,
    simplified,
    title,
    issuedAt: riyadhTimestamp(issued),
    qrHtml: code && qrSvg(code, 90),
    /** What a foreign invoice counts in the books. */
    inBooks: currency === bookCurrency ? '' : formatMoney(functionalAmountOf(invoice), bookCurrency),
  }
}

export type InvoiceDetails = ReturnType<typeof invoiceDetails>
