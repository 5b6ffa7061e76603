import { useState } from 'react'
import type { Appointment } from '../../foundation/backend/schema'
import { FieldLabel } from '../../foundation/forms/FieldLabel'
import { Form } from '../../foundation/forms/Form'
import { Modal } from '../../foundation/kit/Modal'
import { useLanguage } from '../../foundation/text/language'
import { SAR } from '../../foundation/text/numbers'
import { ChoiceSelect } from '../frame/ChoiceSelect'
import { moveAppointment } from './clinicSteps'
import { CLINIC_PAYMENT_METHODS, clinicText } from './texts'

interface VisitPaymentProps {
  visit: Appointment
  onPaid: (paid: Appointment | null) => void
  onClose: () => void
}

/** Ends a visit with its payment, which settles all of it. */
export function VisitPayment({ visit, onPaid, onClose }: VisitPaymentProps) {
  const { lang } = useLanguage()
  const [method, setMethod] = useState<keyof typeof CLINIC_PAYMENT_METHODS>('cash')
  async function pay() {
    const paid = await moveAppointment(visit, 'completed', method)
    onPaid(paid)
    return paid
  }
  return (
    <Modal open title={`${clinicText(lang, 'pay_title')} — ${visit.patient_name}`} onClose={onClose}>
      <Form
        id="ap-pay"
        saveTestId="ap-pay-confirm"
        saveLabel={clinicText(lang, 'complete')}
        recordName={visit.patient_name ?? ''}
        onSave={pay}
      >
        <p className="mb-4 text-lg">
          {clinicText(lang, 'total')}: <strong>{SAR(visit.total)}</strong>
        </p>
        <FieldLabel label={clinicText(lang, 'method')}>
          <ChoiceSelect data-testid="ap-method" choices={CLINIC_PAYMENT_METHODS} value={method} onChoose={setMethod} />
        </FieldLabel>
      </Form>
    </Modal>
  )
}
