/*
 * Lays out the sums behind a refusal for the credit limit and offers the way past it. The
 * customer's credit figures are read by name and id, joined with the quote's total in
 * creditLimitCheck, and listed. Below them stands either a form that asks for a reason or a
 * notice, depending on canOverride. Nothing is stored here: the reason goes to onAccept, which
 * does the move.
 */
import type { Quotation } from '../../foundation/backend/schema'
import { useFigures } from '../../foundation/backend/useFigures'
import { Notice } from '../../foundation/kit/notices/Notice'
import { creditLimitCheck } from '../../foundation/records/creditLimit'
import { DecisionForm } from '../../foundation/records/DecisionForm'
import { useLanguage } from '../../foundation/text/language'
import { num } from '../../foundation/text/numbers'
import { FigureList } from '../customer360/FigureList'

/**
 * Passed to DecisionForm as the shortest reason it takes. The reason must not be empty, since
 * moveQuote treats an empty one as none given and would answer over_limit again.
 */
const SHORTEST_REASON = 5

interface CreditExceptionProps {
  quote: Quotation
  canOverride: boolean
  /** False when it wasn't accepted. */
  onAccept: (reason: string) => Promise<boolean>
}

/** Tells why a quote can't be accepted, and lets an administrator accept it all the same. */
export function CreditException({ quote, canOverride, onAccept }: CreditExceptionProps) {
  const { t } = useLanguage()
  const { figures } = useFigures('customer_credit', { p_customer: quote.customer_name, p_id: quote.customer_id })
  // The total comes after the spread, so the quote's own total counts whatever the figures hold.
  // Until the figures are read the spread adds nothing.
  const { limit, outstanding, amount, over } = creditLimitCheck({
    ...figures,
    limit: figures?.limit,
    amount: quote.total,
  })

  return (
    <div data-testid="credit-blocked" className="grid gap-4">
      <p className="text-slate-700 text-sm leading-6">{t('cr_blocked_body')}</p>
      {figures && (
        <FigureList
          figures={[
            { label: t('cr_limit'), value: num(limit), testId: 'credit-limit' },
            { label: t('cr_outstanding'), value: outstanding, testId: 'credit-outstanding' },
            { label: t('qt_total'), value: amount, testId: 'credit-total' },
            { label: t('cr_over'), value: over, testId: 'credit-over', strong: true },
          ]}
        />
      )}
      {canOverride ? (
        <DecisionForm
          id="credit-override"
          decisions={[{ key: 'btn', label: t('cr_override_btn') }]}
          reasonLabel={t('cr_override_reason')}
          shortest={SHORTEST_REASON}
          recordName={quote.number}
          onDecide={onAccept}
        />
      ) : (
        <Notice tone="warn" testId="credit-need-gm">
          {t('cr_need_gm')}
        </Notice>
      )}
    </div>
  )
}
