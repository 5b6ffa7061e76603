import { useState } from 'react'
import { AmountInput } from '../../foundation/forms/AmountInput'
import { FieldLabel } from '../../foundation/forms/FieldLabel'
import { Form } from '../../foundation/forms/Form'
import { Modal } from '../../foundation/kit/dialogs/Modal'
import { Notice } from '../../foundation/kit/notices/Notice'
import { inputCls } from '../../foundation/kit/theme'
import { fromHalalas, toHalalas } from '../../foundation/tax/invoiceMaths'
import { useLanguage } from '../../foundation/text/language'
import { SAR } from '../../foundation/text/numbers'
import { settlePayment } from '../offlineOutbox/cart'
import type { ConfirmedPayment } from '../offlineOutbox/checkout'
import { tillText } from './texts'

interface TillPaymentProps {
  total: number
  /** The register wants the reference of every card payment. */
  requireCardRef: boolean
  /** False when the sale couldn't be stored. */
  onConfirm: (payment: ConfirmedPayment) => Promise<boolean>
  onClose: () => void
}

const amountCls = `${inputCls} min-h-14 font-semibold text-2xl!`

/** Takes the payment of the cart. It opens as paid exactly in cash. */
export function TillPayment({ total, requireCardRef, onConfirm, onClose }: TillPaymentProps) {
  const { lang } = useLanguage()
  const [card, setCard] = useState('')
  const [typedCash, setCash] = useState<string | null>(null)
  const [reference, setReference] = useState('')
  const [fault, setFault] = useState<Parameters<typeof tillText>[1] | null>(null)
  // Until somebody types what was handed over, it is what the card leaves: else the change would be what the card paid.
  const cash = typedCash ?? fromHalalas(Math.max(0, toHalalas(total) - toHalalas(card))).toFixed(2)
  const settlement = settlePayment({ total, cash, card })

  async function confirm() {
    const cardRef = reference.trim()
    if (!settlement.ok) setFault(settlement.error === 'short' ? 'short' : 'invalid')
    else if (requireCardRef && settlement.cardBooked > 0 && !cardRef) setFault('card_ref_required')
    else if (await onConfirm({ ...settlement, cardRef })) return true
    else setFault('not_stored')
    return false
  }

  return (
    <Modal
      open
      title={
        <>
          {tillText(lang, 'payment')} — <span className="whitespace-nowrap text-3xl">{SAR(total)}</span>
        </>
      }
      onClose={onClose}
    >
      <div data-testid="till-pay-box">
        <Form
          id="till-payment"
          saveTestId="till-confirm"
          saveLabel={tillText(lang, 'confirm')}
          cancelLabel={tillText(lang, 'cancel')}
          // The receipt says so.
          recordName={null}
          onCancel={onClose}
          onSave={confirm}
          onChange={() => setFault(null)}
          className="[&_button]:min-h-12"
        >
          <FieldLabel label={tillText(lang, 'cash')}>
            <AmountInput data-testid="till-cash" autoFocus value={cash} onText={setCash} className={amountCls} />
          </FieldLabel>
          <div className="grid grid-cols-2 gap-x-4">
            <FieldLabel label={tillText(lang, 'card')}>
              <AmountInput data-testid="till-card" value={card} onText={setCard} className={amountCls} />
            </FieldLabel>
            <FieldLabel label={tillText(lang, 'card_ref')}>
              <input
                data-testid="till-ref"
                dir="ltr"
                maxLength={40}
                value={reference}
                onChange={({ target }) => setReference(target.value)}
                className={`${inputCls} min-h-14`}
              />
            </FieldLabel>
          </div>
          {fault ? (
            <Notice tone="risk" role="alert" testId="till-msg" className="font-semibold">
              {tillText(lang, fault)}
            </Notice>
          ) : (
            <p className="flex flex-wrap items-baseline justify-between gap-x-3 font-bold text-slate-900">
              {tillText(lang, 'change')}
              <span className="text-5xl text-emerald-800">{SAR(settlement.ok ? settlement.change : 0)}</span>
            </p>
          )}
        </Form>
      </div>
    </Modal>
  )
}
