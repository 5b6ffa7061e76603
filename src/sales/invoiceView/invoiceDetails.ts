import type { CompanySettings, SalesInvoice } from '../../foundation/backend/schema'
import { functionalAmountOf } from '../../foundation/tax/currency'
import { documentCurrency, sellerOf } from '../../foundation/tax/documentParts'
import { qrSvg } from '../../foundation/tax/qrSvg'
import { invoiceKind } from '../../foundation/tax/taxDataIssues'
import { zatcaQrValue } from '../../foundation/tax/zatcaQr'
import { riyadhTimestamp } from '../../foundation/text/dates'
import { formatMoney } from '../../foundation/text/numbers'
import { issueTime } from '../issueTime'

/** What an invoice shows beside its own fields, on the screen as on paper. */
export function invoiceDetails(invoice: SalesInvoice, settings: Partial<CompanySettings> | null) {
  const currency = documentCurrency(invoice.currency_code)
  const bookCurrency = documentCurrency(invoice.functional_currency_code)
  const kind = invoiceKind(invoice)
  const seller = sellerOf(invoice, settings)
  const issued = issueTime(invoice)
  const code = zatcaQrValue({
    sellerName: seller.company_name,
    vatNumber: seller.tax_number,
    timestamp: issued.toISOString(),
    total: invoice.total,
    vatTotal: invoice.vat_total,
  })
  return {
    currency,
    kind,
    /** The company as the invoice names it. */
    seller,
    issuedAt: riyadhTimestamp(issued),
    qrHtml: code && qrSvg(code, 90),
    /** What a foreign invoice counts in the books. */
    inBooks: currency === bookCurrency ? '' : formatMoney(functionalAmountOf(invoice), bookCurrency),
  }
}

export type InvoiceDetails = ReturnType<typeof invoiceDetails>
