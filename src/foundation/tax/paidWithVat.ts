import { fillTemplate } from '../text/fillTemplate'
import type { Lang } from '../text/language'
import { ltr } from '../text/ltr'
import { moduleTexts } from '../text/moduleTexts'
import { num, SAR } from '../text/numbers'
import { priceBeforeVat, priceWithVat } from './invoiceMaths'

const priceText = moduleTexts({
  paid: ['يدفع العميل {price} شامل الضريبة', 'Customers pay {price} with VAT'],
  meant: ['ليدفع {price} اكتب {typed}', 'For them to pay {price}, type {typed}'],
})

/** What a typed sale price makes at the till, and what to type where it was meant to be the price on the shelf. */
export function paidWithVat(lang: Lang, salePrice: string): string | undefined {
  const price = num(salePrice)
  if (price <= 0) return undefined
  const paid = fillTemplate(priceText(lang, 'paid'), { price: ltr(SAR(priceWithVat(price))) })
  const typed = priceBeforeVat(price)
  if (priceWithVat(typed) !== price) return paid
  return `${paid} · ${fillTemplate(priceText(lang, 'meant'), { price: ltr(SAR(price)), typed: ltr(String(typed)) })}`
}
