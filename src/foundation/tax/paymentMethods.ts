import type { Lang } from '../text/language'

/** How invoices are paid, as every document and list names it. */
const PAYMENT_METHOD_LABELS: Record<string, Record<Lang, string>> = {
  cash: { ar: 'نقدي', en: 'Cash' },
  bank: { ar: 'تحويل بنكي', en: 'Bank transfer' },
  credit: { ar: 'آجل', en: 'On credit' },
  card: { ar: 'شبكة / بطاقة', en: 'Card' },
  transfer: { ar: 'تحويل', en: 'Transfer' },
}

/** A method that nobody named here is shown as it is stored. */
export const paymentMethodName = (method: string | null | undefined, lang: Lang): string =>
  PAYMENT_METHOD_LABELS[method ?? '']?.[lang] ?? method ?? ''
