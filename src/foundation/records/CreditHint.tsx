import { useFigures } from '../backend/useFigures'
import { useLanguage } from '../text/language'
import { roundCents, SAR } from '../text/numbers'
import { creditLimitCheck } from './creditLimit'

interface CreditHintProps {
  testId: string
  /** The id, or the name of somebody in no register. */
  customer: string
  /** What is about to be promised, in riyals. */
  amount: number
  /** For an invoice, which exceptions allow that were made for accepted quotes. */
  invoice?: boolean
}

/** Tells whether a customer's credit allows a sale, before it is promised. */
export function CreditHint({ testId, customer, amount, invoice = false }: CreditHintProps) {
  const { t } = useLanguage()
  const { figures } = useFigures('customer_credit', { p_customer: customer })
  if (!figures) return <p className="h-6" />

  const { limit, outstanding, granted } = figures
  const allowed = limit !== null && invoice ? Math.max(limit, outstanding + granted) : limit
  // The last invoice of an exception may pass its rest by a riyal.
  const isRest = invoice && granted > 0 && amount > granted && roundCents(amount - granted) <= 1
  const { ok, unlimited, available, over } = creditLimitCheck({
    limit: allowed,
    outstanding,
    amount: isRest ? granted : amount,
  })
  return (
    <p
      data-testid={testId}
      data-ok={ok}
      className={`text-sm leading-6 ${ok ? 'text-emerald-700' : 'font-medium text-amber-800'}`}
    >
      {/* A quote's form speaks of credit already. */}
      {invoice && limit !== null && `${t('cr_limit')}: ${SAR(limit)} · `}
      {unlimited ? t('cr_unlimited') : `${t('cr_available')}: ${SAR(available)}`}
      {!ok && ` — ${t('cr_over')}: ${SAR(over)}`}
    </p>
  )
}
