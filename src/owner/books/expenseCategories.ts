import type { PlatformExpense } from '../../foundation/backend/schema'
import type { Bilingual } from '../../foundation/text/language'

/** What the operator pays for, as his books name it. */
export const EXPENSE_CATEGORIES: Record<PlatformExpense['category'], Required<Bilingual>> = {
  cloud: { ar: 'الحوسبة السحابية والاستضافة', en: 'Cloud & hosting' },
  marketing: { ar: 'التسويق والإعلانات', en: 'Marketing & ads' },
  tools: { ar: 'أدوات واشتراكات خدمية', en: 'Tools & subscriptions' },
  salaries: { ar: 'رواتب وأجور', en: 'Salaries & wages' },
  gateway: { ar: 'رسوم بوابات الدفع', en: 'Payment gateway fees' },
  government: { ar: 'رسوم حكومية', en: 'Government fees' },
  legal: { ar: 'قانونية ومحاسبية', en: 'Legal & accounting' },
  liabilities: { ar: 'التزامات', en: 'Liabilities' },
  opex: { ar: 'مصروفات تشغيلية', en: 'Operating expenses' },
  other: { ar: 'أخرى', en: 'Other' },
}
