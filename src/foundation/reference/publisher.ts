import { createStore } from '../store'
import type { Lang } from '../text/language'
import { textOf } from '../text/numbers'
import { whatsAppLink } from './phoneNumbers'
import { DEFAULT_SUPPORT_PHONE, PUBLISHER_DEFAULTS, PUBLISHER_FIELDS, type PublisherInfo } from './publisherDefaults'

export const APP_VERSION = 'v3.1.0-SaaS'
export const RELEASE_MONTH = '2026-10'

/** Who runs the service and how to reach its support, as the platform settings say; the defaults until they are read. */
export const publisherStore = createStore({
  currentPublisherInfo: PUBLISHER_DEFAULTS,
  supportPhone: DEFAULT_SUPPORT_PHONE,
  /** Empty when there is none. */
  supportEmail: '',
})

/**
 * The stored record over the defaults, which stay for whatever it leaves empty. The VAT number can be empty: whoever isn't
 * registered has none.
 */
export function publisherOf(stored: unknown): PublisherInfo {
  const info = { ...PUBLISHER_DEFAULTS }
  if (typeof stored !== 'object' || stored === null) return info
  for (const field of PUBLISHER_FIELDS) {
    const value = textOf(Reflect.get(stored, field)).trim()
    if (value || (field === 'vat_number' && field in stored)) info[field] = value
  }
  return info
}

export const setPublisherInfo = (stored: unknown): void =>
  publisherStore.set({ currentPublisherInfo: publisherOf(stored) })

export const publisherName = (lang: Lang, info = publisherStore.get().currentPublisherInfo): string =>
  lang === 'en' ? info.name_en : info.name_ar

export function publisherAddressLine(lang: Lang, info: PublisherInfo): string {
  return lang === 'en'
    ? `${info.building_no} ${info.street_en}, ${info.district_en}, ${info.city_en} ${info.postal_code}, ${info.country_en}`
    : `${info.city_ar}، ${info.district_ar}، ${info.street_ar}، ${info.building_no} - ${info.postal_code}`
}

export function setSupportContacts({ phone, email }: { phone?: string | null; email?: string | null }): void {
  publisherStore.set({
    supportPhone: phone?.trim() || DEFAULT_SUPPORT_PHONE,
    supportEmail: email?.trim() ?? '',
  })
}

/** Opens a chat with the support, with the text already written. */
export const supportWhatsAppLink = (text = ''): string => whatsAppLink(publisherStore.get().supportPhone, text)
