import type { Lang } from '../text/language'
import { textOf, toLatinDigits } from '../text/numbers.ts'

type SellerIssue = 'name' | 'vat_missing' | 'vat_format' | 'address'
type BuyerIssue = 'buyer_vat_format' | 'buyer_name'

const SELLER_ISSUE_TEXTS: Record<SellerIssue | BuyerIssue, Record<Lang, string>> = {
  name: { ar: 'اسم المنشأة غير مُدخل في الإعدادات', en: 'Company name is missing in Settings' },
  vat_missing: { ar: 'الرقم الضريبي للمنشأة غير مُدخل في الإعدادات', en: 'Company VAT number is missing in Settings' },
  vat_format: {
    ar: 'الرقم الضريبي للمنشأة يجب أن يكون 15 رقماً يبدأ وينتهي بالرقم 3',
    en: 'Company VAT number must be 15 digits starting and ending with 3',
  },
  address: {
    ar: 'العنوان الوطني للمنشأة غير مكتمل (رقم المبنى، الشارع، الحي، المدينة، الرمز البريدي)',
    en: 'Company national address is incomplete',
  },
  buyer_vat_format: {
    ar: 'الرقم الضريبي للعميل يجب أن يكون 15 رقماً يبدأ وينتهي بالرقم 3',
    en: 'Customer VAT number must be 15 digits starting and ending with 3',
  },
  buyer_name: { ar: 'اسم العميل مطلوب مع الرقم الضريبي', en: 'Customer name is required with a VAT number' },
}

export interface SellerData {
  company_name?: string | null
  tax_number?: string | null
  address?: string | null
}

export interface BuyerData {
  customer_name?: string | null
  customer_tax_number?: string | null
}

const trimmed = (value: unknown): string => textOf(value).trim()

/** A buyer with a VAT number gets a standard tax invoice. */
export const invoiceKind = (invoice: BuyerData | null | undefined): 'standard' | 'simplified' =>
  trimmed(invoice?.customer_tax_number) ? 'standard' : 'simplified'

export const SAUDI_VAT_NUMBER = /^3\d{13}3$/

/** A VAT number as forms take it. */
export const vatDigits = (typed: unknown): string => toLatinDigits(typed).replace(/\D/g, '').slice(0, 15)

const isSaudiVatForm = (value: unknown): boolean => SAUDI_VAT_NUMBER.test(trimmed(value))

/** What the authority asks for and the company's settings lack. */
export function sellerDataIssues(settings?: SellerData | null): SellerIssue[] {
  const issues: SellerIssue[] = []
  if (!trimmed(settings?.company_name)) issues.push('name')
  if (!trimmed(settings?.tax_number)) issues.push('vat_missing')
  else if (!isSaudiVatForm(settings?.tax_number)) issues.push('vat_format')
  if (trimmed(settings?.address).length < 8) issues.push('address')
  return issues
}

export function buyerDataIssues(invoice?: BuyerData | null): BuyerIssue[] {
  const issues: BuyerIssue[] = []
  if (invoiceKind(invoice) === 'simplified') return issues
  if (!isSaudiVatForm(invoice?.customer_tax_number)) issues.push('buyer_vat_format')
  if (!trimmed(invoice?.customer_name)) issues.push('buyer_name')
  return issues
}

const ABROAD: Record<Lang, string> = {
  ar: 'اتركه فارغًا لعميل خارج المملكة',
  en: 'Leave it empty for a customer abroad',
}

/** What to do with a buyer's VAT number that no invoice takes. */
export const buyerVatHint = (typed: string, lang: Lang): string =>
  !typed.trim() || isSaudiVatForm(vatDigits(typed)) ? '' : `${issueMessage('buyer_vat_format', lang)}. ${ABROAD[lang]}.`

const isIssue = (key: string): key is SellerIssue | BuyerIssue => Object.hasOwn(SELLER_ISSUE_TEXTS, key)

export const issueMessage = (key: string, lang = 'ar'): string =>
  isIssue(key) ? SELLER_ISSUE_TEXTS[key][lang === 'en' ? 'en' : 'ar'] : key
