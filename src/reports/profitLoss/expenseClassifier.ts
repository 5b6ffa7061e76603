import type { TextKey } from '../../foundation/text/dictionary'
import { textOf } from '../../foundation/text/numbers'

export type ExpenseBucket = 'opex' | 'misc' | 'liabilities'

/** What the usual categories of expenses belong to. */
export const CATEGORY_BUCKETS = {
  cat_salaries_wages: 'opex',
  cat_social_insurance: 'opex',
  cat_end_of_service: 'opex',
  cat_rent: 'opex',
  cat_utilities: 'opex',
  cat_fuel_maintenance: 'opex',
  cat_maintenance: 'opex',
  cat_transportation: 'opex',
  cat_marketing: 'opex',
  cat_communications: 'opex',
  cat_pantry: 'opex',
  cat_sanitary: 'opex',
  cat_insurance: 'opex',
  cat_security: 'opex',
  cat_cleaning: 'opex',
  cat_vehicle_maintenance: 'opex',
  cat_office_petty: 'misc',
  cat_hospitality: 'misc',
  cat_stationery: 'misc',
  cat_office_supplies: 'misc',
  cat_bank_fees: 'misc',
  cat_other: 'misc',
  cat_government_fees: 'misc',
  cat_payable: 'liabilities',
  cat_financing_obligations: 'liabilities',
  cat_zakat_tax: 'liabilities',
  cat_zakat_due: 'liabilities',
  cat_vat_due: 'liabilities',
} as const satisfies Partial<Record<TextKey, ExpenseBucket>>

export type CategoryKey = keyof typeof CATEGORY_BUCKETS

export const GOV_CATEGORIES: readonly CategoryKey[] = [
  'cat_government_fees',
  'cat_zakat_tax',
  'cat_zakat_due',
  'cat_vat_due',
]

export interface ExpenseClass {
  key: CategoryKey | null
  bucket: ExpenseBucket
  /** Whether it goes to the government. */
  gov: boolean
  unclassified: boolean
}

export type Classify = (category: unknown) => ExpenseClass

const UNCLASSIFIED: ExpenseClass = { key: null, bucket: 'opex', gov: false, unclassified: true }

const spelled = (category: unknown): string => textOf(category).trim().toLowerCase().replace(/\s+/g, ' ')

/** Expenses hold their category in the language of whoever saved them, so it is known by all its texts. */
export function expenseClassifier(labelsOfKey: (key: CategoryKey) => readonly string[]): Classify {
  const classes = new Map<string, ExpenseClass>()
  for (const key of Object.keys(CATEGORY_BUCKETS) as CategoryKey[]) {
    const known = { key, bucket: CATEGORY_BUCKETS[key], gov: GOV_CATEGORIES.includes(key), unclassified: false }
    for (const label of labelsOfKey(key)) {
      if (label) classes.set(spelled(label), known)
    }
  }
  return category => classes.get(spelled(category)) ?? UNCLASSIFIED
}
