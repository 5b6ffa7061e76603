import { useState } from 'react'
import { AmountInput } from '../../foundation/kit/AmountInput'
import { FieldLabel } from '../../foundation/kit/FieldLabel'
import { Form } from '../../foundation/kit/Form'
import { Modal } from '../../foundation/kit/Modal'
import { Notice } from '../../foundation/kit/Notice'
import { inputCls } from '../../foundation/kit/theme'
import { useLanguage } from '../../foundation/text/language'
import { SAR } from '../../foundation/text/numbers'
import type { PosCartLine } from '../offlineOutbox/cart'
import { MIN_REASON_LENGTH } from '../pieces/texts'
import { paymentText } from './texts'

export interface PriceOverride {
  price: number
  reason: string
}

interface PriceOverrideDialogProps {
  line: PosCartLine
  busy: boolean
  /** Closes the dialog itself, once the reason is in the audit log. */
  onApply: (override: PriceOverride) => unknown
  onClose: () => void
}

/** Why a price can't be changed like this, if anything. */
function overrideFault(line: PosCartLine, price: string, reason: string) {
  if (price === '' || !(Number(price) >= 0)) return 'price_wrong'
  if (Number(price) === line.unit_price) return 'price_same'
  return reason.trim().length < MIN_REASON_LENGTH ? 'reason_missing' : undefined
}

/** Another price for one line of the cart, with its reason. */
export function PriceOverrideDialog({ line, busy, onApply, onClose }: PriceOverrideDialogProps) {
  const { lang } = useLanguage()
  const [price, setPrice] = useState(String(line.unit_price))
  const [reason, setReason] = useState('')
  const fault = overrideFault(line, price, reason)

  async function apply() {
    await onApply({ price: Number(price), reason: reason.trim() })
    return false
  }

  return (
    <Modal open title={paymentText(lang, 'override')} onClose={onClose}>
      <div data-testid="price-modal">
        <p dir="auto" className="font-bold text-slate-900">
          {line.description}
        </p>
        <p className="mb-4 text-slate-600 text-sm">
          {paymentText(lang, 'current_price')}: {SAR(line.unit_price)}
        </p>
        <Form
          id="price"
          className="[&_button]:min-h-12"
          recordName={null}
          onSave={apply}
          saveLabel={paymentText(lang, 'apply')}
          saveTestId="price-apply"
          incomplete={busy || fault !== undefined}
        >
          <FieldLabel label={paymentText(lang, 'new_price')}>
            <AmountInput
              data-testid="price-new"
              autoFocus
              signed
              value={price}
              onText={setPrice}
              className={`${inputCls} min-h-14 text-3xl! font-semibold`}
            />
          </FieldLabel>
          <FieldLabel label={paymentText(lang, 'reason')}>
            <input
              data-testid="price-reason"
              value={reason}
              onChange={({ target }) => setReason(target.value)}
              className={`${inputCls} min-h-11`}
            />
          </FieldLabel>
          {fault && (
            <Notice tone="warn" role="status">
              {paymentText(lang, fault)}
            </Notice>
          )}
        </Form>
      </div>
    </Modal>
  )
}
