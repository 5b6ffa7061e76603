import type { ReactNode } from 'react'
import type { TakeStep } from '../../foundation/backend/lostAnswers'
import { RowConfirmButton } from '../../foundation/forms/RowConfirmButton'
import { useLanguage } from '../../foundation/text/language'
import { apart, ltr } from '../../foundation/text/ltr'
import { SAR } from '../../foundation/text/numbers'
import { callEcomRpc } from '../callEcomRpc'
import { ecomRefusal } from '../refusals'
import { ECOM_PAYMENT_METHODS } from '../statuses'
import { forgetRefunds } from './refundKey'
import type { OrderMoves } from './storeOrders'
import { useOrderText } from './texts'

interface OrderPaymentsProps {
  moves: OrderMoves
  canTakeBack: boolean
  take: TakeStep
}

/** What the buyer paid and got back. What was recorded by mistake is taken back whole. */
export function OrderPayments({ moves: { payments, refunds }, canTakeBack, take }: OrderPaymentsProps) {
  const { lang } = useLanguage()
  const text = useOrderText()

  async function takeBackRefund(p_id: string, p_force: boolean) {
    const answer = await take(
      callEcomRpc('ecom_take_back_refund', { p_id, p_force }, undefined, ({ error, code }) =>
        error === 'below_zero' ? { asks: ecomRefusal(lang, error, code) } : null,
      ),
    )
    if (answer && 'ok' in answer) forgetRefunds()
    return answer
  }

  return (
    <>
      <Moves
        title={text('payments')}
        rows={payments.map(({ id, reference, amount, method }) => ({
          id,
          amount,
          testId: `eco-paid-${reference}`,
          about: `${ECOM_PAYMENT_METHODS[method][lang]} · ${ltr(reference)}`,
          action: canTakeBack && (
            <RowConfirmButton
              testId={`eco-unpay-${reference}`}
              label={text('take_back')}
              question={text('take_back_note')}
              onConfirm={() => take(callEcomRpc('ecom_take_back_payment', { p_id: id }))}
            />
          ),
        }))}
      />
      <Moves
        title={text('refunds')}
        rows={refunds.map(({ id, date, amount, reason, credit_note_id, restock }) => ({
          id,
          amount,
          testId: `eco-refunded-${amount}`,
          about: `${ltr(date)} · ${apart(reason)}`,
          action: canTakeBack && (
            <RowConfirmButton
              testId={`eco-unrefund-${amount}`}
              label={text('take_back_refund')}
              question={[
                text('take_back_refund_note'),
                credit_note_id && text('take_back_credit'),
                restock && text('take_back_goods'),
              ]
                .filter(Boolean)
                .join(' ')}
              onConfirm={knowing => takeBackRefund(id, knowing)}
            />
          ),
        }))}
      />
    </>
  )
}

interface Move {
  id: string
  testId: string
  amount: number
  about: string
  action: ReactNode
}

function Moves({ title, rows }: { title: string; rows: Move[] }) {
  return (
    rows.length > 0 && (
      <section aria-label={title}>
        <h3 className="font-semibold text-slate-900 text-sm">{title}</h3>
        <ul className="divide-y divide-slate-100">
          {rows.map(({ id, testId, amount, about, action }) => (
            <li
              key={id}
              data-testid={testId}
              className="flex flex-wrap items-start justify-between gap-x-4 gap-y-2 py-2 text-slate-700 text-sm"
            >
              <span className="py-1">
                <span className="font-medium text-slate-900">{SAR(amount)}</span> · {about}
              </span>
              {action}
            </li>
          ))}
        </ul>
      </section>
    )
  )
}
