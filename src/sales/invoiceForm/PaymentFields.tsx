import { CostCentreSelect } from '../../accounting/CostCentreSelect'
import { FieldLabel } from '../../foundation/forms/FieldLabel'
import { inputCls } from '../../foundation/kit/theme'
import { PaymentMethodFields } from '../../foundation/tax/PaymentMethodFields'
import { useLanguage } from '../../foundation/text/language'
import { DiscountInput } from '../../inventory/documentLines/DiscountInput'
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
      <PaymentMethodFields id="inv" document={invoice} change={change} />
    </div>
  )
}
