import type { EcomOrderPayment } from '../../foundation/backend/schema'
import { ConfirmButton } from '../../foundation/forms/ConfirmButton'
import { useLanguage } from '../../foundation/text/language'
import { ltr } from '../../foundation/text/ltr'
import { SAR } from '../../foundation/text/numbers'
import { callEcomRpc } from '../callEcomRpc'
import { ECOM_PAYMENT_METHODS } from '../statuses'
import { useOrderText } from './texts'

interface OrderPaymentsProps {
  payments: EcomOrderPayment[]
  canTakeBack: boolean
  take: <Answer>(step: Promise<Answer>) => Promise<Answer>
}

/** What the buyer paid. What was recorded by mistake is taken back whole. */
export function OrderPayments({ payments, canTakeBack, take }: OrderPaymentsProps) {
  const { lang } = useLanguage()
  const text = useOrderText()
  return (
    <section aria-label={text('payments')}>
      <h3 className="font-semibold text-slate-900 text-sm">{text('payments')}</h3>
      <ul className="divide-y divide-slate-100">
        {payments.map(({ id, reference, amount, method }) => (
          <li
            key={id}
            data-testid={`eco-paid-${reference}`}
            className="flex flex-wrap items-start justify-between gap-x-4 gap-y-2 py-2 text-slate-700 text-sm"
          >
            <span className="py-1">
              <span className="font-medium text-slate-900">{SAR(amount)}</span> · {ECOM_PAYMENT_METHODS[method][lang]} ·{' '}
              {ltr(reference)}
            </span>
            {canTakeBack && (
              <ConfirmButton
                atEnd
                testId={`eco-unpay-${reference}`}
                label={text('take_back')}
                question={text('take_back_note')}
                onConfirm={() => take(callEcomRpc('ecom_take_back_payment', { p_id: id }))}
              />
            )}
          </li>
        ))}
      </ul>
    </section>
  )
}
