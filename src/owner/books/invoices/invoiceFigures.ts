import type { Lang } from '../../../foundation/text/language'
import { formatInt, formatMoney } from '../../../foundation/text/numbers'
import type { InvoiceTotals } from '../jsonColumns'
import { invoiceText } from './texts'

/** What all invoices came to, for the row above them. */
export const invoiceFigures = (totals: InvoiceTotals | null, lang: Lang) =>
  (['issued', 'vat', 'paid', 'unpaid', 'credited'] as const).map(key => ({
    testId: `kpi-${key}`,
    label: `${invoiceText(lang, `kpi_${key}`)}${key === 'unpaid' && totals ? ` (${formatInt(totals.unpaidCount)})` : ''}`,
    value: totals ? formatMoney(totals[key]) : '…',
  }))
