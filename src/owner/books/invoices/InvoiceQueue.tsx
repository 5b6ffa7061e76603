import { useState } from 'react'
import { supabase } from '../../../foundation/backend/client'
import { DashCard } from '../../../foundation/dashboard/DashCard'
import { StepButton } from '../../../foundation/forms/StepButton'
import { tellFailure } from '../../../foundation/forms/saveMessages'
import { compactBtnCls, secondaryBtnCls } from '../../../foundation/kit/theme'
import { showToast } from '../../../foundation/kit/toasts'
import { publisherStore } from '../../../foundation/reference/publisher'
import { fillCounts } from '../../../foundation/text/fillCounts'
import { useLanguage } from '../../../foundation/text/language'
import { formatInt, formatMoney } from '../../../foundation/text/numbers'
import { booksChanged, useBookFigures } from '../useBooks'
import { invoiceText } from './texts'

const EVERYTHING = {}

/** Issues the invoice of a payment, or the next ones of all; gives how many. */
const issue = (p_payment: string | null) =>
  supabase.rpc('platform_invoice_payments', {
    p_payment,
    p_publisher: publisherStore.get().currentPublisherInfo,
  })

/** Payments that came in and still need a tax invoice; nothing where there are none. */
export function InvoiceQueue() {
  const { lang } = useLanguage()
  const [busy, setBusy] = useState(false)
  const { figures } = useBookFigures('platform_invoice_queue', EVERYTHING)
  if (!figures?.count) return null

  async function issueOne(payment: string) {
    setBusy(true)
    const { error } = await issue(payment)
    setBusy(false)
    if (error) tellFailure(error)
    else showToast(invoiceText(lang, 'issued_one'), 'success')
    booksChanged()
  }

  /** The oldest first, some hundreds at a time; those issued before a failure stay. */
  async function issueAll() {
    setBusy(true)
    let issued = 0
    for (;;) {
      const { data, error } = await issue(null)
      if (error) tellFailure(error)
      if (!data) break
      issued += data
      booksChanged()
    }
    setBusy(false)
    showToast(fillCounts(invoiceText(lang, 'issued_many'), { n: formatInt(issued) }), 'success')
    booksChanged()
  }

  return (
    <DashCard
      testId="acc-queue"
      title={fillCounts(invoiceText(lang, 'queue'), { n: formatInt(figures.count) })}
      action={
        <StepButton testId="queue-issue-all" disabled={busy} onStep={issueAll} look={secondaryBtnCls}>
          {invoiceText(lang, 'issue_all')}
        </StepButton>
      }
    >
      <p className="text-slate-600 text-sm leading-6">{invoiceText(lang, 'queue_hint')}</p>
      <ul className="mt-1 grid gap-x-6 lg:grid-cols-2">
        {figures.payments.map(({ id, date, tenant_email, amount }) => (
          <li
            key={id}
            data-testid={`queue-${id}`}
            className="flex min-w-0 items-center gap-3 border-slate-100 border-t py-1.5 text-sm"
          >
            <bdi dir="ltr" className="shrink-0 text-slate-600">
              {date}
            </bdi>
            <bdi dir="ltr" className="min-w-0 grow truncate">
              {tenant_email ?? '—'}
            </bdi>
            <span className="shrink-0 font-medium">{formatMoney(amount)}</span>
            <StepButton
              testId={`queue-issue-${id}`}
              disabled={busy}
              onStep={() => issueOne(id)}
              look={`${secondaryBtnCls} ${compactBtnCls} shrink-0`}
            >
              {invoiceText(lang, 'issue')}
            </StepButton>
          </li>
        ))}
      </ul>
    </DashCard>
  )
}
