import { FieldLabel } from '../../foundation/forms/FieldLabel'
import { inputCls } from '../../foundation/kit/theme'
import { VAT_PERCENT } from '../../foundation/tax/vatRate'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import { useLanguage } from '../../foundation/text/language'
import { SAR } from '../../foundation/text/numbers'
import { splitExpenseVat } from '../expenses/expenseRules'
import { fixedAssetText } from './texts'

interface VatBesideProps {
  testId: string
  /** Without VAT. */
  amount: string
  /** In percent. */
  rate: number
  onChange: (rate: number) => void
  /** We receive it. */
  sold?: boolean
}

/** Asks which VAT comes on top of an amount. */
export function VatBeside({ testId, amount, rate, onChange, sold }: VatBesideProps) {
  const { lang } = useLanguage()
  const { total } = splitExpenseVat(amount, rate)
  return (
    <FieldLabel
      label={fixedAssetText(lang, 'vat')}
      hint={
        rate > 0 &&
        total > 0 &&
        fillTemplate(fixedAssetText(lang, sold ? 'with_vat_sold' : 'with_vat'), { v: SAR(total) })
      }
    >
      <select
        data-testid={testId}
        value={rate}
        onChange={({ target }) => onChange(Number(target.value))}
        className={inputCls}
      >
        <option value={0}>{fixedAssetText(lang, 'no_vat')}</option>
        <option value={VAT_PERCENT}>{VAT_PERCENT}%</option>
      </select>
    </FieldLabel>
  )
}
