import { type ReactNode, useMemo } from 'react'
import { FieldLabel } from '../../foundation/forms/FieldLabel'
import { SuggestInput } from '../../foundation/forms/SuggestInput'
import { inputCls } from '../../foundation/kit/theme'
import { peopleFinder } from '../../foundation/records/peopleFinder'
import { useRegister } from '../../foundation/records/useRegister'
import { categoryKey } from '../../foundation/reference/expenseCategories'
import { useLanguage } from '../../foundation/text/language'
import { ExpenseCategoryPicker } from './ExpenseCategoryPicker'
import { debtOf, TAXES_DUE } from './expenseCategories'
import { expenseText } from './texts'

interface ExpenseCategoryFieldProps {
  label: ReactNode
  /** The category's text. */
  value: string
  onChange: (category: string) => void
  grouped?: boolean
  testId: string
  className?: string
  /** Where the form has no other field for it: the supplier whose debt is paid. */
  vendor?: { value: string; onChange: (name: string) => void }
}

/** What money is spent on. Says which debts it pays before it is a cost, and asks which of the taxes it pays. */
export function ExpenseCategoryField(props: ExpenseCategoryFieldProps) {
  const { label, value, onChange, grouped, testId, className, vendor } = props
  const { t, lang } = useLanguage()
  const debt = debtOf(value)
  const key = categoryKey(value)
  const tax = TAXES_DUE.find(one => one === key)
  return (
    <>
      <FieldLabel label={label} hint={debt && expenseText(lang, `pays_${debt}`)} className={className}>
        <ExpenseCategoryPicker
          grouped={grouped}
          testId={testId}
          value={tax ? t('cat_zakat_tax') : value}
          onChange={onChange}
        />
      </FieldLabel>
      {(tax || key === 'cat_zakat_tax') && (
        <FieldLabel label={expenseText(lang, 'which_tax')} className={className}>
          <select
            required
            data-testid={`${testId}-tax`}
            value={tax ?? ''}
            onChange={({ target }) => onChange(t(target.value === 'cat_vat_due' ? 'cat_vat_due' : 'cat_zakat_due'))}
            className={inputCls}
          >
            <option value="" disabled>
              —
            </option>
            {TAXES_DUE.map(one => (
              <option key={one} value={one}>
                {t(one)}
              </option>
            ))}
          </select>
        </FieldLabel>
      )}
      {debt === 'payable' && vendor && (
        <FieldLabel label={t('supplier')} className={className}>
          <SupplierInput testId={`${testId}-vendor`} {...vendor} />
        </FieldLabel>
      )}
    </>
  )
}

function SupplierInput({
  testId,
  value,
  onChange,
}: {
  testId: string
  value: string
  onChange: (name: string) => void
}) {
  const suppliers = useRegister('suppliers')
  const { suggest } = useMemo(() => peopleFinder(suppliers), [suppliers])
  return <SuggestInput required data-testid={testId} value={value} onText={onChange} suggest={suggest} />
}
