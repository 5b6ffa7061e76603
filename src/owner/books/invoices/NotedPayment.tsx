import { Notice } from '../../../foundation/kit/notices/Notice'
import { compactBtnCls, secondaryBtnCls } from '../../../foundation/kit/theme'
import { addDays } from '../../../foundation/text/dates'
import { fillTemplate } from '../../../foundation/text/fillTemplate'
import { useLanguage } from '../../../foundation/text/language'
import { ltr } from '../../../foundation/text/ltr'
import { useLatestRows } from '../../ledger/useLatestRows'
import type { ListedInvoice } from '../jsonColumns'
import { invoiceText } from './texts'

interface NotedPaymentProps {
  invoice: Partial<Pick<ListedInvoice, 'customer_email' | 'issue_date'>>
  rest: number
  reference: string
  date: string
  onDate: (date: string) => void
}

/** Asks whether a payment is one that the ledger has without an invoice. On another day than there it would count twice. */
export function NotedPayment({ invoice, rest, reference, date, onDate }: NotedPaymentProps) {
  const { lang } = useLanguage()
  const { rows } = useLatestRows('platform_revenue')
  const ours = reference.trim().toLowerCase()
  // Long before the invoice it was for something else: customers pay the same every month.
  const since = invoice.issue_date ? addDays(-14, new Date(invoice.issue_date)) : ''
  const free = (rows ?? []).filter(({ invoice_net, source, amount, tenant_email, reference, date }) => {
    const theirs = reference?.trim().toLowerCase() ?? ''
    return (
      invoice_net === null &&
      source === 'manual' &&
      amount === rest &&
      tenant_email === invoice.customer_email?.toLowerCase() &&
      date >= since &&
      // Another reference tells of another payment.
      (ours.includes(theirs) || theirs.includes(ours))
    )
  })
  const noted = free.at(-1)
  if (!noted || free.some(payment => payment.date === date)) return null
  return (
    <Notice
      tone="warn"
      testId="pf-noted"
      className="mb-4"
      action={
        <button
          type="button"
          data-testid="pf-is-noted"
          className={`${secondaryBtnCls} ${compactBtnCls} shrink-0`}
          onClick={({ currentTarget }) => {
            onDate(noted.date)
            // This button leaves with its question.
            currentTarget.form?.querySelector('input')?.focus()
          }}
        >
          {invoiceText(lang, 'is_noted')}
        </button>
      }
    >
      {fillTemplate(invoiceText(lang, 'noted'), { date: ltr(noted.date) })}
    </Notice>
  )
}
