// Who runs this deployment. Fill in the operator's own identity before going live; the owner console can
// change all of it later, except for the legal pages, which quote it from here.

export const PUBLISHER_FIELDS = [
  'name_ar',
  'name_en',
  'entity_ar',
  'cr_number',
  'cr_issued',
  'vat_number',
  'vat_effective',
  'short_address',
  'building_no',
  'secondary_no',
  'postal_code',
  'street_ar',
  'street_en',
  'district_ar',
  'district_en',
  'city_ar',
  'city_en',
  'country_ar',
  'country_en',
] as const

/** The company that runs the service. Dates are "YYYY-MM-DD". */
export type PublisherInfo = Record<(typeof PUBLISHER_FIELDS)[number], string>

export const PUBLISHER_DEFAULTS: PublisherInfo = {
  name_ar: 'شركة نافو لتقنية المعلومات',
  name_en: 'Navo Information Technology Company',
  entity_ar: 'شركة ذات مسؤولية محدودة',
  cr_number: '7000000000',
  cr_issued: '2026-01-01',
  vat_number: '300000000000003',
  vat_effective: '2026-02-01',
  short_address: 'RRRD0000',
  building_no: '1000',
  secondary_no: '2000',
  postal_code: '12000',
  street_ar: 'طريق الملك فهد',
  street_en: 'King Fahd Road',
  district_ar: 'العليا',
  district_en: 'Al Olaya',
  city_ar: 'الرياض',
  city_en: 'Riyadh',
  country_ar: 'المملكة العربية السعودية',
  country_en: 'Saudi Arabia',
}

/** `entity_ar` in English, for the legal pages. */
export const PUBLISHER_ENTITY_EN = 'a limited liability company'

export const DEFAULT_SUPPORT_PHONE = '+966 50 000 0000'
