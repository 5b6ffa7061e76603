import type { Lang } from '../text/language'

/** How a document that is written here can be paid; the till knows more ways. */
export const PAYMENT_METHODS = ['cash', 'bank', 'credit'] as const
export type PaymentMethod = (typeof PAYMENT_METHODS)[number]

export const asPaymentMethod = (method: string | null | undefined): PaymentMethod | undefined =>
  PAYMENT_METHODS.find(one => one === method)

/** And how its invoices can be: those of online stores write themselves. */
export const INVOICE_METHODS = [...PAYMENT_METHODS, 'online'] as const
export type InvoiceMethod = (typeof INVOICE_METHODS)[number]

export const asInvoiceMethod = (method: string | null | undefined): InvoiceMethod | undefined =>
  INVOICE_METHODS.find(one => one === method)

/** How a guest, a patient or a renter pays at the counter. */
export const ON_THE_SPOT = {
  cash: { ar: 'نقدي', en: 'Cash' },
  card: { ar: 'شبكة / بطاقة', en: 'Card' },
  transfer: { ar: 'تحويل', en: 'Transfer' },
}

/** How invoices are paid, as every document and list names it. */
const PAYMENT_METHOD_LABELS: Record<string, Record<Lang, string>> = {
  ...ON_THE_SPOT,
  bank: { ar: 'تحويل بنكي', en: 'Bank transfer' },
  credit: { ar: 'آجل', en: 'On credit' },
  online: { ar: 'عبر المتجر الإلكتروني', en: 'Online store' },
}

/**
 * The reference of a payment as people read it. What a till stores there names its cashier and amounts too, and that of a
 * recurring invoice is for the books alone.
 */
export function shownPaymentRef(ref: string | null | undefined): string {
  const text = ref ?? ''
  return text.startsWith('RECUR:') ? '' : (/^POS ([^|]*) \|/.exec(text)?.[1] ?? text)
}

/** A method that nobody named here is shown as it is stored. */
export const paymentMethodName = (method: string | null | undefined, lang: Lang): string =>
  PAYMENT_METHOD_LABELS[method ?? '']?.[lang] ?? method ?? ''
