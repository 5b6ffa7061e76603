import { SelectOrAddInput } from '../../foundation/forms/SelectOrAddInput'
import { useLanguage } from '../../foundation/text/language'
import { EXPENSE_CATEGORIES, EXPENSE_CATEGORY_GROUPS } from './expenseCategories'

interface ExpenseCategoryPickerProps {
  /** The category's text. */
  value: string
  onChange: (category: string) => void
  grouped?: boolean
  testId?: string
}

/** One of the usual categories of expenses, or a new one. */
export function ExpenseCategoryPicker({ value, onChange, grouped = false, testId }: ExpenseCategoryPickerProps) {
  const { t } = useLanguage()
  const options = grouped
    ? EXPENSE_CATEGORY_GROUPS.map(({ key, categories }) => ({ label: t(key), options: categories.map(one => t(one)) }))
    : EXPENSE_CATEGORIES.map(key => t(key))
  return (
    <SelectOrAddInput
      testId={testId}
      value={value}
      onChange={onChange}
      options={options}
      addLabel={t('add_new_category')}
      placeholder={t('choose_category')}
      newPlaceholder={t('new_category_ph')}
    />
  )
}
