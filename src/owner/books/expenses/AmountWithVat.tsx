import { roundCents } from '../../../foundation/charts/series'
import { AmountInput } from '../../../foundation/forms/AmountInput'
import { FieldLabel } from '../../../foundation/forms/FieldLabel'
import { compactBtnCls, secondaryBtnCls } from '../../../foundation/kit/theme'
import { fillTemplate } from '../../../foundation/text/fillTemplate'
import { useLanguage } from '../../../foundation/text/language'
import { num } from '../../../foundation/text/numbers'
import { useOperatorSettings } from '../../settings/useOperatorSettings'
import { useVatEffective } from '../useBooks'
import { expenseText } from './texts'

interface Amounts {
  amount: string
  vat: string
}

/** Whether the two go together: something was paid, and no more VAT than that. */
export const isSpent = ({ amount, vat }: Amounts): boolean => num(amount) > 0 && num(vat) <= num(amount)

interface AmountWithVatProps extends Amounts {
  id: string
  label: string
  /** The day whose rate counts. */
  date: string
  onChange: (changes: Partial<Amounts>) => void
}

/** What was paid, and the VAT within, which can be worked out. */
export function AmountWithVat({ id, label, date, amount, vat, onChange }: AmountWithVatProps) {
  const { lang } = useLanguage()
  const { settings } = useOperatorSettings()
  const percent = settings.vat_percent ?? 15
  const inForce = date >= useVatEffective() ? percent : 0
  const vatWithin = roundCents(num(amount) - roundCents(num(amount) / (1 + inForce / 100)))
  return (
    <>
      <FieldLabel label={label}>
        <AmountInput required data-testid={`${id}-amount`} value={amount} onText={amount => onChange({ amount })} />
      </FieldLabel>
      <FieldLabel label={expenseText(lang, 'vat_inside')}>
        <AmountInput data-testid={`${id}-vat`} value={vat} onText={vat => onChange({ vat })} />
      </FieldLabel>
      <button
        type="button"
        data-testid={`${id}-autovat`}
        onClick={() => onChange({ vat: String(vatWithin) })}
        className={`${secondaryBtnCls} ${compactBtnCls} -mt-2 mb-4`}
      >
        {fillTemplate(expenseText(lang, 'auto_vat'), { p: String(percent) })}
      </button>
    </>
  )
}
