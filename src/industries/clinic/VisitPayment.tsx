import { useState } from 'react'
import type { Appointment } from '../../foundation/backend/schema'
import { ChoiceSelect } from '../../foundation/forms/ChoiceSelect'
import { FieldLabel } from '../../foundation/forms/FieldLabel'
import { Form } from '../../foundation/forms/Form'
import { Modal } from '../../foundation/kit/dialogs/Modal'
import { ON_THE_SPOT } from '../../foundation/tax/paymentMethods'
import { useLanguage } from '../../foundation/text/language'
import { SAR } from '../../foundation/text/numbers'
import { clinicText } from './texts'

interface VisitPaymentProps {
  visit: Appointment
  /** Null tells that it wasn't paid, which the user knows by then. */
  onPay: (method: keyof typeof ON_THE_SPOT) => Promise<unknown>
  onClose: () => void
}

/** Ends a visit with its payment, which settles all of it. */
export function VisitPayment({ visit, onPay, onClose }: VisitPaymentProps) {
  const { lang } = useLanguage()
  const [method, setMethod] = useState<keyof typeof ON_THE_SPOT>('cash')
  return (
    <Modal open title={`${clinicText(lang, 'pay_title')} — ${visit.patient_name}`} onClose={onClose}>
      <Form
        id="ap-pay"
        saveTestId="ap-pay-confirm"
        saveLabel={clinicText(lang, 'complete')}
        recordName={visit.patient_name ?? ''}
        onSave={() => onPay(method)}
      >
        <p className="mb-4 text-lg">
          {clinicText(lang, 'total')}: <strong>{SAR(visit.total)}</strong>
        </p>
        <FieldLabel label={clinicText(lang, 'method')}>
          <ChoiceSelect data-testid="ap-method" choices={ON_THE_SPOT} value={method} onChoose={setMethod} />
        </FieldLabel>
      </Form>
    </Modal>
  )
}
