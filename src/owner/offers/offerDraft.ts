import type { PlatformSettings } from '../../foundation/backend/schema'
import { failureReason, messageOf } from '../../foundation/forms/saveMessages'
import type { Lang } from '../../foundation/text/language'
import { offerText } from './texts'

export const OFFER_TEXTS = ['offer_title_ar', 'offer_title_en', 'offer_body_ar', 'offer_body_en'] as const
type OfferTextKey = (typeof OFFER_TEXTS)[number]

/** The public offer as its two editors hold it: empty where the settings are null. */
export type OfferDraft = Record<OfferTextKey | 'offer_until', string> & { offer_active: boolean }

export const draftOf = (settings: Partial<PlatformSettings>): OfferDraft => ({
  offer_active: settings.offer_active ?? false,
  offer_title_ar: settings.offer_title_ar ?? '',
  offer_title_en: settings.offer_title_en ?? '',
  offer_body_ar: settings.offer_body_ar ?? '',
  offer_body_en: settings.offer_body_en ?? '',
  offer_until: settings.offer_until ?? '',
})

/** What is stored of it; `tidy` goes over each text first. */
export const offerColumns = (draft: OfferDraft, tidy = (text: string) => text) => ({
  ...Object.fromEntries(OFFER_TEXTS.map(key => [key, tidy(draft[key]) || null])),
  offer_active: draft.offer_active,
  offer_until: draft.offer_until || null,
})

export const offerFailure = (error: unknown, lang: Lang): string =>
  /offer_/i.test(messageOf(error)) ? offerText(lang, 'missing') : failureReason(error)
