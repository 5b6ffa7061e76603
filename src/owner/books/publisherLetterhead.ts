/*
 * Turns the operator's details into letterhead settings in one language, either from a given
 * snapshot or from what the publisher store holds at the call.
 */
import type { LetterheadSettings } from '../../foundation/paper/reportSpec'
import { publisherStore } from '../../foundation/reference/publisher'
import type { Lang } from '../../foundation/text/language'
import type { SellerSnapshot } from './jsonColumns'

/** The operator's details as his documents show them. */
export function publisherLetterhead(publisher: Partial<SellerSnapshot> | null, lang: Lang): LetterheadSettings {
  const { name_ar = '', name_en, vat_number = '', cr_number = '', short_address, postal_code } = publisher ?? {}
  // With lang 'en' this reads street_en, district_en and city_en; parts that are missing drop out
  // of the address below.
  const place = (['street', 'district', 'city'] as const).map(part => publisher?.[`${part}_${lang}`])
  return {
    company_name: (lang === 'en' && name_en) || name_ar,
    tax_number: vat_number,
    cr_number,
    address: [short_address, ...place, postal_code].filter(Boolean).join(' · '),
  }
}

/** The same as they stand by now, for reports. */
export const currentLetterhead = (lang: Lang): LetterheadSettings =>
  publisherLetterhead(publisherStore.get().currentPublisherInfo, lang)
