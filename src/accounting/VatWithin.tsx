import { FieldLabel } from '../foundation/forms/FieldLabel'
import { inputCls } from '../foundation/kit/theme'
import { VAT_PERCENT } from '../foundation/tax/vatRate'
import { useLanguage } from '../foundation/text/language'
import { expenseText } from './expenses/texts'

interface VatWithinProps {
  testId: string
  /** In percent. */
  rate: number
  onChange: (rate: number) => void
}

/** Asks whether an amount was paid with VAT, which the company recovers. */
export function VatWithin({ testId, rate, onChange }: VatWithinProps) {
  const { lang } = useLanguage()
  return (
    <FieldLabel label={expenseText(lang, 'vat_within')}>
      <select
        data-testid={testId}
        value={rate}
        onChange={({ target }) => onChange(Number(target.value))}
        className={inputCls}
      >
        <option value={0}>{expenseText(lang, 'none')}</option>
        <option value={VAT_PERCENT}>{VAT_PERCENT}%</option>
      </select>
    </FieldLabel>
  )
}
