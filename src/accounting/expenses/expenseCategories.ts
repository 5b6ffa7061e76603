import { categoryKey } from '../../foundation/reference/expenseCategories'
import type { TextKey } from '../../foundation/text/dictionary'

/** The keys of the usual categories. Expenses store their texts, in the language of whoever saves. */
export const EXPENSE_CATEGORIES = [
  'cat_rent',
  'cat_utilities',
  'cat_maintenance',
  'cat_office_supplies',
  'cat_transportation',
  'cat_marketing',
  'cat_communications',
  'cat_government_fees',
  'cat_bank_fees',
  'cat_hospitality',
  'cat_pantry',
  'cat_sanitary',
  'cat_salaries_wages',
  'cat_social_insurance',
  'cat_end_of_service',
  'cat_zakat_tax',
  'cat_other',
] as const satisfies TextKey[]

/** The categories of the cash book's forms, in their groups. */
export const EXPENSE_CATEGORY_GROUPS = [
  {
    key: 'acct_grp_opex',
    categories: [
      ...(['cat_salaries_wages', 'cat_social_insurance', 'cat_end_of_service'] as const),
      ...(['cat_rent', 'cat_utilities', 'cat_fuel_maintenance', 'cat_bank_fees'] as const),
    ],
  },
  { key: 'acct_grp_petty', categories: ['cat_office_petty', 'cat_hospitality', 'cat_stationery'] },
  { key: 'acct_grp_liabilities', categories: ['cat_payable', 'cat_financing_obligations', 'cat_zakat_tax'] },
] as const satisfies { key: TextKey; categories: TextKey[] }[]

/** Whether an expense belongs to a category, in whichever language it was saved. */
export const isOfCategory = (expense: { category: string | null }, key: TextKey): boolean =>
  categoryKey(expense.category) === key

/** Debts that the books have by themselves, by the category that pays them: `app.debt_of` says the same to the server. */
export const DEBT_CATEGORIES = {
  cat_salaries_wages: 'wages',
  cat_social_insurance: 'insurance',
  cat_end_of_service: 'leaver',
  cat_payable: 'payable',
  cat_vat_due: 'vat',
  cat_financing_obligations: 'loan',
} as const satisfies Partial<Record<TextKey, string>>

export type Debt = (typeof DEBT_CATEGORIES)[keyof typeof DEBT_CATEGORIES]

/** What the money of a category settles before it is a cost. */
export const debtOf = (category: string | null): Debt | undefined =>
  (DEBT_CATEGORIES as Record<string, Debt>)[categoryKey(category)]

/** Which of the taxes due is paid: VAT is a debt, zakat a cost. */
export const TAXES_DUE = ['cat_vat_due', 'cat_zakat_due'] as const satisfies TextKey[]
