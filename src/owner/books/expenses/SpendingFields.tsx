import type { ReactNode } from 'react'
import { AmountInput } from '../../../foundation/forms/AmountInput'
import { ChoiceSelect } from '../../../foundation/forms/ChoiceSelect'
import { FieldLabel } from '../../../foundation/forms/FieldLabel'
import { compactBtnCls, inputCls, secondaryBtnCls } from '../../../foundation/kit/theme'
import { VAT_PERCENT } from '../../../foundation/tax/vatRate'
import { fillTemplate } from '../../../foundation/text/fillTemplate'
import { useLanguage } from '../../../foundation/text/language'
import { num, roundCents } from '../../../foundation/text/numbers'
import { useOperatorSettings } from '../../settings/useOperatorSettings'
import { EXPENSE_PAY_METHODS, PLATFORM_EXPENSE_CATEGORIES } from '../expenseCategories'
import { useVatEffective } from '../useBooks'
import { expenseText } from './texts'

/** What is typed for anything that costs something, once or every month. */
export interface Spending {
  category: keyof typeof PLATFORM_EXPENSE_CATEGORIES
  vendor: string
  amount: string
  vat: string
  pay_method: keyof typeof EXPENSE_PAY_METHODS
}

export const NO_SPENDING: Spending = { category: 'cloud', vendor: '', amount: '', vat: '', pay_method: 'bank_transfer' }

/** Whether the two go together: something was paid, and no more VAT than that. */
export const isSpent = ({ amount, vat }: Spending): boolean => num(amount) > 0 && num(vat) <= num(amount)

/** The columns that both kinds have. */
export const spendingRow = ({ category, vendor, amount, vat, pay_method }: Spending) => ({
  category,
  vendor: vendor.trim() || null,
  amount: num(amount),
  vat_amount: num(vat),
  pay_method,
})

interface SpendingFieldsProps {
  id: string
  draft: Spending
  onChange: (changes: Partial<Spending>) => void
  amountLabel: string
  /** The day whose VAT rate counts. */
  date: string
  /** Whether it is paid every month. VAT isn't: it is another amount each time. */
  monthly?: boolean
  /** What else is said of it. */
  children?: ReactNode
}

/** What was paid for, to whom and how, and the VAT within, which can be worked out. */
export function SpendingFields({ id, draft, onChange, amountLabel, date, monthly, children }: SpendingFieldsProps) {
  const { lang } = useLanguage()
  const { settings } = useOperatorSettings()
  const percent = settings.vat_percent ?? VAT_PERCENT
  const inForce = date >= useVatEffective() ? percent : 0
  const total = num(draft.amount)
  const vatWithin = roundCents(total - roundCents(total / (1 + inForce / 100)))
  return (
    <>
      <FieldLabel label={expenseText(lang, 'category')}>
        <ChoiceSelect
          data-testid={`${id}-category`}
          choices={PLATFORM_EXPENSE_CATEGORIES}
          except={monthly ? 'vat' : undefined}
          value={draft.category}
          onChoose={category => onChange(category === 'vat' ? { category, vat: '' } : { category })}
        />
      </FieldLabel>
      <FieldLabel label={expenseText(lang, 'vendor')}>
        <input
          dir="auto"
          data-testid={`${id}-vendor`}
          value={draft.vendor}
          onChange={({ target }) => onChange({ vendor: target.value })}
          className={inputCls}
        />
      </FieldLabel>
      {children}
      <FieldLabel label={amountLabel}>
        <AmountInput
          required
          data-testid={`${id}-amount`}
          value={draft.amount}
          onText={amount => onChange({ amount })}
        />
      </FieldLabel>
      {draft.category !== 'vat' && (
        <>
          <FieldLabel label={expenseText(lang, 'vat_inside')}>
            <AmountInput data-testid={`${id}-vat`} value={draft.vat} onText={vat => onChange({ vat })} />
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
      )}
      <FieldLabel label={expenseText(lang, 'method')}>
        <ChoiceSelect
          choices={EXPENSE_PAY_METHODS}
          value={draft.pay_method}
          onChoose={pay_method => onChange({ pay_method })}
        />
      </FieldLabel>
    </>
  )
}
