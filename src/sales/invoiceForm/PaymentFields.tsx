import { CostCentreSelect } from '../../accounting/CostCentreSelect'
import { FieldLabel } from '../../foundation/kit/FieldLabel'
import { DateInput } from '../../foundation/kit/fields'
import { inputCls } from '../../foundation/kit/theme'
import { useLanguage } from '../../foundation/text/language'
import { DiscountInput } from '../../inventory/documentLines/DiscountInput'
import { asPaymentMethod, PAYMENT_METHODS } from '../paymentMethods'
import { salesText } from '../texts'
import { type InvoiceDraft, isDiscountAbove } from './draft'

interface PaymentFieldsProps {
  invoice: InvoiceDraft
  change: (changes: Partial<InvoiceDraft>) => void
  currency: string
  /** What the lines come to before the discount. */
  subtotal: number
}

/** What concerns the invoice as a whole: its discount, its cost centre and how it is paid. */
export function PaymentFields({ invoice, change, currency, subtotal }: PaymentFieldsProps) {
  const { t, lang } = useLanguage()
  return (
    <div className="grid gap-x-4 sm:grid-cols-2">
      <FieldLabel
        label={t('invoice_discount')}
        error={isDiscountAbove(invoice, subtotal) && salesText(lang, 'discount_above_lines')}
      >
        <DiscountInput
          name=""
          testId="inv"
          type={invoice.discount_type}
          value={invoice.discount_value}
          currency={currency}
          onChange={change}
          className={inputCls}
        />
      </FieldLabel>
      <FieldLabel label={t('cost_center')}>
        <CostCentreSelect
          name="cost_center_id"
          data-testid="inv-cost-center"
          value={invoice.cost_center_id}
          onChange={cost_center_id => change({ cost_center_id })}
        />
      </FieldLabel>
      <FieldLabel label={t('payment_method')}>
        <select
          name="payment_method"
          data-testid="inv-payment"
          value={invoice.payment_method}
          onChange={({ target }) => change({ payment_method: asPaymentMethod(target.value) ?? 'cash' })}
          className={inputCls}
        >
          {PAYMENT_METHODS.map(method => (
            <option key={method} value={method}>
              {t(method)}
            </option>
          ))}
        </select>
      </FieldLabel>
      {invoice.payment_method === 'credit' ? (
        <FieldLabel
          label={t('due_date')}
          error={invoice.due_date && invoice.due_date < invoice.date && salesText(lang, 'due_before_date')}
        >
          <DateInput
            name="due_date"
            data-testid="inv-due-date"
            required
            value={invoice.due_date}
            onChange={({ target }) => change({ due_date: target.value })}
          />
        </FieldLabel>
      ) : (
        <FieldLabel label={t(invoice.payment_method === 'bank' ? 'bank_ref' : 'cash_ref')}>
          <input
            name="payment_ref"
            data-testid="inv-payment-ref"
            value={invoice.payment_ref}
            onChange={({ target }) => change({ payment_ref: target.value })}
            className={inputCls}
          />
        </FieldLabel>
      )}
    </div>
  )
}
