import { FieldLabel } from '../forms/FieldLabel'
import { DateInput } from '../forms/fields'
import { refusalText } from '../forms/refusalTexts'
import { inputCls } from '../kit/theme'
import { useLanguage } from '../text/language'
import { dueDateOf } from './dueDate'
import { asPaymentMethod, PAYMENT_METHODS, type PaymentMethod } from './paymentMethods'

interface Payment {
  payment_method: PaymentMethod
  /** Of money that was paid. */
  payment_ref: string
  /** Of money that is owed; empty while it follows the document's date. */
  due_date: string
}

interface PaymentMethodFieldsProps {
  /** Begins the test ids. */
  id: string
  document: Payment & { date: string }
  change: (changes: Partial<Payment>) => void
  methods?: readonly PaymentMethod[]
  /** What a method is called, where it isn't a customer who pays. */
  nameOf?: (method: PaymentMethod) => string
}

/** How a document is paid, and what is to be known of that: two fields for a form's grid. */
export function PaymentMethodFields(props: PaymentMethodFieldsProps) {
  const { t, lang } = useLanguage()
  const { id, document, change, methods = PAYMENT_METHODS, nameOf = t } = props
  const { payment_method: method, payment_ref, date } = document
  const due_date = dueDateOf(document)
  return (
    <>
      <FieldLabel label={t('payment_method')}>
        <select
          name="payment_method"
          data-testid={`${id}-payment`}
          value={method}
          onChange={({ target }) => change({ payment_method: asPaymentMethod(target.value) ?? 'cash' })}
          className={inputCls}
        >
          {methods.map(one => (
            <option key={one} value={one}>
              {nameOf(one)}
            </option>
          ))}
        </select>
      </FieldLabel>
      {method === 'credit' ? (
        <FieldLabel label={t('due_date')} error={due_date && due_date < date && refusalText(lang, 'due_before_date')}>
          <DateInput
            name="due_date"
            data-testid={`${id}-due-date`}
            required
            value={due_date}
            onChange={({ target }) => change({ due_date: target.value })}
          />
        </FieldLabel>
      ) : (
        <FieldLabel label={t(method === 'bank' ? 'bank_ref' : 'cash_ref')}>
          <input
            name="payment_ref"
            data-testid={`${id}-payment-ref`}
            value={payment_ref}
            onChange={({ target }) => change({ payment_ref: target.value })}
            className={inputCls}
          />
        </FieldLabel>
      )}
    </>
  )
}
