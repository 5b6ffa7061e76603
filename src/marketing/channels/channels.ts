import type { MarketingChannel } from '../../foundation/backend/schema'
import type { Bilingual, Lang } from '../../foundation/text/language'
import { arabicOrder } from '../../foundation/text/order'

export type Channel = Pick<MarketingChannel, 'key' | 'name_ar' | 'name_en' | 'kind' | 'active'>

const builtIn = (key: string, name_ar: string, name_en: string, kind: Channel['kind'] = 'digital'): Channel => ({
  key,
  name_ar,
  name_en,
  kind,
  active: true,
})

/** The channels of a company that keeps none of its own. */
export const MARKETING_CHANNELS: readonly Channel[] = [
  builtIn('search_ads', 'إعلانات البحث', 'Search advertising'),
  builtIn('social_ads', 'إعلانات التواصل الاجتماعي', 'Social media advertising'),
  builtIn('social_organic', 'التواصل الاجتماعي العضوي', 'Organic social media'),
  builtIn('email', 'البريد الإلكتروني', 'Email marketing'),
  builtIn('sms', 'الرسائل النصية', 'SMS marketing'),
  builtIn('whatsapp', 'واتساب', 'WhatsApp'),
  builtIn('website', 'الموقع وصفحات الهبوط', 'Website and landing pages'),
  builtIn('ecommerce', 'المتجر الإلكتروني', 'E-commerce storefront', 'commerce'),
  builtIn('events', 'الفعاليات والمعارض', 'Events and exhibitions', 'events'),
  builtIn('partners', 'الشركاء والموزعون', 'Partners and distributors', 'partner'),
  builtIn('print', 'المطبوعات والإعلان التقليدي', 'Print and offline advertising', 'offline'),
]

/** What channels are called that campaigns named before there was a catalogue. */
export const SPEND_CHANNELS: Record<string, Bilingual> = {
  social: { ar: 'تواصل اجتماعي', en: 'Social media' },
  search_ads: { ar: 'إعلانات بحث', en: 'Search ads' },
  whatsapp: { ar: 'واتساب', en: 'WhatsApp' },
  sms: { ar: 'رسائل نصية', en: 'SMS' },
  email: { ar: 'بريد إلكتروني', en: 'Email' },
  influencer: { ar: 'مؤثرون', en: 'Influencers' },
  events: { ar: 'فعاليات ومعارض', en: 'Events & exhibitions' },
  print: { ar: 'مطبوعات', en: 'Print' },
  referral: { ar: 'توصيات', en: 'Referrals' },
  other: { ar: 'أخرى', en: 'Other' },
}

/** The company's own channels in their order, or the built-in ones as long as it has none. */
export function channelsOf(rows: readonly MarketingChannel[]): readonly Channel[] {
  if (rows.length === 0) return MARKETING_CHANNELS
  return [...rows].sort((a, b) => a.sort_no - b.sort_no || arabicOrder.compare(a.name_ar, b.name_ar))
}

export function channelName(channels: readonly Channel[], key: string | null, lang: Lang): string {
  // What was recorded before the company had channels of its own keeps its name.
  const channel = [...channels, ...MARKETING_CHANNELS].find(one => one.key === key)
  if (channel) return lang === 'en' ? channel.name_en : channel.name_ar
  return SPEND_CHANNELS[key ?? '']?.[lang] ?? (key || '—')
}
