import type { CompanySettings, SalesInvoice } from '../../foundation/backend/schema'
import { useLanguage } from '../../foundation/text/language'
import { formatMoney } from '../../foundation/text/numbers'
import type { InvoiceDetails } from './invoiceDetails'

interface InvoiceSheetProps {
  invoice: SalesInvoice
  settings: CompanySettings | null
  details: InvoiceDetails
}

/** The tax invoice itself. */
export function InvoiceSheet({ invoice, details }: InvoiceSheetProps) {
  const { t } = useLanguage()
  return (
    <p>
      {t(details.title)} {invoice.number} {formatMoney(invoice.total, details.currency)}
    </p>
  )
}
