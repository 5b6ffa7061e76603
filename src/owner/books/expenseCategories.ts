import type { PlatformExpense } from '../../foundation/backend/schema'
import type { Bilingual, Lang } from '../../foundation/text/language'
import type { ListedExpense } from './reports/jsonColumns'

type Names<Key extends string> = Record<Key, Required<Bilingual>>

/** What the operator spends on, in the order in which it is offered. */
export const PLATFORM_EXPENSE_CATEGORIES: Names<PlatformExpense['category']> = {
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
  vat: { ar: 'سداد ضريبة القيمة المضافة للهيئة', en: 'VAT paid to the authority' },
}

export const spentOn = ({ category, pays_vat }: Pick<ListedExpense, 'category' | 'pays_vat'>, lang: Lang): string =>
  PLATFORM_EXPENSE_CATEGORIES[pays_vat ? 'vat' : category][lang]

/** How the operator pays. */
export const EXPENSE_PAY_METHODS: Names<NonNullable<PlatformExpense['pay_method']>> = {
  bank_transfer: { ar: 'تحويل بنكي', en: 'Bank transfer' },
  card: { ar: 'بطاقة', en: 'Card' },
  cash: { ar: 'نقداً', en: 'Cash' },
  other: { ar: 'أخرى', en: 'Other' },
}
