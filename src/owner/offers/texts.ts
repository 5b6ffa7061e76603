/*
 * Holds the wording of the offer editor and of the promotional banner, each entry an Arabic text
 * followed by its English one. The table goes through moduleTexts, and what comes out is called
 * with a language and a key, as offerFailure does with 'missing'.
 */
import { moduleTexts } from '../../foundation/text/moduleTexts'

/**
 * The entries offer_active to offer_until are named like the fields of OfferDraft, so a field's
 * name is also the key of its label; a rename has to reach both.
 */
export const offerText = moduleTexts({
  title: ['العرض المعلن للعملاء', 'Offer shown to customers'],
  note: [
    'يظهر العرض في شاشة تسجيل الدخول وفي دليل الاستخدام.',
    'The offer is shown on the sign-in page and in the user guide.',
  ],
  offer_active: ['إظهار العرض', 'Show the offer'],
  offer_title_ar: ['العنوان (عربي)', 'Title (Arabic)'],
  offer_title_en: ['العنوان (إنجليزي)', 'Title (English)'],
  offer_body_ar: ['التفاصيل (عربي)', 'Details (Arabic)'],
  offer_body_en: ['التفاصيل (إنجليزي)', 'Details (English)'],
  offer_until: ['ينتهي في (اختياري)', 'Ends on (optional)'],
  publish: ['حفظ ونشر', 'Save & publish'],
  no_title: ['اكتب عنوان العرض', 'Write the offer title'],
  live: ['العرض ظاهر الآن لكل العملاء وفي شاشة الدخول', 'The offer is live on the login page and in the guide'],
  hidden: ['العرض مخفي', 'The offer is hidden'],
  missing: [
    'نفّذ ملف 20261015900000_public_offers.sql في Supabase أولاً.',
    'Run 20261015900000_public_offers.sql in Supabase first.',
  ],

  banner_title: ['الشريط الترويجي الظاهر فوق مستطيلات العروض', 'The promotional banner above the offer cards'],
  banner_active: ['ظاهر', 'Visible'],
  banner_body_ar: ['النص (عربي)', 'Text (Arabic)'],
  banner_body_en: ['النص (إنجليزي)', 'Text (English)'],
  banner_until: ['ينتهي العرض في (اختياري)', 'Offer ends (optional)'],
  banner_save: ['حفظ الشريط', 'Save banner'],
  banner_saved: ['تم حفظ شريط العرض', 'Offer banner saved'],
})
