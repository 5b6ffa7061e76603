import { moduleTexts } from '../text/moduleTexts'

/** What stands beside ads and on offer cards. */
export const adText = moduleTexts({
  ads: ['الإعلانات', 'Ads'],
  ad: ['إعلان', 'Advertisement'],
  play: ['تشغيل الإعلانات', 'Play the ads'],
  pause: ['إيقاف الإعلانات مؤقتاً', 'Pause the ads'],
  see_offers: ['اكتشف الباقات والعروض', 'See plans & offers'],
  subscribe: ['اشترك الآن', 'Subscribe now'],
  offer_ends: ['ينتهي العرض في', 'Offer ends'],
  with_vat: ['شامل ضريبة القيمة المضافة', 'incl. VAT'],
  best: ['أفضل قيمة', 'Best value'],
  popular: ['الأكثر طلباً', 'Most popular'],
  on_request: ['السعر عند التواصل', 'Price on request'],
})
